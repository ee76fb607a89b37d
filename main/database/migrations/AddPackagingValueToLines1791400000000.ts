/*
 * Lets the lines of sale invoices and credit notes keep a packaging value of their own; existing
 * lines stay null.
 */
import { plainSql } from "../migration.ts"

export const AddPackagingValueToLines1791400000000 = plainSql(
  `
  alter table sale_invoice_lines add column if not exists packaging_value numeric(15,4);
  alter table credit_note_lines add column if not exists packaging_value numeric(15,4);
  `,
  `
  alter table credit_note_lines drop packaging_value;
  alter table sale_invoice_lines drop packaging_value;
  `,
)
