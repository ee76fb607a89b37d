import { Decimal, roundMoney, sum } from "../../../common/amounts.ts"
import type { CorrectionSourceRef } from "../../../common/sales/edits.ts"
import type { TicketDocument, TicketView } from "../../../common/sales/ticket-view.ts"

/** Money that a credit note paid back or a debit note took in. */
export interface NoteMovement
  extends Pick<TicketDocument, "id" | "noteType" | "operationType" | "createdBy" | "createdAt"> {
  type: "refund" | "charge"
  amount: number
  noteNumber: string
  source: CorrectionSourceRef
}

function movementOf(note: TicketDocument): NoteMovement[] {
  const { id, noteType, operationType, createdBy, createdAt, correctionSource: source } = note
  if (note.documentType === "ORIGINAL" || !source) return []
  const type = noteType === "CREDIT" ? "refund" : "charge"
  return [
    {
      id,
      noteType,
      operationType,
      createdBy,
      createdAt,
      source,
      type,
      amount: note.total,
      noteNumber: note.documentNumber,
    },
  ]
}

/**
 * All the money that went in and out for a ticket. A reversed payment is listed and adds nothing. A void pays back
 * whatever the shop still has, to each account that it came from, so its note names none.
 */
export function movementsOf({
  payments,
  documents,
  isDeleted,
}: Pick<TicketView, "payments" | "documents" | "isDeleted">) {
  const noteMovements = documents.flatMap(movementOf)
  const totalOf = (type: NoteMovement["type"]) =>
    roundMoney(sum(noteMovements.filter((note) => note.type === type).map(({ amount }) => amount)))
  const standing = payments.filter(({ isVoided }) => !isVoided)
  const totalPayments = roundMoney(
    sum(standing.map((paid) => new Decimal(paid.amountPaid).minus(paid.changeAmount))),
  )
  const totalCharges = totalOf("charge")
  const totalRefunds = isDeleted ? roundMoney(sum([totalPayments, totalCharges])) : totalOf("refund")
  return {
    payments,
    noteMovements,
    totalPayments,
    totalCharges,
    totalRefunds,
    totalPaid: roundMoney(sum([totalPayments, totalCharges]).minus(totalRefunds)),
    count: payments.length + noteMovements.length,
  }
}
