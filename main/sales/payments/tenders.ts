import { randomUUID } from "node:crypto"
import { BusinessError } from "../../../common/business-error.ts"
import { type NormalTender, netOf, netTotal } from "../../../common/sales/tender.ts"
import type { Tx } from "../../database/data-source.ts"
import { refuseMissing } from "../../database/foreign-key-violation.ts"
import { registerBankMovement } from "../../treasury/accounts/bank-movements.ts"
import { consumeCustomerAdvance } from "../../treasury/register/customer-advances.ts"
import { authorColumns, ledgerActor } from "../tickets/author.ts"
import { registerCashTenders } from "./sale-cash.ts"

/** One key for each payment row: a bank movement carries it too. */
const deriveTenderUuid = (operationId: string | null | undefined, index: number): string =>
  operationId ? `${operationId}-${index}` : randomUUID()

/** Takes what the tenders use of the customer's advance. */
export async function takeAdvance(tx: Tx, customerId: number | null, tenders: NormalTender[]): Promise<void> {
  const advance = netTotal(tenders.filter((tender) => tender.payment_method === "ADVANCE"))
  if (advance === 0) return
  if (customerId === null) {
    throw new BusinessError("El pago con anticipo requiere un cliente asignado a la factura")
  }
  await consumeCustomerAdvance(tx, customerId, advance)
}

/** Writes the payment rows of a ticket that the caller holds, in the order given. */
export function insertPayments(tx: Tx, invoiceId: number, tenders: (NormalTender & { uuid: string })[]) {
  const rows = tenders.map((tender) => ({
    ...tender,
    invoice_id: invoiceId,
    amount_due: netOf(tender),
    ...authorColumns(),
  }))
  const write = tx.insertInto("sale_payments").values(rows).returning(["id", "uuid"]).execute()
  // The ticket is there, so what is missing is the bank.
  return refuseMissing(write, () => new BusinessError("Cuenta no encontrada"))
}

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
  const rows = await insertPayments(
    tx,
    invoiceId,
    tenders.map((tender, index) => ({ ...tender, uuid: deriveTenderUuid(operationId, index) })),
  )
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
      actor: ledgerActor(),
    })
  }
  return rows.map((row) => row.id)
}
