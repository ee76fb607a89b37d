/*
 * Adds an optional invoice number of up to 64 characters to purchases.
 */
import { plainSql } from "../migration.ts"

export const AddInvoiceNumberToPurchases1788500000000 = plainSql(
  `alter table purchases add column if not exists invoice_number varchar(64);`,
  `alter table purchases drop invoice_number;`,
)
