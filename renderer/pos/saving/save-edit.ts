import { TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import {
  type CorrectionSourceRef,
  SALE_CHANGED,
  type TicketEditRequest,
} from "../../../common/sales/edits.ts"
import type { SaleReply } from "../../../common/sales/replies.ts"
import { bridge } from "../../shell/bridge.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { isDone } from "../../shell/operations/is-done.ts"
import { shownTicketNumber } from "../../tickets/ticket-labels.ts"
import { cachedTickets, useEditOptimisticCache } from "../caches/ticket-rows.ts"
import { isCreditOff } from "../checkout/payment-settings.ts"
import {
  type CorrectionSourceOption,
  useCorrectionSourceStore,
} from "../correction/correction-source-store.ts"
import { usePOSContext } from "../pos-context.tsx"
import { type EditingTicket, usePOSStore } from "../pos-store.ts"
import { usePostActionStore } from "../post-action/post-action-store.ts"
import { printInvoiceAction } from "../post-action/print-action.ts"
import { computeEditCorrectionAmounts, resolveCorrectionMoney } from "./correction-amounts.ts"
import { useOperationKeys } from "./operation-keys.ts"
import { negotiateOverrides, type Overrides } from "./overrides.ts"
import { isKept } from "./pending-changes.ts"
import { contentOf } from "./sale-content.ts"
import { isSaleInHand } from "./sale-in-hand.ts"
import { watchTyping } from "./typed-on.ts"
import { loadTicket } from "./use-edit-ticket.ts"

const EDIT = { subject: "la edición", goOn: "guardar la edición", button: "Guardar venta" }
const SAVED = "Edición guardada exitosamente."
const NOT_SENT = "No se pudo guardar la edición por un problema de conexión. Intenta de nuevo."

const ON_CREDIT =
  "Esta venta es a crédito, y el pago a crédito está desactivado: registra lo que se agrega en un pedido nuevo."

const complain = (message: string) => bridge().dialog.alert(message, "error", "Error al Editar")

/** The edit stays in the cart until the cashier chooses to open the ticket as it is now. */
export async function offerToReopen(ticketId: number, message: string) {
  const { response } = await bridge().dialog.show({
    type: "warning",
    title: "El ticket cambió",
    message,
    detail: "Tus cambios siguen en el carrito; al abrirlo de nuevo se pierden.",
    buttons: ["Abrir de nuevo", "Cancelar"],
    defaultId: 1,
    cancelId: 1,
  })
  if (response === 0) await loadTicket(ticketId, async () => true)
}

const refOf = (option: CorrectionSourceOption | null): CorrectionSourceRef | null =>
  option && { type: option.type, id: option.id, name: option.name }

/** What an edit carries besides its lines: the state of the ticket that it was made for, and where the money goes. */
type Terms = Pick<TicketEditRequest, "made_for" | "credit_correction_source" | "debit_correction_source">

const termsOfOrder = ({ revision }: EditingTicket): Terms =>
  revision ? { made_for: { ticket_type: "ORDER", revision } } : {}

/** Asks where the money of a sale's edit goes, if any moves. Without an answer the edit must not be sent. */
async function askForTerms(
  ticket: EditingTicket,
  edit: TicketEditRequest,
  hasTypedOn: ReturnType<typeof watchTyping>,
): Promise<Terms | undefined> {
  const { invoice, message } = await bridge().tickets.getConsolidated(ticket.id)
  if (!invoice) return void (await complain(message || "No se pudo cargar el ticket"))
  // The till already shows the ticket as paid, but the payment is still on its way: the server has an order.
  if (invoice.ticketType === "ORDER") return termsOfOrder(ticket)
  if (invoice.revision !== ticket.revision) return void (await offerToReopen(ticket.id, SALE_CHANGED))
  const amounts = computeEditCorrectionAmounts(invoice.lines, edit.items)
  const terms: Terms = invoice.revision ? { made_for: { ticket_type: "SALE", ...amounts } } : {}
  if (invoice.has_credit && amounts.debit_amount > amounts.credit_amount && (await isCreditOff())) {
    return void (await complain(ON_CREDIT))
  }
  const { credit_amount: creditAmount, debit_amount: debitAmount } = resolveCorrectionMoney(
    invoice,
    amounts,
    edit.total,
  )
  if (creditAmount <= 0 && debitAmount <= 0) return terms
  // On a credit sale the cloud service changes the debt first, and refunds only what was paid.
  const sale = invoice.has_credit ? undefined : await bridge().tickets.getById(ticket.id)
  if (sale?.success === false) return void (await complain(sale.message || "No se pudo cargar el ticket"))
  return new Promise((answer) =>
    useCorrectionSourceStore.getState().open({
      creditAmount,
      debitAmount,
      stillOwed: sale?.ticket?.balanceDue ?? 0,
      isExpected: !hasTypedOn(),
      onConfirm: (from, to) =>
        answer({ ...terms, credit_correction_source: refOf(from), debit_correction_source: refOf(to) }),
      onCancel: () => answer(undefined),
    }),
  )
}

/** What the cashier saved, ready to be sent. */
interface Edit {
  ticket: EditingTicket
  request: TicketEditRequest
  /** The till at that moment: what was scanned since then belongs to the next sale. */
  saved: ReturnType<typeof usePOSStore.getState>
  hasTypedOn: ReturnType<typeof watchTyping>
}

/** Who authorises missing stock authorises a low margin too. */
const sendEdit = ({ ticket, request }: Edit, granted?: Overrides): Promise<SaleReply<object>> =>
  bridge().tickets.edit(ticket.id, {
    ...request,
    names: { ticket_number: ticket.ticketNumber },
    ...granted,
    ...(granted && { override_margin: true }),
  })

/** For a refusal that comes when the edit is no longer on screen. */
function nameRefusal({ ticket, request }: Edit, refusal: SaleReply<object>): SaleReply<object> {
  const reason = refusal.message.replace(/\.$/, "")
  const message = `La edición de ${shownTicketNumber(ticket)} no se guardó: ${reason}. ${contentOf(request.items)}`
  return { ...refusal, message }
}

/** Sends a refused edit again if somebody authorises it. Gives the last reply, or nothing if nobody does. */
function negotiateEdit(edit: Edit, refusal: SaleReply<object>, isInCart: boolean) {
  const named = (reply: SaleReply<object>) => (isInCart || isDone(reply) ? reply : nameRefusal(edit, reply))
  return negotiateOverrides(named(refusal), async (granted) => named(await sendEdit(edit, granted)), EDIT)
}

/** An order may have been collected from the other tab while it lay in the cart. */
const isSaleByNow = (ticket: EditingTicket) =>
  [ticket, ...cachedTickets()].some(({ id, ticketType }) => id === ticket.id && ticketType === "SALE")

/** Sends the cart as the new content of the ticket under edit. */
export function useSaveEdit() {
  const { ensureOperationId, rotateOperationId } = useOperationKeys<number>()
  const { focusSearchInput, searchInputRef } = usePOSContext()
  const { applyEdit, rollbackTickets, reconcileAfterEdit } = useEditOptimisticCache()

  const confirm = ({ ticket, request }: Edit, message: string, stored?: Promise<boolean>) => {
    const isSale = isSaleByNow(ticket)
    usePostActionStore.getState().open({
      message,
      // Enter has just said where the money of a sale's correction goes.
      byEnter: isSale,
      total: isSale ? 0 : request.total,
      actions: [printInvoiceAction(ticket.id, stored)],
      invoiceId: ticket.id,
      onClose: focusSearchInput,
    })
  }

  function settle({ ticket }: Edit, done: SaleReply<object>) {
    rotateOperationId(ticket.id)
    if (!done.success) console.warn("Edición duplicada detectada por idempotencia, reconciliando.")
    if (!done.queued) reconcileAfterEdit()
  }

  /** Shows the edit as saved before its answer. Gives what takes that back after a refusal. */
  function moveOn(edit: Edit, stored: Promise<boolean>) {
    const { ticket, request, saved } = edit
    const { total, cost, profit, margin, customer_name } = request
    const customerName = customer_name ?? ""
    const reversal = applyEdit({ invoiceId: ticket.id, total, cost, profit, margin, customerName })
    saved.clearSaved(saved)
    confirm(edit, SAVED, stored)
    return () => {
      rollbackTickets(reversal)
      usePostActionStore.getState().takeBack(ticket.id)
    }
  }

  /** Answers whether the edit is in the cart again: it must not replace a sale that was begun since. */
  function bringBack({ ticket, saved }: Edit): boolean {
    const { productToConfig, loadTicketForEdit } = usePOSStore.getState()
    if (isSaleInHand() || productToConfig) return false
    loadTicketForEdit(ticket, saved.cart, saved.customer)
    return true
  }

  function concludeSaved(edit: Edit, reply: SaleReply<object>, hasMovedOn: boolean) {
    const { ticket, saved, hasTypedOn } = edit
    // The server's own message, where there is one: it may say that nothing was changed.
    const message = reply.success ? reply.message : SAVED
    if (hasMovedOn) usePostActionStore.getState().correctMessage(ticket.id, message)
    else {
      saved.clearSaved(saved)
      if (hasTypedOn()) toast.fire({ icon: "success", title: message })
      else confirm(edit, message)
    }
    settle(edit, reply)
  }

  async function concludeRefused(edit: Edit, refusal: SaleReply<object>, isInCart: boolean) {
    const { ticket, saved } = edit
    const last = await negotiateEdit(edit, refusal, isInCart)
    if (!last) return
    if (isDone(last)) {
      if (isInCart) saved.clearSaved(saved)
      if (last.success) confirm(edit, last.message)
      return settle(edit, last)
    }
    reconcileAfterEdit()
    const canReopen = isInCart && last.code === TICKET_CHANGED
    await (canReopen ? offerToReopen(ticket.id, last.message) : complain(last.message))
  }

  /** The till moves on as soon as the edit is safe on its disk; a refusal then brings the edit back. */
  async function executeEdit(edit: Edit) {
    const answer = sendEdit(edit).catch((failure): SaleReply<object> => {
      console.error("Error de red al editar:", failure)
      return { success: false, message: NOT_SENT }
    })
    const isSafe = await Promise.race([isKept(edit.ticket.id), answer.then(() => false)])
    const takeBack = isSafe ? moveOn(edit, answer.then(isDone)) : undefined
    const reply = await answer
    if (isDone(reply)) return concludeSaved(edit, reply, isSafe)

    takeBack?.()
    await concludeRefused(edit, reply, !isSafe || bringBack(edit))
    if (reply.refusalId) await bridge().outbox.confirmRefusal(reply.refusalId)
  }

  return async function saveEdit(ticket: EditingTicket, edit: TicketEditRequest, saved: Edit["saved"]) {
    const hasTypedOn = watchTyping(searchInputRef.current)
    try {
      const terms = isSaleByNow(ticket) ? await askForTerms(ticket, edit, hasTypedOn) : termsOfOrder(ticket)
      if (!terms) return
      // The revision is part of the content: after a lost reply somebody may open the ticket again and make the same
      // change a second time, and means it.
      const key = ensureOperationId(ticket.id, [edit.items, edit.customer_id, ticket.revision])
      const request = { ...edit, ...terms, client_operation_id: key }
      await executeEdit({ ticket, request, saved, hasTypedOn })
    } catch (failure) {
      console.error("Error de red al editar:", failure)
      await complain(NOT_SENT)
    }
  }
}
