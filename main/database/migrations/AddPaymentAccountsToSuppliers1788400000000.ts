/*
 * Adds payment accounts to suppliers as JSON, an empty array by default.
 */
import { plainSql } from "../migration.ts"

export const AddPaymentAccountsToSuppliers1788400000000 = plainSql(
  `alter table suppliers add column if not exists payment_accounts jsonb not null default '[]';`,
  `alter table suppliers drop payment_accounts;`,
)
