import { sql } from "kysely"
import { z } from "zod"
import { parseAmount, plainMoney } from "../../../common/amounts.ts"
import { invalidInput, operationFailed } from "../../../common/business-error.ts"
import type { TransferDestination } from "../../../common/treasury/cash-close.ts"
import { getDataSource } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { parseBody, readId } from "../../service-access/rest/request-values.ts"
import { changeBalance } from "../accounts/accounts.ts"
import { writeFinancialMovements } from "../accounts/ledger.ts"
import { selectActiveAccounts } from "../register/payment-sources.ts"
import { inMoneyTransaction } from "../register/register-updates.ts"
import { creditDestination, lockTransferEnds, readTransferTarget } from "../register/transfer-target.ts"

const parseSourceType = (value: unknown, refusal: string) =>
  parseBody(z.enum(["wallet", "bank"], refusal), value)

async function accountsBut(type: "bank" | "wallet", exceptId = 0): Promise<TransferDestination[]> {
  const accounts = await selectActiveAccounts(`${type}s`).where("id", "!=", exceptId).execute()
  return accounts.map((account) => ({ ...account, type }))
}

/** The user who set the business up is not offered. */
const FIRST_USER_ID = 1

/** An owner by the first name; an employee has only one, and may have another one now than the account. */
const CALLED = sql<string>`coalesce(employees.name, users.name)`

async function registerHolders(): Promise<TransferDestination[]> {
  const users = await getDataSource()
    .selectFrom("users")
    .innerJoin("cash_register", "cash_register.user_id", "users.id")
    .leftJoin("employees", "employees.user_id", "users.id")
    // Of two registers of one user the first is the one in use.
    .distinctOn([CALLED, "users.id"])
    .select(["users.id", CALLED.as("name"), "cash_register.balance"])
    .where("users.id", "!=", FIRST_USER_ID)
    .where("employees.is_archived", "is not", true)
    .orderBy(CALLED)
    .orderBy("users.id")
    .orderBy("cash_register.id")
    .execute()
  return users.map((user) => ({ ...user, type: "user" }))
}

/** The source's own kind first. Only a wallet holds cash that a register could take. */
export async function listAccountDestinations(
  query: Record<string, unknown>,
): Promise<{ destinations: TransferDestination[] }> {
  const type = parseSourceType(query.sourceType, "sourceType debe ser wallet o bank")
  const id = readId(query.sourceId)
  if (!id) throw invalidInput("sourceId debe ser un número válido")
  const others = type === "wallet" ? [accountsBut("bank"), registerHolders()] : [accountsBut("wallet")]
  return { destinations: (await Promise.all([accountsBut(type, id), ...others])).flat() }
}

/** Out of a bank or a wallet. The ledger gets an expense and an income, both naming the same two sides. */
export async function transferBetweenAccounts(body: Record<string, unknown>): Promise<{ message: string }> {
  const amount = parseAmount(body.amount)
  const from = {
    type: parseSourceType(body.sourceType, "sourceType inválido"),
    id: readId(body.sourceId) ?? 0,
  }
  const target = readTransferTarget(body)
  const actor = getCurrentUser()
  return inMoneyTransaction(async (tx) => {
    const { source, destination } = await lockTransferEnds(tx, from, target)
    if (!source) throw operationFailed("Cuenta origen no encontrada")
    if (amount > source.balance) {
      throw operationFailed(`Saldo insuficiente. Disponible: ${plainMoney(source.balance)}`)
    }
    if (!destination) throw operationFailed("Cuenta destino no encontrada")

    await changeBalance(tx, source, -amount)
    await creditDestination(tx, destination, amount, source.name, actor)
    const transfer = { amount, concept: "TRANSFER", source, destination: destination.ledgerSide } as const
    await writeFinancialMovements(
      tx,
      [
        { ...transfer, movementType: "EXPENSE", description: `Traslado a ${destination.name}` },
        { ...transfer, movementType: "INCOME", description: `Traslado desde ${source.name}` },
      ],
      actor,
    )
    return { message: `Traslado de ${plainMoney(amount)} a ${destination.name} completado exitosamente` }
  })
}
