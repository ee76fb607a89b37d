/*
 * Lets a purchase payment name its source by type and id, both null on existing payments.
 */
import { plainSql } from "../migration.ts"

export const AddPurchasePaymentSource1783000000000 = plainSql(
  `
  alter table purchase_payments
    add column if not exists source_type text,
    add column if not exists source_id integer;
  `,
  `alter table purchase_payments drop source_id, drop source_type;`,
)
