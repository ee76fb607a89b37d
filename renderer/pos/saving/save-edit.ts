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
async function offerToReopen(ticketId: number, message: string) {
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

/** For which state of its ticket an edit was made, and where its money goes. */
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
  // The till shows its payment as done while that is still on its way.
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
  // The cloud service takes what comes back off the debt, and refunds only what was paid.
  const mayOwe = creditAmount > 0 && !invoice.has_credit
  const sale = mayOwe ? await bridge().tickets.getById(ticket.id) : undefined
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

/** Sends the cart as the new content of the ticket under edit. The till moves on once that is safe; a refusal brings the edit back. */
export function useSaveEdit() {
  const { ensureOperationId, rotateOperationId } = useOperationKeys<number>()
  const { focusSearchInput, searchInputRef } = usePOSContext()
  const { applyEdit, rollbackTickets, reconcileAfterEdit } = useEditOptimisticCache()

  /** `saved` is the till as the cashier saved it: what was scanned since then belongs to the next sale. */
  async function executeEdit(
    ticket: EditingTicket,
    edit: TicketEditRequest,
    saved: ReturnType<typeof usePOSStore.getState>,
    hasTypedOn: ReturnType<typeof watchTyping>,
  ) {
    const { id } = ticket
    const { open, correctMessage, takeBack } = usePostActionStore.getState()
    // Opened again after a lost reply, the ticket may need the same change once more.
    const content = [edit.items, edit.customer_id, ticket.revision]
    const request = { ...edit, client_operation_id: ensureOperationId(id, content) }
    // Once stock is authorised the margin is too: the same person answers for both.
    const send = (granted?: Overrides) =>
      bridge().tickets.edit(id, {
        ...request,
        names: { ticket_number: ticket.ticketNumber },
        ...granted,
        ...(granted && { override_margin: true }),
      })
    const confirm = (message: string, stored?: Promise<boolean>) =>
      open({
        message,
        total: ticket.ticketType === "ORDER" ? edit.total : 0,
        actions: [printInvoiceAction(id, stored)],
        invoiceId: id,
        onClose: focusSearchInput,
      })

    const { total, cost, profit, margin } = edit
    const answer = send().catch((failure): SaleReply<object> => {
      console.error("Error de red al editar:", failure)
      return { success: false, message: NOT_SENT }
    })
    const settle = (done: SaleReply<object>) => {
      rotateOperationId(id)
      if (!done.success) console.warn("Edición duplicada detectada por idempotencia, reconciliando.")
      if (!done.queued) reconcileAfterEdit()
    }
    /** The till moves on before the answer. Gives what brings the edit back: not over a sale that was begun since. */
    const moveOn = () => {
      const customerName = edit.customer_name ?? ""
      const reversal = applyEdit({ invoiceId: id, total, cost, profit, margin, customerName })
      saved.clearSaved(saved)
      confirm(SAVED, answer.then(isDone))
      return () => {
        rollbackTickets(reversal)
        takeBack(id)
        const { productToConfig, loadTicketForEdit } = usePOSStore.getState()
        if (isSaleInHand() || productToConfig) return false
        loadTicketForEdit(ticket, saved.cart, saved.customer)
        return true
      }
    }
    const isSafe = await Promise.race([isKept(id), answer.then(() => false)])
    const undo = isSafe ? moveOn() : undefined
    const reply = await answer
    if (isDone(reply)) {
      if (!isSafe) saved.clearSaved(saved)
      // The reply knows best: a change of price alone, for one, is no edit at all.
      const message = reply.success ? reply.message : SAVED
      if (isSafe) correctMessage(id, message)
      else if (hasTypedOn()) toast.fire({ icon: "success", title: message })
      else confirm(message)
      return settle(reply)
    }

    const isInCart = undo?.() ?? true
    const named = (refusal: typeof reply) => {
      if (isInCart || isDone(refusal)) return refusal
      const message = `La edición de ${shownTicketNumber(ticket)} no se guardó: ${refusal.message.replace(/\.$/, "")}`
      return { ...refusal, message: `${message}. ${contentOf(edit.items)}` }
    }
    const resend = async (granted: Overrides) => named(await send(granted))
    const last = await negotiateOverrides(named(reply), resend, EDIT)
    if (last && isDone(last)) {
      if (isInCart) saved.clearSaved(saved)
      if (last.success) confirm(last.message)
      settle(last)
    } else if (last) {
      reconcileAfterEdit()
      const canReopen = isInCart && last.code === TICKET_CHANGED
      await (canReopen ? offerToReopen(id, last.message) : complain(last.message))
    }
    if (reply.refusalId) await bridge().outbox.confirmRefusal(reply.refusalId)
  }

  return async function saveEdit(ticket: EditingTicket, edit: TicketEditRequest) {
    const saved = usePOSStore.getState()
    const hasTypedOn = watchTyping(searchInputRef.current)
    // An order may have been collected from the other tab while it lay in the cart.
    const isSale = [ticket, ...cachedTickets()].some(
      ({ id, ticketType }) => id === ticket.id && ticketType === "SALE",
    )
    try {
      const terms = isSale ? await askForTerms(ticket, edit, hasTypedOn) : termsOfOrder(ticket)
      if (terms) await executeEdit(ticket, { ...edit, ...terms }, saved, hasTypedOn)
    } catch (failure) {
      console.error("Error de red al editar:", failure)
      await complain(NOT_SENT)
    }
  }
}
