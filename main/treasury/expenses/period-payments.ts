import { sql } from "kysely"
import { z } from "zod"
import { Decimal, sum } from "../../../common/amounts.ts"
import { BusinessError, invalidInput, notFound } from "../../../common/business-error.ts"
import { MONEY_SOURCE_TYPES } from "../../../common/enumerations.ts"
import {
  type FixedExpensePeriodView,
  type FixedExpenseView,
  type PayPeriodsResult,
  RUNNING_PERIOD_ID,
} from "../../../common/treasury/fixed-expenses.ts"
import { allocate } from "../../../common/treasury/period-allocation.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { lockRow, lockRows } from "../../database/row-locks.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { amountField, parseBody, readId } from "../../service-access/rest/request-values.ts"
import { lockPaymentSource } from "../register/payment-sources.ts"
import { inMoneyTransaction } from "../register/register-updates.ts"
import { payExpenses } from "./expense-entries.ts"
import { loadFixedExpense } from "./fixed-expenses.ts"
import { findRunningPeriod } from "./period-sync.ts"
import { slicesOf } from "./slices.ts"

/**
 * Every period of a fixed expense with its payments, voided ones too. What a clock that ran ahead has left for later
 * shows when it is due, unless something was paid for it.
 */
export async function listPeriods(
  fixedExpenseId: number,
  source: DataSource | Tx = getDataSource(),
): Promise<FixedExpensePeriodView[]> {
  const ofExpense = source.selectFrom("fixed_expense_periods").where("fixed_expense_id", "=", fixedExpenseId)
  const periods = await ofExpense
    .select(["id", "period_number", "due_at", "amount", "paid_amount", "balance", "status"])
    .where((is) => is.or([is("due_at", "<=", new Date()), is("paid_amount", ">", 0)]))
    .orderBy("period_number")
    .execute()
  const payments = await source
    .selectFrom("expenses")
    .select(["id", "amount", "created_at", "is_archived", "created_by", "source_type", "source_name"])
    .select("fixed_expense_period_id")
    .where("is_fixed", "=", true)
    .where("fixed_expense_period_id", "in", ofExpense.select("id"))
    .orderBy("created_at")
    .orderBy("id")
    .execute()
  const byPeriod = Map.groupBy(payments.map(withIsoMoments), (payment) => payment.fixed_expense_period_id)
  return periods.map((period) => ({ ...withIsoMoments(period), payments: byPeriod.get(period.id) ?? [] }))
}

/** Once nothing is owed, with the period that is running: rent and wages are mostly paid before their period ends. */
export async function listPayablePeriods(expense: FixedExpenseView): Promise<FixedExpensePeriodView[]> {
  const { id, amount, is_archived } = expense
  const periods = await listPeriods(id)
  if (is_archived || amount === 0 || periods.some((period) => period.balance > 0)) return periods
  const { number, dueAt } = await findRunningPeriod(expense)
  if (periods.some((period) => period.period_number === number)) return periods
  const running: FixedExpensePeriodView = {
    id: RUNNING_PERIOD_ID,
    period_number: number,
    due_at: dueAt.toISOString(),
    amount,
    paid_amount: 0,
    balance: amount,
    status: "PENDING",
    payments: [],
  }
  return [...periods, running]
}

/** Gives the running period its row before its time. When it ends it is no longer missing. */
async function openPeriod(
  tx: Tx,
  { id, amount }: FixedExpenseView,
  running: { number: number; dueAt: Date },
) {
  const key = { fixed_expense_id: id, period_number: running.number }
  const terms = { due_at: running.dueAt, amount, balance: amount }
  const period = await tx
    .insertInto("fixed_expense_periods")
    .values({ ...key, ...terms, paid_amount: 0 })
    // What a clock that ran ahead has left takes the terms of today.
    .onConflict((other) =>
      other
        .columns(["fixed_expense_id", "period_number"])
        .doUpdateSet(terms)
        .where("fixed_expense_periods.paid_amount", "=", 0),
    )
    .returning("id")
    .executeTakeFirst()
  if (!period) throw invalidInput(NOTHING_OWED)
  return period.id
}

const NOTHING_OWED = "Los cortes seleccionados no tienen saldo pendiente."
const NONE_SELECTED = "Debes seleccionar al menos un corte."
const paymentSchema = z.object({
  source_type: z.enum(MONEY_SOURCE_TYPES, "La fuente de pago no es válida."),
  amount: amountField("El monto debe ser mayor a 0."),
  period_ids: z.array(z.unknown(), NONE_SELECTED).min(1, NONE_SELECTED),
})

