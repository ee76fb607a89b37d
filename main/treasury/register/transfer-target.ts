import { operationFailed } from "../../../common/business-error.ts"
import type { TransferTarget } from "../../../common/treasury/cash-close.ts"
import type { Tx } from "../../database/data-source.ts"
import { PERSON_NAME } from "../../identity/person-name.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { changeBalance, type LockedAccount, lockAccounts, type MoneyAccount } from "../accounts/accounts.ts"
import type { Actor } from "../accounts/ledger.ts"
import { getOrCreateCashRegisterForUser, moveCash } from "./cash-register.ts"

/** Where a transfer ends, locked. */
export interface Destination {
  account: MoneyAccount & { isArchived?: boolean }
  name: string
  /** As the business's ledger names it: a user's register is "external", with the user's id. */
  ledgerSide: { type: string; id: number }
}

/** The destination that a body names. Whatever is neither a user nor a wallet is looked for among the banks. */
export const readTransferTarget = ({
  destinationType,
  destinationId,
}: Record<string, unknown>): TransferTarget => ({
  destinationType: destinationType === "user" || destinationType === "wallet" ? destinationType : "bank",
  destinationId: readId(destinationId) ?? 0,
})

/** Locks both ends of a transfer, which must be two, in the common order; an end that does not exist is undefined. */
export async function lockTransferEnds(
  tx: Tx,
  source: MoneyAccount,
  { destinationType: type, destinationId: id }: TransferTarget,
): Promise<{ source: LockedAccount | undefined; destination: Destination | undefined }> {
  const register = type === "user" ? await findUserRegister(tx, id) : undefined
  const wanted = type === "user" ? register?.account : { type, id }
  if (wanted?.type === source.type && wanted.id === source.id) {
    throw operationFailed("El origen y el destino son la misma cuenta")
  }
  const locked = await lockAccounts(tx, wanted ? [source, wanted] : [source])
  const find = (end?: MoneyAccount) => locked.find((one) => one.type === end?.type && one.id === end.id)
  const account = find(wanted)
  return {
    source: find(source),
    destination: register ?? (account && { account, name: account.name, ledgerSide: account }),
  }
}

async function findUserRegister(tx: Tx, userId: number): Promise<Destination | undefined> {
  const user = await tx
    .selectFrom("users")
    .leftJoin("employees", "employees.user_id", "users.id")
    .select([PERSON_NAME.as("name"), "employees.is_archived"])
    .where("users.id", "=", userId)
    .executeTakeFirst()
  if (!user) return undefined
  return {
    account: {
      type: "cash_register",
      id: (await getOrCreateCashRegisterForUser(tx, userId)).id,
      isArchived: user.is_archived === true,
    },
    name: user.name || "Usuario desconocido",
    ledgerSide: { type: "external", id: userId },
  }
}

/** Adds the amount to the destination; a register also logs where it came from. */
export async function creditDestination(
  tx: Tx,
  { account }: Destination,
  amount: number,
  sourceName: string,
  actor: Actor,
): Promise<void> {
  // No total counts an archived account, and no screen shows it. Money may still leave one.
  if (account.isArchived) throw operationFailed("La cuenta destino está archivada")
  if (account.type !== "cash_register") {
    await changeBalance(tx, account, amount)
    return
  }
  const description = `Traslado desde ${sourceName}`
  await moveCash(
    tx,
    account.id,
    [{ movementType: "CASH_TRANSFER_IN", direction: "IN", amount, affectsBalance: true, description }],
    actor,
  )
}
