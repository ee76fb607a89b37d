/*
 * Gives each purchase an invoice date.
 */
import { plainSql } from "../migration.ts"

/**
 * Existing rows take their created_at first, because "set not null" fails while a null remains.
 */
export const AddInvoiceDateToPurchases1788300000000 = plainSql(
  `
  alter table purchases add column if not exists invoice_date timestamptz;
  update purchases set invoice_date = created_at where invoice_date is null;
  alter table purchases alter invoice_date set default now(), alter invoice_date set not null;
  `,
  `alter table purchases drop invoice_date;`,
)
