/*
 * Links an employee to at most one role.
 */
import { plainSql } from "../migration.ts"

/**
 * Deleting a role keeps its employees and sets their role_id to null; the partial index skips
 * employees without one.
 */
export const AddEmployeeRoleId1791200000000 = plainSql(
  `
  alter table employees
    add column if not exists role_id integer,
    add constraint "FK_employees_role" foreign key (role_id) references roles on delete set null;
  create index "IDX_employees_role" on employees (role_id) where role_id is not null;
  `,
  `
  drop index "IDX_employees_role";
  alter table employees drop constraint "FK_employees_role", drop role_id;
  `,
)
