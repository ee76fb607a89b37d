import { sql } from "kysely"
import type { ExpenseDetailLine, FixedExpensePaymentLine } from "../../../common/reports/daily-closure.ts"
import { carriersPaid, suppliersPaid } from "../../catalogue/purchasing/paid-by-day.ts"
import type { Tx } from "../../database/data-source.ts"
import { isoTextOf } from "../../database/iso-moments.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { VARIABLE_EXPENSE, within } from "../sale-terms.ts"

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

export const fetchCarrierPaymentsTotal = (tx: Tx, bounds: Bounds) => fetchSum(tx, carriersPaid(bounds))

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

export async function fetchPurchaseFigures(tx: Tx, bounds: Bounds): Promise<Record<PurchaseFigure, number>> {
  const { rows } = await sql<Record<PurchaseFigure, number>>`
    select * from (
      select count(*), coalesce(sum(total), 0) as total, count(*) filter (where status = 'RECEIVED') as "receivedCount",
        coalesce(sum(total) filter (where status = 'RECEIVED'), 0) as "receivedTotal"
      from purchases where not is_deleted and ${within(sql`created_at`, bounds)}
    ) bought, (
      select ${suppliersPaid("CASH", bounds)} as "paymentsCash", ${suppliersPaid("TRANSFER", bounds)} as "paymentsTransfer"
    ) paid, (
      select coalesce(sum(balance), 0) as "supplierDebt",
        coalesce(sum(balance) filter (where ${within(sql`created_at`, bounds)}), 0) as "todayCreditsBalance"
      from purchase_credits where status <> 'PAID'
    ) owed`.execute(tx)
  return rows[0]!
}
