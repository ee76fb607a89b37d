import { plainSql } from "../migration.ts"

/** What a day's report looks for: the rows of that day, and the few debts that are still open. */
const indexes = {
  idx_credit_notes_created: "credit_notes (created_at)",
  idx_purchases_created: "purchases (created_at)",
  idx_purchase_payments_created: "purchase_payments (created_at)",
  idx_purchase_credits_created: "purchase_credits (created_at)",
  idx_purchase_credits_open: "purchase_credits (purchase_id) where status <> 'PAID'",
  idx_sale_credits_open:
    "sale_credits (invoice_id) include (total_amount, paid_amount, balance) where balance > 0",
  idx_sale_invoices_not_sold: "sale_invoices (id) where ticket_type <> 'SALE' or is_deleted",
}

export const AddReportIndexes1793000000000 = plainSql(
  Object.entries(indexes)
    .map(([name, target]) => `create index if not exists ${name} on ${target};`)
    .join("\n"),
  `drop index ${Object.keys(indexes).join(", ")};`,
)
