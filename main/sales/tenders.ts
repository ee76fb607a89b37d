import { randomUUID } from "node:crypto"
import { type NormalTender, netOf } from "../../common/sales/tender.ts"
import { getCurrentUserOrNull } from "../access/acting-user.ts"
import type { Tx } from "../database/data-source.ts"
import { registerBankMovement } from "../treasury/bank-movements.ts"
import { OFFLINE_ACTOR } from "../treasury/ledger.ts"
import { registerCashTenders } from "../treasury/sale-cash.ts"

/** One key for each payment row: a bank movement carries it too. */
const deriveTenderUuid = (operationId: string | null | undefined, index: number): string =>
  operationId ? `${operationId}-${index}` : randomUUID()

export interface TenderContext {
  invoiceId: number
  saleLabel: string
  operationId: string | null | undefined
  /** Part of the sale is on credit: its cash counts as paid on that credit. */
  isCredit: boolean
}

/** Records the tenders in order, each with the money it moves. Advances were taken from the customer before. */
export async function applyAllTenders(
  tx: Tx,
  tenders: readonly NormalTender[],
  { invoiceId, saleLabel, operationId, isCredit }: TenderContext,
): Promise<number[]> {
  if (tenders.length === 0) return []
  const user = getCurrentUserOrNull()
  const rows = await tx
    .insertInto("sale_payments")
    .values(
      tenders.map((tender, index) => ({
        ...tender,
        invoice_id: invoiceId,
        amount_due: netOf(tender),
        uuid: deriveTenderUuid(operationId, index),
        created_by: user?.full_name ?? null,
        created_by_id: user?.user_id ?? null,
      })),
    )
    .returning(["id", "uuid"])
    .execute()
  const payments = tenders.map((tender, index) => ({ tender, row: rows[index]! }))

  await registerCashTenders(
    tx,
    { invoiceId, saleLabel },
    payments
      .filter(({ tender }) => tender.payment_method === "CASH")
      .map(({ tender, row }) => ({
        paymentId: row.id,
        received: tender.amount_paid,
        change: tender.change_amount,
      })),
    isCredit,
  )
  // Banks in ascending order, like everybody who locks them; the rows keep the order of the tenders.
  const transfers = payments
    .filter(({ tender }) => tender.payment_method === "TRANSFER")
    .sort((a, b) => a.tender.bank_id! - b.tender.bank_id!)
  for (const { tender, row } of transfers) {
    await registerBankMovement(tx, {
      bankId: tender.bank_id!,
      amount: netOf(tender),
      concept: "SALE_PAYMENT",
      description: `Pago por transferencia - Venta ${saleLabel}`,
      referenceCode: row.uuid,
      actor: user ?? OFFLINE_ACTOR,
    })
  }
  return rows.map((row) => row.id)
}
