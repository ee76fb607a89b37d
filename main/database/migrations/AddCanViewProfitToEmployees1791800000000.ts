/*
 * Adds the `can_view_profit` permission as false, so existing employees must be granted it.
 */
import { plainSql } from "../migration.ts"

export const AddCanViewProfitToEmployees1791800000000 = plainSql(
  `alter table employees add column if not exists can_view_profit boolean not null default false;`,
  `alter table employees drop can_view_profit;`,
)
