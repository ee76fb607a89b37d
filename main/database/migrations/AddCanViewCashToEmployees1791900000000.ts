/*
 * Adds the `can_view_cash` permission, which employees already stored start without.
 */
import { plainSql } from "../migration.ts"

export const AddCanViewCashToEmployees1791900000000 = plainSql(
  `alter table employees add column if not exists can_view_cash boolean not null default false;`,
  `alter table employees drop can_view_cash;`,
)
