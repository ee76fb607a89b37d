import { randomUUID } from "node:crypto"
import { BusinessError } from "../../../common/business-error.ts"
import type { Tx } from "../../database/data-source.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { changeBalance, type LockedAccount } from "../../treasury/accounts/accounts.ts"
import { moveFunds } from "../../treasury/accounts/bank-movements.ts"
import { moveCash } from "../../treasury/register/cash-register.ts"
import type { AccountFinder, NamedAccount } from "../../treasury/register/payment-sources.ts"

// How purchasing takes money out of an account and puts it back.

const TOO_LITTLE = {
  wallet: "Saldo insuficiente en la billetera",
  bank: "Saldo insuficiente en el banco",
  cash_register: "Saldo insuficiente en la caja registradora",
}

/** Lowers the balance, to 0 at the least; the row in the account's log is the caller's matter. */
export async function debit(tx: Tx, account: LockedAccount, amount: number): Promise<void> {
  // What is left, not what was read: earlier payments of the same batch may have drawn on the account.
  const left = await changeBalance(tx, account, -amount)
  if (left! < 0) throw new BusinessError(TOO_LITTLE[account.type])
}

const NO_DESTINATION = {
  wallet: "Billetera de reembolso no encontrada",
  bank: "Banco de reembolso no encontrado",
  cash_register: "Caja de reembolso no encontrada",
}

export interface RefundEntry {
  purchase_id: number
  is_freight: boolean
  amount: number
  description: string
}

/** Gives back what was paid for a purchase, with one row for each entry in the account's log. */
export async function refund(
  tx: Tx,
  findAccount: AccountFinder,
  destination: NamedAccount,
  entries: readonly RefundEntry[],
): Promise<void> {
  const account = findAccount(destination)
  if (!account || account.isArchived) throw new BusinessError(NO_DESTINATION[destination.type])
  const payment_method = account.type === "bank" ? "TRANSFER" : "CASH"
  for (const { amount, description, ...side } of entries) {
    const entry = { amount, description }
    await tx
      .insertInto("purchase_refunds")
      .values({ ...side, payment_method, amount })
      .execute()
    if (account.type === "cash_register") {
      await moveCash(tx, account.id, [
        { ...entry, movementType: "REFUND", direction: "IN", affectsBalance: true },
      ])
    } else {
      const { type, id } = account
      await moveFunds(
        tx,
        {
          account: { type, id },
          change: amount,
          concept: "REFUND",
          description,
          referenceCode: randomUUID(),
        },
        getCurrentUser(),
      )
    }
  }
}
