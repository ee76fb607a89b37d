import { sql } from "kysely"
import type { ExpenseDetailLine, FixedExpensePaymentLine } from "../../../common/reports/daily-closure.ts"
import type { Tx } from "../../database/data-source.ts"
import { isoTextOf } from "../../database/iso-moments.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { VARIABLE_EXPENSE, within } from "../sale-terms.ts"

// An archived purchase keeps its payments' rows, but all that money came back: they count nowhere.

/**
 * What still stands of a `payment` on a `credit`. A correction gives money back and leaves the rows of the payments as
 * they are: what was paid last counts as returned, as when a purchase is archived.
 */
const standingPaid = (payments: "purchase_payments" | "carrier_payments", document: string) => {
  const paidSoFar = sql`(
    select sum(amount) from ${sql.table(payments)} earlier
    where earlier.${sql.ref(document)} = payment.${sql.ref(document)} and earlier.id <= payment.id)`
  return sql`payment.amount - least(payment.amount, greatest(0, ${paidSoFar} - credit.paid_amount))`
}

/** The one sum that a query selects; 0 where no row counts. */
async function fetchSum(tx: Tx, query: ReturnType<typeof sql>): Promise<number> {
  const { rows } = await sql<{ sum: number }>`select coalesce((${query}), 0) as sum`.execute(tx)
  return rows[0]!.sum
}

export const fetchExpensesTotal = (tx: Tx, bounds: Bounds) =>
  fetchSum(
    tx,
    sql`select sum(amount) from expenses expense where ${VARIABLE_EXPENSE} and ${within(sql`created_at`, bounds)}`,
  )

type ExpenseRow = FixedExpensePaymentLine & { isVariable: boolean }

/** The variable expenses and the payments of fixed ones, each oldest first. */
export async function fetchExpenseLines(tx: Tx, bounds: Bounds) {
  const { rows } = await sql<ExpenseRow>`
    select ${VARIABLE_EXPENSE} as "isVariable", description as concept, source_name as source,
      period.amount as "totalAmount", expense.amount as "paidAmount", balance,
      ${isoTextOf(sql`due_at`)} as "dueDate", ${isoTextOf(sql`expense.created_at`)} as "paidAt"
    from expenses expense left join fixed_expense_periods period on period.id = expense.fixed_expense_period_id
    where ${within(sql`expense.created_at`, bounds)} and (${VARIABLE_EXPENSE} or not is_archived and period.id is not null)
    order by expense.created_at, expense.id`.execute(tx)
  const expensesDetail: ExpenseDetailLine[] = []
  const fixedExpensePayments: FixedExpensePaymentLine[] = []
  for (const { isVariable, ...line } of rows) {
    if (isVariable)
      expensesDetail.push({ concept: line.concept, source: line.source, amount: line.paidAmount })
    else fixedExpensePayments.push(line)
  }
  return { expensesDetail, fixedExpensePayments }
}

export const fetchCarrierPaymentsTotal = (tx: Tx, bounds: Bounds) =>
  fetchSum(
    tx,
    sql`
      select sum(${standingPaid("carrier_payments", "carrier_credit_id")}) from carrier_payments payment
        join carrier_credits credit on credit.id = payment.carrier_credit_id
        join purchases purchase on purchase.id = credit.purchase_id
      where not purchase.is_deleted and ${within(sql`payment.created_at`, bounds)}`,
  )

/** Of the purchases that are on their way now, whenever they were made. */
export const fetchPendingFreight = (tx: Tx) =>
  fetchSum(
    tx,
    sql`select sum(transport_cost) from purchases where not is_deleted and carrier_id is not null and status <> 'RECEIVED'`,
  )

type PurchaseFigure =
  | "count"
  | "total"
  | "receivedCount"
  | "receivedTotal"
  | "paymentsCash"
  | "paymentsTransfer"
  | "supplierDebt"
  | "todayCreditsBalance"

const SUPPLIER_PAID = standingPaid("purchase_payments", "purchase_id")

export async function fetchPurchaseFigures(tx: Tx, bounds: Bounds): Promise<Record<PurchaseFigure, number>> {
  const { rows } = await sql<Record<PurchaseFigure, number>>`
    select * from (
      select count(*), coalesce(sum(total), 0) as total, count(*) filter (where status = 'RECEIVED') as "receivedCount",
        coalesce(sum(total) filter (where status = 'RECEIVED'), 0) as "receivedTotal"
      from purchases where not is_deleted and ${within(sql`created_at`, bounds)}
    ) bought, (
      select coalesce(sum(${SUPPLIER_PAID}) filter (where payment_method = 'CASH'), 0) as "paymentsCash",
        coalesce(sum(${SUPPLIER_PAID}) filter (where payment_method = 'TRANSFER'), 0) as "paymentsTransfer"
      from purchase_payments payment join purchases purchase on purchase.id = payment.purchase_id
        left join purchase_credits credit on credit.purchase_id = purchase.id
      where not purchase.is_deleted and ${within(sql`payment.created_at`, bounds)}
    ) paid, (
      select coalesce(sum(balance), 0) as "supplierDebt",
        coalesce(sum(balance) filter (where ${within(sql`created_at`, bounds)}), 0) as "todayCreditsBalance"
      from purchase_credits where status <> 'PAID'
    ) owed`.execute(tx)
  return rows[0]!
}
