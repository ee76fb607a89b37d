/*
 * Creates indexes for lookups by related row, by creation time and by the closing number of a
 * series. One map from index name to target feeds both scripts: going up makes a statement of each
 * entry, going down names all the keys in a single drop. An entry added or renamed therefore
 * changes both directions together.
 */
import { plainSql } from "../migration.ts"

/**
 * The order of the columns matters: (customer_id, created_at) finds one customer's invoices in
 * order of time, but a search by time alone needs the index on created_at.
 */
const lookups = {
  idx_sale_invoice_lines_invoice: "sale_invoice_lines (invoice_id)",
  idx_sale_invoice_lines_item: "sale_invoice_lines (item_id)",
  idx_sale_payments_invoice: "sale_payments (invoice_id)",
  idx_credit_notes_invoice: "credit_notes (original_invoice_id)",
  idx_credit_note_lines_note: "credit_note_lines (credit_note_id)",
  // Without it every line that an order edit deletes would search all notes.
  idx_credit_note_lines_original: "credit_note_lines (original_line_id)",
  idx_sale_invoices_created: "sale_invoices (created_at)",
  idx_sale_invoices_customer_created: "sale_invoices (customer_id, created_at)",
  idx_sale_invoices_author_created: "sale_invoices (created_by_id, created_at)",
  idx_cash_register_log_register: "cash_register_log (cash_register_id, id desc)",
  idx_cash_register_log_payment: "cash_register_log (payment_id)",
  idx_products_parent: "products (parent_id)",
  idx_products_packaging: "products (packaging_id)",
  idx_product_prices_product: "product_prices (product_id)",
  idx_purchase_lines_purchase: "purchase_lines (purchase_id)",
  idx_purchase_payments_purchase: "purchase_payments (purchase_id)",
  idx_financial_movements_created: "financial_movements (created_at)",
  idx_financial_movements_source: "financial_movements (source_type, source_id, created_at)",
  idx_financial_movements_destination: "financial_movements (destination_type, destination_id, created_at)",
  idx_sale_payments_created: "sale_payments (created_at)",
  idx_expenses_created: "expenses (created_at)",
  idx_deliveries_invoice: "deliveries (invoice_id)",
  idx_expenses_period: "expenses (fixed_expense_period_id)",
  idx_app_alerts_triggered: "app_alerts (triggered_at desc)",
  // The highest number of a series, as highest-number.ts looks it up.
  idx_sale_invoices_ticket_series: numbersOf("sale_invoices", "ticket_number"),
  idx_sale_invoices_sale_series: numbersOf("sale_invoices", "sale_number"),
  idx_credit_notes_series: numbersOf("credit_notes", "note_number"),
  idx_purchases_series: numbersOf("purchases", "purchase_number"),
}

/** What stands before the closing digits, then the digits as a number; an imported one may exceed an integer. */
function numbersOf(table: string, column: string): string {
  // For 'A-0012' the keys are 'A-' and 12. As numbers, 10 comes before 9 in descending order,
  // where text would put '9' first, so the highest number of a series is its first entry. The
  // condition leaves out values without closing digits, for which the cast would have nothing to
  // convert. A query must use the same expressions, collation and condition for the index to serve
  // it.
  return `${table} (
    rtrim(${column}, '0123456789') collate "C", (substring(${column} from '[0-9]+$')::numeric) desc
  ) where ${column} ~ '[0-9]$'`
}

export const AddLookupIndexes1792900000000 = plainSql(
  Object.entries(lookups)
    .map(([name, target]) => `create index if not exists ${name} on ${target};`)
    .join("\n"),
  `drop index ${Object.keys(lookups).join(", ")};`,
)
