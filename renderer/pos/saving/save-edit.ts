import type { CorrectionSourceRef, TicketEditRequest } from "../../../common/sales/edits.ts"
import { bridge } from "../../shell/bridge.ts"
import { isDone } from "../../shell/operations/is-done.ts"
import { useOperationKeys } from "../../shell/operations/operation-keys.ts"
import { cachedTickets, useEditOptimisticCache } from "../caches/ticket-rows.ts"
import {
  type CorrectionSourceOption,
  useCorrectionSourceStore,
} from "../correction/correction-source-store.ts"
import { usePOSContext } from "../pos-context.tsx"
import { type EditingTicket, usePOSStore } from "../pos-store.ts"
import { usePostActionStore } from "../post-action/post-action-store.ts"
import { printInvoiceAction } from "../post-action/print-action.ts"
import { computeEditCorrectionAmounts, resolveCorrectionMoney } from "./correction-amounts.ts"
import { negotiateOverrides, type Overrides } from "./overrides.ts"

const EDIT = { subject: "la edición", goOn: "guardar la edición", button: "Guardar venta" }

const complain = (message: string) => bridge().dialog.alert(message, "error", "Error al Editar")

const refOf = (option: CorrectionSourceOption | null): CorrectionSourceRef | null =>
  option && { type: option.type, id: option.id, name: option.name }

type Sources = Pick<TicketEditRequest, "credit_correction_source" | "debit_correction_source">

/** Where the money of a sale's edit goes: nowhere when none moves, and no answer when the edit must not be sent. */
async function askForSources(ticketId: number, edit: TicketEditRequest): Promise<Sources | undefined> {
  const { invoice, message } = await bridge().tickets.getConsolidated(ticketId)
  if (!invoice) return void (await complain(message || "No se pudo cargar el ticket"))
  const amounts = computeEditCorrectionAmounts(invoice.lines, edit.items)
  const { credit_amount: creditAmount, debit_amount: debitAmount } = resolveCorrectionMoney(
    invoice,
    amounts,
    edit.total,
  )
  if (creditAmount <= 0 && debitAmount <= 0) return {}
  return new Promise((answer) =>
    useCorrectionSourceStore.getState().open({
      creditAmount,
      debitAmount,
      onConfirm: (from, to) =>
        answer({ credit_correction_source: refOf(from), debit_correction_source: refOf(to) }),
      onCancel: () => answer(undefined),
    }),
  )
}

/** Sends the cart as the new content of the ticket under edit. The till moves on at once; a refusal brings the edit back. */
export function useSaveEdit() {
  const { ensureOperationId, rotateOperationId } = useOperationKeys<number>()
  const { focusSearchInput } = usePOSContext()
  const { applyEdit, rollbackTickets, reconcileAfterEdit } = useEditOptimisticCache()

  async function executeEdit(ticket: EditingTicket, edit: TicketEditRequest) {
    const { id } = ticket
    const { cart, customer, clearEditMode, loadTicketForEdit } = usePOSStore.getState()
    const { open, correctMessage, takeBack } = usePostActionStore.getState()
    const request = { ...edit, client_operation_id: ensureOperationId(id, [edit.items, edit.customer_id]) }
    // Once stock is authorised the margin is too: the same person answers for both.
    const send = (granted?: Overrides) =>
      bridge().tickets.edit(id, {
        ...request,
        names: { ticket_number: ticket.ticketNumber },
        ...granted,
        ...(granted && { override_margin: true }),
      })
    const confirm = (message: string, stored?: Promise<boolean>) =>
      open({ message, actions: [printInvoiceAction(id, stored)], invoiceId: id, onClose: focusSearchInput })

    const { total, cost, profit, margin } = edit
    const reversal = applyEdit({
      invoiceId: id,
      total,
      cost,
      profit,
      margin,
      customerName: edit.customer_name ?? "",
    })
    const undo = () => {
      rollbackTickets(reversal)
      takeBack(id)
      loadTicketForEdit(ticket, cart, customer)
    }
    const answer = send()
    clearEditMode()
    confirm(
      "Edición guardada exitosamente.",
      answer.then(isDone, () => false),
    )

    let reply = await answer.catch((failure) => {
      undo()
      throw failure
    })
    if (!isDone(reply)) {
      undo()
      const last = await negotiateOverrides(reply, send, EDIT)
      if (!last) return
      if (!isDone(last)) return complain(last.message)
      reply = last
      clearEditMode()
      if (reply.success) confirm(reply.message)
    }
    rotateOperationId(id)
    // The reply knows best: a change of price alone, for one, is no edit at all.
    if (reply.success) correctMessage(id, reply.message)
    else console.warn("Edición duplicada detectada por idempotencia, reconciliando.")
    if (!reply.queued) reconcileAfterEdit()
  }

  return async function saveEdit(ticket: EditingTicket, edit: TicketEditRequest) {
    // An order may have been collected from the other tab while it lay in the cart.
    const isSale = [ticket, ...cachedTickets()].some(
      ({ id, ticketType }) => id === ticket.id && ticketType === "SALE",
    )
    try {
      const sources = isSale ? await askForSources(ticket.id, edit) : {}
      if (sources) await executeEdit(ticket, { ...edit, ...sources })
    } catch (failure) {
      console.error("Error de red al editar:", failure)
      await complain("No se pudo guardar la edición por un problema de conexión. Intenta de nuevo.")
    }
  }
}
