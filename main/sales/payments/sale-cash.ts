import { Decimal, roundMoney } from "../../../common/amounts.ts"
import type { Tx } from "../../database/data-source.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import type { CashMovementParams } from "../../treasury/accounts/ledger.ts"
import { registerCashMovement, registerCashMovements } from "../../treasury/register/cash-register.ts"

/** The sale as the texts of the ledgers name it: its sale number, else its ticket number. */
export interface SaleReference {
  invoiceId: number
  saleLabel: string
}

export const saleReference = (
  sale: Pick<SaleInvoice, "id" | "sale_number" | "ticket_number">,
): SaleReference => ({
  invoiceId: sale.id,
  saleLabel: sale.sale_number || sale.ticket_number || `#${sale.id}`,
})

export interface CashTender {
  paymentId: number
  received: number
  change: number
}

/**
 * The cash of one collection. Each tender tells its whole story (handed over, kept, given back), of which
 * only what was kept is part of the balance.
 */
export async function registerCashTenders(
  tx: Tx,
  { invoiceId, saleLabel }: SaleReference,
  tenders: CashTender[],
  isCreditRelated: boolean,
): Promise<void> {
  const movements = tenders.flatMap(({ paymentId, received, change }): CashMovementParams[] => {
    const links = { invoiceId, paymentId }
    const kept = roundMoney(new Decimal(received).minus(change))
    return [
      {
        ...links,
        movementType: "CASH_RECEIVED",
        direction: "IN",
        amount: received,
        affectsBalance: false,
        description: `Efectivo recibido del cliente - Venta #${saleLabel}`,
      },
      cashPayment({ invoiceId, saleLabel }, paymentId, kept, isCreditRelated),
      {
        ...links,
        movementType: "CASH_CHANGE",
        direction: "OUT",
        amount: change,
        affectsBalance: false,
        description: `Devueltas al cliente - Venta #${saleLabel}`,
      },
    ]
  })
  await registerCashMovements(
    tx,
    movements.filter((movement) => movement.amount > 0),
  )
}

const cashPayment = (
  { invoiceId, saleLabel }: SaleReference,
  paymentId: number,
  amount: number,
  isCreditRelated: boolean,
): CashMovementParams => ({
  movementType: isCreditRelated ? "CREDIT_PAYMENT" : "CASH_PAYMENT",
  direction: "IN",
  amount,
  affectsBalance: true,
  invoiceId,
  paymentId,
  isCreditRelated,
  description: isCreditRelated
    ? `Abono en efectivo a crédito - Venta #${saleLabel}`
    : `Pago de venta - Venta #${saleLabel}`,
})

/** Cash that pays a sale, or an instalment on its credit, without change. */
export const registerCashPayment = (
  tx: Tx,
  sale: SaleReference,
  paymentId: number,
  amount: number,
  isCreditRelated: boolean,
): Promise<void> => registerCashMovement(tx, cashPayment(sale, paymentId, amount, isCreditRelated))

/** The credit or debit note behind a refund or an extra charge. */
export interface NoteReference {
  noteId: number
  noteLabel: string
}

/** The cash side of a note: what a void or an edit gives back, or charges on top. */
const noteWriter =
  (
    movement: Pick<CashMovementParams, "movementType" | "direction">,
    describe: (saleLabel: string, noteLabel: string) => string,
  ) =>
  (tx: Tx, sale: SaleReference, note: NoteReference, amount: number): Promise<void> =>
    registerCashMovement(tx, {
      ...movement,
      amount,
      affectsBalance: true,
      invoiceId: sale.invoiceId,
      creditNoteId: note.noteId,
      description: describe(sale.saleLabel, note.noteLabel),
    })

export const registerCreditNoteFullVoid = noteWriter(
  { movementType: "CREDIT_NOTE_FULL_VOID", direction: "OUT" },
  (sale, note) => `Devolución por anulación total - Venta #${sale}, ${note}`,
)
export const registerCreditNotePartialVoid = noteWriter(
  { movementType: "CREDIT_NOTE_PARTIAL_VOID", direction: "OUT" },
  (sale, note) => `Devolución por anulación parcial - Venta #${sale}, ${note}`,
)
export const registerDebitNoteIncome = noteWriter(
  { movementType: "DEBIT_NOTE", direction: "IN" },
  (sale, note) => `Ingreso por nota débito - Venta #${sale}, ${note}`,
)
