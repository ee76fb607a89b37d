import { sql } from "kysely"
import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { useFreshSeller } from "../../tests/support/fixtures/sales.ts"
import { rowsRead } from "../../tests/support/rows-read.ts"
import { getCustomerSalesHistory } from "../access/customers/customer-histories.ts"
import { lockFamilies } from "../catalogue/products/product-family.ts"
import { getSalesHistory } from "../catalogue/products/product-insights.ts"
import { getProduct } from "../catalogue/products/product-reads.ts"
import { loadFullPurchase } from "../catalogue/purchasing/purchases/views.ts"
import { closeDataSource, getDataSource } from "../database/data-source.ts"
import { inTransaction } from "../database/transaction.ts"
import { getConsolidatedInvoice } from "../sales/tickets/consolidated-invoice.ts"
import { getLastTicketByUser } from "../sales/tickets/ticket-list.ts"
import { getTicketById } from "../sales/tickets/ticket-view.ts"
import { listAccountMovements, listTreasuryMovements } from "../treasury/banks/movement-lists.ts"

useTestDatabase()
useFreshSeller()

const DOCUMENTS = 8_000
/** More than the 200 registers, whose names a list of movements needs. */
const MOST_ROWS = 300

beforeAll(async () => {
  await sql
    .raw(`
    insert into suppliers (legal_name) values ('Lácteos');
    insert into customers (name, created_by) select 'Cliente ' || n, 'Ana' from generate_series(1, 500) n;
    insert into cash_register (balance) select 0 from generate_series(1, 200);
    insert into products (name, created_by) select 'Producto ' || n, 'Ana' from generate_series(1, ${DOCUMENTS}) n;
    update products set parent_id = id - 1 where id % 4 = 0;
    insert into product_prices (product_id, sale_price, created_by) select id, 10, 'Ana' from products;
    insert into sale_invoices
      (ticket_type, ticket_number, sale_number, total, cost, profit, margin, customer_id, created_at)
      select 'SALE', 'PED-KVR-' || n, 'VEN-KVR-' || n, 10, 5, 5, 50, 1 + n % 500, now() - n * interval '5 min'
      from generate_series(1, ${DOCUMENTS}) n;
    insert into sale_invoice_lines
      (invoice_id, item_id, name, cost, price, quantity, total, profit, margin, price_mode)
      select id, id, 'Producto', 5, 10, 1, 10, 5, 50, 'fixed' from sale_invoices;
    insert into sale_payments (invoice_id, payment_method, amount_due, amount_paid)
      select id, 'CASH', 10, 10 from sale_invoices;
    insert into cash_register_log (cash_register_id, movement_type, direction, amount, payment_id)
      select 1 + id % 200, 'CASH_PAYMENT', 'IN', 10, id from sale_payments;
    insert into credit_notes (note_number, note_type, operation_type, original_invoice_id, total)
      select 'NC-KVR-' || id, 'CREDIT', 'PARTIAL_VOID', id, 1 from sale_invoices;
    insert into credit_note_lines (credit_note_id, original_line_id, item_id, name, cost, price, quantity, total)
      select id, id, id, 'Producto', 5, 10, 1, 10 from credit_notes;
    insert into purchases (purchase_number, supplier_id, supplier_name)
      select 'COMP-KVR-' || n, 1, 'Lácteos' from generate_series(1, ${DOCUMENTS}) n;
    insert into purchase_lines (purchase_id, product_id, supplier_id, name) select id, id, 1, 'Producto' from purchases;
    insert into purchase_payments (purchase_id, payment_number, payment_method, amount)
      select id, 'APC-KVR-' || id, 'CASH', 1 from purchases;
    insert into financial_movements (amount, movement_type, concept, source_type, source_id, destination_type,
      destination_id, created_by, created_by_id, created_at)
      select 1, 'TRANSFER', 'TRANSFER', 'bank', n % 200, 'wallet', n % 200, 'Ana', 1, now() - n * interval '5 min'
      from generate_series(1, ${DOCUMENTS}) n;
    insert into expenses (amount, description, source_type, source_id, created_by, created_by_id, fixed_expense_period_id)
      select 1, 'Gasto', 'bank', 1, 'Ana', 1, n from generate_series(1, ${DOCUMENTS}) n;
    insert into app_alerts (alert_type, payload, entity_signature, triggered_at)
      select 'EXPENSE_VOIDED', '{}', n, now() - n * interval '1 min' from generate_series(1, ${DOCUMENTS}) n;`)
    .execute(getDataSource())
  await sql`vacuum analyze`.execute(getDataSource())
})

/** How many rows the work read, whichever connections it used: each tells the database when it ends. */
async function rowsReadBy(work: () => Promise<unknown>): Promise<number> {
  const count = async () => {
    await closeDataSource()
    const { rows } = await sql<{ read: number }>`
      select sum(seq_tup_read + coalesce(idx_tup_fetch, 0)) as read from pg_stat_user_tables`.execute(
      getDataSource(),
    )
    return rows[0]!.read
  }
  const before = await count()
  await work()
  return (await count()) - before
}

const anHourAgo = () => new Date(Date.now() - 3_600_000).toISOString()
const SERVICES = {
  "a ticket": () => getTicketById(7),
  "a sale with its notes": () => getConsolidatedInvoice(7),
  "the last ticket of a user": () => getLastTicketByUser(),
  "a product": () => getProduct(7),
  "a product's family": () => inTransaction((tx) => lockFamilies(tx, [7])),
  "a product's sales": () => getSalesHistory(7),
  "a customer's sales": () => getCustomerSalesHistory(7),
  "a purchase": () => loadFullPurchase(7),
  "the movements of an hour": () => listTreasuryMovements({ from: anHourAgo() }),
  "an account's movements": () =>
    listAccountMovements({ account_type: "bank", account_id: "7", limit: "20" }),
}

test.each(Object.entries(SERVICES))("few rows are read for %s", async (_, work) => {
  expect(await rowsReadBy(work)).toBeLessThan(MOST_ROWS)
})

// Parts of what larger services do, and what the database does behind a statement.
test.each([
  "delete from sale_invoice_lines where id = 7",
  "select * from sale_invoices where created_at > now() - interval '1 h'",
  "select * from sale_invoices where coalesce(sold_at, created_at) > now() - interval '1 h'",
  "select * from cash_register_log where cash_register_id = 7 order by id desc limit 20",
  "select * from cash_register_log where payment_id = 7",
  "select * from expenses where fixed_expense_period_id = 7",
  "select * from app_alerts order by triggered_at desc limit 20",
])("few rows are read by: %s", async (text) => {
  expect(await rowsRead((tx) => sql.raw(text).execute(tx))).toBeLessThan(MOST_ROWS)
})