const MISSING_SOURCE = {
  wallet: "Billetera no encontrada.",
  bank: "Banco no encontrado.",
  cash_register: "La fuente de pago no existe.",
}

/** Pays the selected periods from one source, oldest first, as far as the amount goes. */
export async function payPeriods(
  fixedExpenseId: number,
  body: Record<string, unknown>,
): Promise<PayPeriodsResult> {
  const { source_type, amount, period_ids } = parseBody(paymentSchema, body)
  const expense = await loadFixedExpense(fixedExpenseId)
  const paysAhead = period_ids.includes(RUNNING_PERIOD_ID) && !expense.is_archived
  const running = paysAhead ? await findRunningPeriod(expense) : undefined
  return inMoneyTransaction(async (tx) => {
    const opened = running && (await openPeriod(tx, expense, running))
    const chosen = period_ids.map((id) => (id === RUNNING_PERIOD_ID ? opened : id))
    const owed = await lockOwedPeriods(tx, fixedExpenseId, chosen)
    const total = sum(owed.map((period) => period.balance))
    if (total.isZero()) throw invalidInput(NOTHING_OWED)
    if (total.lt(amount)) throw invalidInput("El monto excede el saldo de los cortes seleccionados.")

    const source = await lockPaymentSource(tx, source_type, body.source_id)
    if (!source) throw notFound(MISSING_SOURCE[source_type])
    if (source.isArchived) {
      throw notFound(source_type === "wallet" ? "La billetera está archivada." : "El banco está archivado.")
    }
    if (source.balance < amount) throw new BusinessError("Saldo insuficiente en la cuenta.")

    for (const shares of slicesOf(allocate(amount, owed))) {
      const expenses = await payExpenses(
        tx,
        source,
        shares.map(({ period, share }) => ({
          amount: share,
          description: `Gasto fijo: ${expense.name} — periodo ${period.period_number}`,
          is_fixed: true,
          fixed_expense_period_id: period.id,
        })),
      )
      await applyPayments(
        tx,
        expenses.map((expense) => expense.id),
      )
    }
    return { periods: await listPeriods(fixedExpenseId, tx), paid_total: amount }
  })
}

async function lockOwedPeriods(tx: Tx, fixedExpenseId: number, sentIds: unknown[]) {
  const locked = await lockRows(
    tx,
    "fixed_expense_periods",
    sentIds.map((id) => readId(id) ?? 0),
  )
  const periods = locked.filter((period) => period.fixed_expense_id === fixedExpenseId)
  if (periods.length < sentIds.length) throw notFound("Uno o más cortes no pertenecen a este gasto.")
  return periods.filter((period) => period.balance > 0).sort((a, b) => a.period_number - b.period_number)
}

/** Takes each of these payments off the period that it names. */
const applyPayments = (tx: Tx, expenseIds: number[]) =>
  sql`
    update fixed_expense_periods period set
      paid_amount = period.paid_amount + payment.amount,
      balance = period.balance - payment.amount,
      status = case when period.balance = payment.amount then 'PAID' else 'PARTIALLY_PAID' end,
      paid_at = case when period.balance = payment.amount then now() end,
      paid_by_id = case when period.balance = payment.amount then ${getCurrentUser().user_id}::integer end,
      expense_id = payment.id,
      updated_at = now()
    from expenses payment
    where payment.id = any(${expenseIds}::integer[]) and period.id = payment.fixed_expense_period_id`.execute(
    tx,
  )

/** A voided payment is owed again. */
export async function reopenPeriod(tx: Tx, periodId: number, amount: number): Promise<void> {
  const period = await lockRow(tx, "fixed_expense_periods", periodId)
  if (!period) return
  const paid = Decimal.max(new Decimal(period.paid_amount).minus(amount), 0)
  if (paid.eq(period.paid_amount)) return
  await tx
    .updateTable("fixed_expense_periods")
    .set({
      paid_amount: paid.toNumber(),
      balance: new Decimal(period.amount).minus(paid).toNumber(),
      status: paid.isZero() ? "PENDING" : "PARTIALLY_PAID",
      paid_at: null,
      paid_by_id: null,
      updated_at: sql<Date>`now()`,
    })
    .where("id", "=", periodId)
    .execute()
}
