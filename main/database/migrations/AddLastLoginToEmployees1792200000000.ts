/*
 * Adds a last login time to employees, null until set.
 */
import { plainSql } from "../migration.ts"

export const AddLastLoginToEmployees1792200000000 = plainSql(
  `alter table employees add column if not exists last_login timestamptz;`,
  `alter table employees drop last_login;`,
)
