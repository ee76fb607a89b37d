import { sql } from "kysely"
import { z } from "zod"
import { Decimal, roundMoney } from "../../../common/amounts.ts"
import { BASE_ORIGINS } from "../../../common/treasury/cash-register.ts"
import { lockRow } from "../../database/row-locks.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { amountField, numberField, parseBody } from "../../service-access/rest/request-values.ts"
import {
  assertStillSeen,
  bookDifference,
  requireRegisterAdjuster,
  seenBalanceField,
} from "../register/cash-register.ts"
import { executeCashTransferOut, ownCashSource } from "../register/cash-transfer.ts"
import { inMoneyTransaction } from "../register/register-updates.ts"
import { moveBetweenAccounts } from "./account-transfer.ts"

const baseSchema = z.object({
  base_amount: amountField("El sencillo debe ser un número mayor o igual a cero", { zeroAllowed: true }),
  origin: z.enum(BASE_ORIGINS, "Elige de dónde sale el sencillo"),
  wallet_id: numberField("La billetera no es válida").nullish(),
  seen_base: seenBalanceField,
})

const CHANGED = "El sencillo de esta caja cambió en otro equipo: cierra esta ventana y ábrela de nuevo."

/**
 * The owner says how much change the own drawer keeps. What it holds more than before comes from somewhere: change that
 * the books don't know would be counted as an overage in the evening, and again on each evening after. What it holds less
 * goes somewhere too: money that a slip of the finger made must not stay in the books.
 */
export function setOwnBase(body: unknown): Promise<{ balance: number; baseAmount: number }> {
  requireRegisterAdjuster()
  const { base_amount, origin, wallet_id, seen_base } = parseBody(baseSchema, body)
  return inMoneyTransaction(async (tx) => {
    const register = await ownCashSource(tx)
    const { registerId: id, actor: owner } = register
    const before = await lockRow(tx, "cash_register", id)
    const added = roundMoney(new Decimal(base_amount).minus(before!.base_amount))
    if (added !== 0) assertStillSeen(seen_base, before!.base_amount, CHANGED)
    if (added > 0 && origin === "wallet") {
      const own = { destinationType: "user", destinationId: getCurrentUser().user_id } as const
      await moveBetweenAccounts(tx, { type: "wallet", id: wallet_id ?? 0 }, own, added)
    }
    if (added < 0 && origin === "wallet") {
      const wallet = { destinationType: "wallet", destinationId: wallet_id ?? 0 } as const
      await executeCashTransferOut(tx, register, wallet, -added)
    }
    if (added !== 0 && origin === "drawer") {
      const description =
        added > 0 ? "Sencillo que ya estaba en el cajón" : "Sencillo que no estaba en el cajón"
      await bookDifference(tx, id, added, owner, {
        movementType: "ADMIN_ADJUSTMENT",
        description,
        financialDescription: description,
      })
    }
    const { balance } = await tx
      .updateTable("cash_register")
      .set({ base_amount, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .returning("balance")
      .executeTakeFirstOrThrow()
    return { balance, baseAmount: base_amount }
  })
}
