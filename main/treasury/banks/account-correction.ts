/*
 * Handles a request to correct the balance of a bank or a wallet. The body is validated first;
 * then one transaction applies the adjustment and reads back both the ledger row and the account
 * for the reply.
 */
import { z } from "zod"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { amountField, parseBody, requiredText } from "../../service-access/rest/request-values.ts"
import { applyManualAdjustment, type LedgerAccount } from "../accounts/bank-movements.ts"
import { readAccount } from "./bank-accounts.ts"

const DESCRIPTION_WRONG = "La descripción es obligatoria (máx. 280 caracteres)."

/**
 * The description has one message for both of its failures, being absent and being too long.
 */
const correctionSchema = z.object({
  amount: amountField("El monto debe ser mayor a cero."),
  description: requiredText(DESCRIPTION_WRONG).max(280, DESCRIPTION_WRONG),
  movement_type: z.enum(["INCOME", "EXPENSE"], "El tipo de movimiento debe ser INCOME o EXPENSE."),
})

/** Answers `{ bank, movement }` or `{ wallet, movement }`. */
export function correctAccount(account: LedgerAccount, body: unknown) {
  // Parsed before the transaction opens, so a malformed body is answered with 422 without a lock
  // or a write.
  const { movement_type: movementType, ...correction } = parseBody(correctionSchema, body, { status: 422 })
  const actor = getCurrentUser()
  return inTransaction(async (tx) => {
    const { movementId } = await applyManualAdjustment(tx, { account, movementType, ...correction, actor })
    const movement = await tx
      .selectFrom("financial_movements")
      .selectAll()
      .where("id", "=", movementId)
      .executeTakeFirstOrThrow()
    // Read through `tx`, since the new balance is not yet committed and another connection would
    // still see the old one.
    return {
      [account.type]: await readAccount(tx, account.type, account.id),
      movement: withIsoMoments(movement),
    }
  })
}
