/*
 * Checks the books in the test database with plain SQL. `RULES` pairs a sentence with a query that
 * selects the ids of rows breaking it, and `auditBooks` runs them in turn and keeps those that
 * found something, so sound books give an empty object. `ledger` and `gapless` build the queries
 * that several tables share. Names and conditions are pasted into the text unescaped, so they must
 * come from code, not from data.
 */
import { sql } from "kysely"
import { getDataSource } from "../../main/database/data-source.ts"

/** A transfer between accounts is two rows that name both sides: the expense is its source's, the income its destination's. */
const ledger = (table: string, type: string) => {
  // Sums one side of an account, leaving out the half of a transfer that belongs to the other
  // account. Take 100 moved from A to B: both rows name A as source and B as destination. B counts
  // only the income, +100, and A only the expense, -100. Without the filter each would count 200.
  // An account without movements sums to 0.
  const moved = (side: string, otherHalf: string) => `(
    select coalesce(sum(amount), 0) from financial_movements
    where ${side}_type = '${type}' and ${side}_id = ${table}.id
      and (concept, movement_type) <> ('TRANSFER', '${otherHalf}'))`
  return `select id from ${table} where balance <> ${moved("destination", "EXPENSE")} - ${moved("source", "INCOME")}`
}

/**
 * Compares how many numbers there are with the highest, read from the digits at the end. With 1, 2
 * and 4 it finds 3 against 4 and answers one row. Its id is the table's highest among the rows
 * counted, not the place of the gap. Without any numbers the maximum is null, the comparison is
 * not true, and the rule holds. `condition` separates series that share a table, such as credit
 * and debit notes.
 */
const gapless = (table: string, column: string, condition = "true") => `
  select max(id) as id from ${table} where ${column} is not null and ${condition}
  having count(*) <> max(substring(${column} from '[0-9]+$')::int)`

/** Each query finds the rows that break its rule. */
const RULES = {
  "a register is its log": `
    select id from cash_register where balance <> (
      select coalesce(sum(case direction when 'IN' then amount else -amount end), 0)
      from cash_register_log where cash_register_id = cash_register.id
        -- Freight paid in cash leaves the register, though its row says that it does not.
        and (affects_balance or movement_type = 'CARRIER_PAYMENT'))`,
  "a bank is its movements": ledger("banks", "bank"),
  "a wallet is its movements": ledger("wallets", "wallet"),
  "each stock movement leads to the next, and the last to the stock": `
    select product_id as id from (
      select m.*, lead(stock_before, 1, p.stock) over (partition by product_id order by m.id) as found_next
      from inventory_movements m join products p on p.id = m.product_id) chain
    where stock_after <> found_next
      or stock_after <> stock_before + case direction when 'IN' then quantity else -quantity end`,
  "what a sale still owes is what its credit says": `
    select t.id from sale_invoices t join sale_credits c on c.invoice_id = t.id cross join lateral (
      select t.total - coalesce(sum(amount_due), 0) as rest
      from sale_payments where invoice_id = t.id and not is_voided) owed
    where c.balance <> c.total_amount - c.paid_amount or c.balance <> greatest(rest, 0)
      -- The last payment may be a cent more than was owed.
      or rest < -0.01`,
  "a supplier's debt is the sum of its open balances": `
    select id from suppliers where accumulated_debt <> (
      select coalesce(sum(c.balance), 0) from purchase_credits c join purchases p on p.id = c.purchase_id
      where p.supplier_id = suppliers.id)`,
  "what a purchase still owes is what its credit says": `
    select p.id from purchases p join purchase_credits c on c.purchase_id = p.id
    where c.total_amount <> p.total or c.balance <> case when p.is_deleted then 0 else p.total - c.paid_amount end`,
  "no purchase number is skipped": gapless("purchases", "purchase_number"),
  "no number of a payment to a supplier is skipped": gapless("purchase_payments", "payment_number"),
  "no order number is skipped": gapless("sale_invoices", "ticket_number"),
  "no sale number is skipped": gapless("sale_invoices", "sale_number"),
  "no credit note number is skipped": gapless("credit_notes", "note_number", "note_type = 'CREDIT'"),
  "no debit note number is skipped": gapless("credit_notes", "note_number", "note_type = 'DEBIT'"),
}

/** The rules that the books of a shop break, with the ids at fault. Its accounts must have opened at 0. */
export async function auditBooks(moreRules: Record<string, string> = {}): Promise<Record<string, number[]>> {
  const broken: Record<string, number[]> = {}
  // A rule in `moreRules` with the name of a built-in one replaces it. Its query must answer a
  // column called `id`.
  for (const [rule, query] of Object.entries({ ...RULES, ...moreRules })) {
    const { rows } = await sql.raw<{ id: number }>(query).execute(getDataSource())
    if (rows.length > 0) broken[rule] = rows.map((row) => row.id)
  }
  return broken
}
