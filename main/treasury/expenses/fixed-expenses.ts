import { sql } from "kysely"
import { z } from "zod"
import { invalidInput, notFound } from "../../../common/business-error.ts"
import { PERIOD_UNITS } from "../../../common/enumerations.ts"
import type { FixedExpenseView, ListedFixedExpense } from "../../../common/treasury/fixed-expenses.ts"
import { isCalendarUnit, numbersAheadAfter } from "../../../common/treasury/period-math.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { Filled, FixedExpense } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import {
  amountField,
  optionalText,
  parseBody,
  readMoment,
  requiredText,
} from "../../service-access/rest/request-values.ts"
import { selectOwedPeriods, syncDuePeriods, syncDuePeriodsSafe } from "./period-sync.ts"

const QUANTITY_WRONG = "La cantidad de periodicidad debe ser un entero positivo."
const quantitySchema = z.int(QUANTITY_WRONG).positive(QUANTITY_WRONG)

const fieldsSchema = z.object({
  name: requiredText("El nombre es obligatorio."),
  amount: amountField("El monto debe ser un número mayor o igual a 0.", { zeroAllowed: true }),
  period_unit: z.enum(PERIOD_UNITS, "La unidad de periodicidad no es válida."),
  description: optionalText("La descripción"),
})

/** A year typed as "0025" would owe a period for every hour of two thousand years. */
const EARLIEST_START = new Date(0)

function parseFixedExpense(body: Record<string, unknown>) {
  const fields = parseBody(fieldsSchema, body)
  const period_quantity = isCalendarUnit(fields.period_unit)
    ? 1
    : parseBody(quantitySchema, body.period_quantity)
  const start_date = readMoment(body.start_date)
  if (!start_date || start_date < EARLIEST_START) throw invalidInput("La fecha de inicio no es válida.")
  return { ...fields, period_quantity, start_date } satisfies Filled<FixedExpense, "numbers_ahead">
}

/** How its periods are numbered is the server's own affair. */
const toView = <Row extends FixedExpense>({ numbers_ahead: _, ...expense }: Row) => withIsoMoments(expense)

function found(expense: FixedExpense | undefined): FixedExpenseView {
  if (!expense) throw notFound("Gasto fijo no encontrado.")
  return toView(expense)
}

export async function listFixedExpenses(): Promise<ListedFixedExpense[]> {
  await syncDuePeriodsSafe()
  const expenses = await getDataSource()
    .selectFrom("fixed_expenses as expense")
    .leftJoin("fixed_expense_periods as period", (join) =>
      join
        .onRef("period.fixed_expense_id", "=", "expense.id")
        .on("period.balance", ">", 0)
        // A clock that ran ahead has left periods that nobody owes yet.
        .on("period.due_at", "<=", new Date()),
    )
    .selectAll("expense")
    .select([
      sql<number>`count(period.id)`.as("pending_periods_count"),
      sql<number>`coalesce(sum(period.balance), 0)`.as("pending_periods_total"),
    ])
    .where("expense.is_archived", "=", false)
    .groupBy("expense.id")
    .orderBy("expense.created_at", "desc")
    .orderBy("expense.id", "desc")
    .execute()
  return expenses.map(toView)
}

/** An archived one too: what it still owes can be read and paid. */
export const loadFixedExpense = async (id: number, source: DataSource | Tx = getDataSource()) =>
  found(await source.selectFrom("fixed_expenses").selectAll().where("id", "=", id).executeTakeFirst())

/** So that the periods of what was just saved show at once. It stays saved if they fail; the next run mends that. */
const syncAfter = (method: "POST" | "PUT") =>
  syncDuePeriods(new Date(), { force: true }).catch((error) =>
    console.error(`[fixed-expenses ${method}] forced sync falló:`, error),
  )

export async function createFixedExpense(body: Record<string, unknown>): Promise<FixedExpenseView> {
  const values = { ...parseFixedExpense(body), ...stampOf(getCurrentUser()) }
  const expense = await inTransaction((tx) =>
    tx.insertInto("fixed_expenses").values(values).returningAll().executeTakeFirstOrThrow(),
  )
  await syncAfter("POST")
  return toView(expense)
}

const changeActive = async (tx: Tx, id: number, values: Partial<FixedExpense>) =>
  found(
    await tx
      .updateTable("fixed_expenses")
      .set({ ...values, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .where("is_archived", "=", false)
      .returningAll()
      .executeTakeFirst(),
  )

/** The periods that exist keep their number, amount and date; only later ones follow the new values. */
export async function updateFixedExpense(
  id: number,
  body: Record<string, unknown>,
): Promise<FixedExpenseView> {
  const values = parseFixedExpense(body)
  const expense = await inTransaction(async (tx) => {
    const former = await lockRow(tx, "fixed_expenses", id)
    const owed = await selectOwedPeriods(tx).where("fixed_expense_id", "=", id).executeTakeFirst()
    return changeActive(tx, id, {
      ...values,
      numbers_ahead: former && owed ? numbersAheadAfter(former, values, owed) : null,
    })
  })
  await syncAfter("PUT")
  return expense
}

export async function archiveFixedExpense(id: number): Promise<{ archived: true }> {
  await inTransaction((tx) => changeActive(tx, id, { is_archived: true }))
  return { archived: true }
}
