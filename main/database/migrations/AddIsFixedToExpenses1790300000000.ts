/*
 * Marks expenses as fixed or not.
 */
import { plainSql } from "../migration.ts"

/**
 * Existing ones are recognised by a description that starts with 'Gasto fijo:'.
 */
export const AddIsFixedToExpenses1790300000000 = plainSql(
  `
  alter table expenses add column if not exists is_fixed boolean not null default false;
  update expenses set is_fixed = true where description like 'Gasto fijo:%' and not is_fixed;
  `,
  `alter table expenses drop is_fixed;`,
)
