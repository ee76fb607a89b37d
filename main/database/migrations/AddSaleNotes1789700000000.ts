/*
 * Adds an optional note to sale invoice lines and optional notes to the invoice.
 */
import { plainSql } from "../migration.ts"

export const AddSaleNotes1789700000000 = plainSql(
  `
  alter table sale_invoice_lines add column if not exists note text;
  alter table sale_invoices add column if not exists notes text;
  `,
  `
  alter table sale_invoices drop notes;
  alter table sale_invoice_lines drop note;
  `,
)
