/*
 * Makes the system role administrador not editable and deletes the system role inventarista.
 */
import { plainSql } from "../migration.ts"

/**
 * The role stays if an employee still has it, and going down does not restore a deleted one.
 */
export const AddRoleIsEditable1791300000000 = plainSql(
  `
  alter table roles add column if not exists is_editable boolean not null default true;
  update roles set is_editable = false where is_system and lower(btrim(name)) = 'administrador';
  delete from roles
  where is_system
    and lower(btrim(name)) = 'inventarista'
    and not exists (select from employees where role_id = roles.id);
  `,
  `alter table roles drop is_editable;`,
)
