import { hash } from "node:crypto"
import { sql } from "kysely"
import { z } from "zod"
import { parseAmount, sum } from "../../../common/amounts.ts"
import { operationFailed } from "../../../common/business-error.ts"
import { MONEY_SOURCE_TYPES } from "../../../common/enumerations.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { ExpenseList, ExpenseRecord } from "../../../common/treasury/expenses.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { lockRow } from "../../database/row-locks.ts"
import { raiseAlerts } from "../../database/shop/raise-alerts.ts"
import type { Expense } from "../../database/tables.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { createdWithin, matchingSearch } from "../../service-access/rest/list-filters.ts"
import { parseBody, requiredText } from "../../service-access/rest/request-values.ts"
import { lockPaymentSource } from "../register/payment-sources.ts"
import { inMoneyTransaction } from "../register/register-updates.ts"
import { createExpenseMovements, payExpenses } from "./expense-entries.ts"
import { reopenPeriod } from "./period-payments.ts"

/** The variable expenses; what was paid on fixed ones shows with their periods. */
export async function listExpenses(query: Record<string, unknown>): Promise<ExpenseList> {
  const expenses = await getDataSource()
    .selectFrom("expenses")
    .selectAll()
    .where("is_fixed", "=", false)
    .where(createdWithin(query))
    .where(matchingSearch(query, ["description"]))
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  const active = expenses.filter((expense) => !expense.is_archived)
  const paidToCouriers = query.search ? 0 : await fetchPaidToCouriers(query)
  return {
    expenses: expenses.map(withIsoMoments),
    total: expenses.length,
    totalAmount: sum(active.map((expense) => expense.amount)).toNumber(),
    activeCount: active.length,
    ...(paidToCouriers > 0 && { paidToCouriers }),
  }
}

async function fetchPaidToCouriers(query: Record<string, unknown>): Promise<number> {
  const { paid } = await getDataSource()
    .selectFrom("deliveries")
    .select(sql<number>`coalesce(sum(amount), 0)`.as("paid"))
    .where("payment_method", "=", "cash_register")
    .where("is_archived", "=", false)
    .where(createdWithin(query))
    .executeTakeFirstOrThrow()
  return paid
}

const expenseSchema = z.object({
  source_type: z.enum(MONEY_SOURCE_TYPES, "La fuente de pago no es válida."),
  description: requiredText("La descripción es obligatoria"),
})

const REFUSALS = {
  wallet: { missing: "Billetera no encontrada", short: "Saldo insuficiente en la billetera" },
  bank: { missing: "Banco no encontrado", short: "Saldo insuficiente en el banco" },
  cash_register: { missing: "Caja registradora no encontrada", short: "Saldo insuficiente en la caja" },
}

export async function createExpense(body: Record<string, unknown>): Promise<ExpenseRecord> {
  const amount = parseAmount(body.amount)
  const { source_type, description } = parseBody(expenseSchema, body)
  const [expense] = await inMoneyTransaction(async (tx) => {
    const source = await lockPaymentSource(tx, source_type, body.source_id)
    if (!source || source.isArchived) throw operationFailed(REFUSALS[source_type].missing)
    if (source.balance < amount) throw operationFailed(REFUSALS[source_type].short)
    return payExpenses(tx, source, [{ amount, description }])
  })
  return withIsoMoments(expense!)
}

/** Final. The money returns to the account that paid, whoever voids and even if that is archived by now. */
export async function voidExpense(id: number): Promise<{ message: string }> {
  await inMoneyTransaction(async (tx) => {
    const expense = await lockRow(tx, "expenses", id)
    if (!expense) throw operationFailed("Gasto no encontrado")
    if (expense.is_archived) throw operationFailed("Este gasto ya fue anulado")
    await tx
      .updateTable("expenses")
      .set({ is_archived: true, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .execute()
    if (expense.fixed_expense_period_id)
      await reopenPeriod(tx, expense.fixed_expense_period_id, expense.amount)
    await createExpenseMovements(tx, "void", { type: expense.source_type, id: expense.source_id }, [expense])
    await announceVoid(tx, expense)
  })
  return { message: "Gasto anulado exitosamente" }
}

async function announceVoid(tx: Tx, { id, description, amount, source_type, source_id }: Expense) {
  const user = getCurrentUser()
  const voidedBy = user.full_name || user.name || "Usuario"
  await raiseAlerts(tx, [
    {
      type: "EXPENSE_VOIDED",
      signature: hash("sha1", `EXPENSE_VOIDED:${id}`),
      triggeredAt: new Date(),
      payload: {
        message: `El usuario ${voidedBy} realizó una anulación de gasto por concepto de "${description}" y monto de ${formatCurrency(amount, 0)}.`,
        expense_id: id,
        description,
        amount,
        source_type,
        source_id,
        voided_by: voidedBy,
        voided_by_id: user.user_id,
      },
    },
  ])
}
