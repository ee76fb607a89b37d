import { create } from "zustand"
import { sum } from "../../../common/amounts.ts"
import { formatPesos } from "../../../common/formats/numbers.ts"
import type { PaymentOutcome } from "../../../common/sales/payments.ts"
import type { SaleReply } from "../../../common/sales/replies.ts"
import { bridge, rawChannels } from "../../shell/bridge.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import { isDone } from "../../shell/operations/is-done.ts"
import { type MethodsUsed, useReconcileAfterPayment } from "../../shell/operations/refresh.ts"
import { posMargins, strictInventory, useAppSetting } from "../../shell/settings/app-settings.ts"
import { usePaymentOptimisticCache, useStockPrecheck } from "../caches/payment-patch.ts"
import { readTicketNews } from "../caches/ticket-news.ts"
import { useMultiPaymentStore } from "../multi-payment/multi-payment-store.ts"
import { usePOSContextOptional } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { type PostAction, usePostActionStore } from "../post-action/post-action-store.ts"
import { printInvoiceAction } from "../post-action/print-action.ts"
import { useOperationKeys } from "../saving/operation-keys.ts"
import { negotiateOverrides, type Overrides } from "../saving/overrides.ts"
import { isKept, refuseWhileChangeIsPending } from "../saving/pending-changes.ts"
import { type CheckoutRequest, excessOver } from "./checkout-request.ts"
import { buildPaymentRequest, netOfTenders, opensCredit } from "./payment-request.ts"
import { type CollectedTicket, usePaymentStore } from "./payment-store.ts"

const PAID = "Pago procesado exitosamente."
const REFUSED = "Error al procesar el pago."
const PAYMENT = { subject: "la venta", goOn: "procesar el pago", button: "Procesar pago" }
const LOAN = { subject: "el préstamo", goOn: "registrar el préstamo", button: "Registrar préstamo" }

type Ticket = CollectedTicket & { id: number }
type PaymentReply = SaleReply<PaymentOutcome>

/** The tickets on their way. The cashier may be at the next checkout before the last one is answered. */
const useSubmitting = create<{ ids: number[] }>(() => ({ ids: [] }))

export const useIsSubmitting = (ticketId: number | null) =>
  useSubmitting(({ ids }) => ticketId !== null && ids.includes(ticketId))

/** Runs with the ticket of the open checkout as it is now, and never twice at once for the same one. */
async function singleFlight(run: (ticket: Ticket) => Promise<void>) {
  const ticket = usePaymentStore.getState()
  const id = ticket.selected_ticket_id
  if (id === null || useSubmitting.getState().ids.includes(id)) return
  useSubmitting.setState(({ ids }) => ({ ids: [...ids, id] }))
  try {
    await run({ ...ticket, id })
  } finally {
    useSubmitting.setState(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
  }
}

function isAnotherCheckoutOpen({ id }: Ticket) {
  const { is_payment_modal_open, selected_ticket_id } = usePaymentStore.getState()
  return is_payment_modal_open && selected_ticket_id !== id
}

function closeCheckout(ticket: Ticket) {
  if (isAnotherCheckoutOpen(ticket)) return
  useMultiPaymentStore.getState().reset()
  usePaymentStore.getState().resetPaymentState()
  usePaymentStore.getState().closePaymentModal()
}

/** What the customer has left of an advance is read again: it may be why the payment failed. */
function reopenCheckout(ticket: Ticket) {
  usePostActionStore.getState().takeBack(ticket.id)
  if (isAnotherCheckoutOpen(ticket)) return
  const { id, ticket_total, ticket_number, customer_name, sale_lines, is_loan_conversion } = ticket
  usePaymentStore.getState().openPaymentModal({
    selected_ticket_id: id,
    ticket_total,
    ticket_number,
    customer_name,
    sale_lines,
    is_loan_conversion,
  })
}

/** Over the checkout of another ticket, a message must say which one it is about. */
const about = (ticket: Ticket, message: string) =>
  isAnotherCheckoutOpen(ticket) ? `Ticket ${ticket.ticket_number}: ${message}` : message

const complain = (ticket: Ticket, message: string, title = "Error de Pago") =>
  bridge().dialog.alert(about(ticket, message), "error", title)

const askForCustomer = (what: string) =>
  bridge().dialog.alert(
    `No se puede registrar ${what} sin un cliente asignado a la factura. Asigna un cliente antes de continuar.`,
    "warning",
    "Cliente Requerido",
  )

/** The till may already show the next sale's customer, whose advance is untouched. */
function takeAdvanceOffCustomer({ customer_id }: Ticket, used: number) {
  const { customer, setCustomer } = usePOSStore.getState()
  if (used > 0 && customer?.id === customer_id) {
    setCustomer({ ...customer, advance_balance: excessOver(customer.advance_balance, used) })
  }
}

/** One press of the checkout's button, ready to be sent and sent again. */
interface Payment {
  ticket: Ticket
  /** What became of a sale of which nothing was paid. */
  debt: string | undefined
  cashReceived: number
  change: number
  advanceUsed: number
  methods: MethodsUsed
  send(overrides?: Overrides): Promise<PaymentReply>
}

const queuedText = ({ debt = "Pago registrado." }: Payment) =>
  `${debt} Se sincronizará al recuperar la conexión.`

function preparePayment(
  ticket: Ticket,
  checkout: CheckoutRequest,
  keyOf: (id: number, request: object) => string,
): Payment {
  const request = buildPaymentRequest(ticket, checkout)
  const client_operation_id = keyOf(ticket.id, request)
  const channel = ticket.is_loan_conversion ? "loan:convert-to-sale" : "payment:process"
  const advanceUsed = netOfTenders(checkout.tenders, "ADVANCE")
  const isUnpaid = opensCredit(checkout) && checkout.tenders.length === 0
  return {
    ticket,
    debt: isUnpaid
      ? `Venta a crédito registrada. ${ticket.customer_name} queda debiendo ${formatPesos(checkout.creditAmount)} de esta venta.`
      : undefined,
    cashReceived: netOfTenders(checkout.tenders, "CASH"),
    change: sum(checkout.tenders.map((tender) => tender.change_amount)).toNumber(),
    advanceUsed,
    methods: {
      hasTransfer: checkout.tenders.some((tender) => tender.payment_method === "TRANSFER"),
      isCredit: opensCredit(checkout),
      hasAdvance: advanceUsed > 0,
    },
    async send(overrides) {
      const reply = await rawChannels().invoke(channel, { ...request, client_operation_id, ...overrides })
      return reply.success ? reply : { ...reply, message: about(ticket, reply.message || REFUSED) }
    },
  }
}

/** Sends what the checkout decided, and deals with every answer; its callers have nothing left to show. */
export function useCheckoutSubmission() {
  const { ensureOperationId, rotateOperationId } = useOperationKeys<number>()
  const focusSearchInput = usePOSContextOptional()?.focusSearchInput
  const stockCovers = useStockPrecheck()
  const { applyPayment, rollback } = usePaymentOptimisticCache()
  const reconcile = useReconcileAfterPayment()
  const { toast } = useAlerts()
  const hasMinimumMargin = useAppSetting(posMargins).data?.enabled ?? false
  const hasStrictStock = useAppSetting(strictInventory).data?.enabled ?? false

  /** An order from the list has no lines here: with strict stock, any may be refused. */
  const mayLackStock = ({ sale_lines }: Ticket) =>
    sale_lines.length > 0 ? !stockCovers(sale_lines) : hasStrictStock

  function openPaymentPostAction(
    { ticket, change = 0 }: { ticket: Ticket; change?: number },
    message: string,
    stored = Promise.resolve(true),
  ) {
    // Laid over what is typed for the next customer, the dialog would take the next Enter for its answer.
    if (isAnotherCheckoutOpen(ticket) || usePaymentStore.getState().left_ticket_ids.includes(ticket.id)) {
      const news = change > 0 ? `Devolución al cliente: ${formatPesos(change)}. ${message}` : message
      return toast.fire({ icon: "success", title: about(ticket, news) })
    }
    const delivery: PostAction = {
      id: "delivery",
      label: "Ingresar información de domicilio",
      icon: "bike",
      // The dialog may be open before the payment is stored, and a refusal brings the checkout back.
      action: async () => {
        if (await stored) await bridge().delivery.openWindow(ticket.id)
      },
    }
    usePostActionStore.getState().open({
      message,
      change,
      byEnter: true,
      actions: [printInvoiceAction(ticket.id, stored), delivery],
      invoiceId: ticket.id,
      onClose: focusSearchInput,
    })
  }

  /** What is queued changes nothing yet: the outbox says when to read again. */
  function settle(ticket: Ticket, reply: { queued?: boolean }, used: MethodsUsed) {
    rotateOperationId(ticket.id)
    if (!reply.queued) reconcile(used)
    usePaymentStore.getState().notifyPaymentCompleted()
  }

  function settlePayment({ ticket, advanceUsed, methods }: Payment, reply: PaymentReply) {
    if (reply.success) takeAdvanceOffCustomer(ticket, advanceUsed)
    else console.warn("Pago duplicado detectado por idempotencia, reconciliando.")
    settle(ticket, reply, methods)
  }

  /** The cashier moves on before the answer. Gives the refusal that brought the checkout back, if there was one. */
  async function moveOn(payment: Payment, sent: Promise<PaymentReply>): Promise<PaymentReply | undefined> {
    const { ticket, cashReceived } = payment
    const reversal = applyPayment({ invoiceId: ticket.id, cashReceived, lines: ticket.sale_lines })
    const answer = sent.catch((failure) => {
      console.error("❌ Error de red al procesar pago (optimista):", failure)
    })
    const stored = answer.then((reply) => Boolean(reply && isDone(reply)))
    closeCheckout(ticket)
    openPaymentPostAction(payment, payment.debt ?? PAID, stored)

    const reply = await answer
    if (reply && isDone(reply)) {
      if (reply.queued) usePostActionStore.getState().correctMessage(ticket.id, queuedText(payment))
      settlePayment(payment, reply)
      return
    }
    rollback(reversal)
    reconcile({})
    reopenCheckout(ticket)
    if (reply) return reply
    await complain(ticket, "No se pudo procesar el pago por un problema de conexión. Intenta de nuevo.")
  }

  /** With the checkout on screen: asks for the permissions that the answer calls for, and tells how it ended. */
  async function concludePayment(payment: Payment, answer: PaymentReply) {
    const { ticket } = payment
    const reply = await negotiateOverrides(answer, payment.send, PAYMENT)
    if (!reply) return
    if (!isDone(reply)) {
      const now = await readTicketNews(ticket.id, ticket.ticket_total)
      if (!now?.news) return bridge().dialog.alert(reply.message, "error", "Error de Pago")
      closeCheckout(ticket)
      if (now.isOpen) {
        const { total, customerName } = now.ticket
        reopenCheckout({ ...ticket, ticket_total: total, customer_name: customerName, sale_lines: [] })
      }
      reconcile({})
      return complain(ticket, now.news)
    }
    settlePayment(payment, reply)
    closeCheckout(ticket)
    if (reply.success) {
      const message = payment.debt ?? (reply.message || PAID)
      openPaymentPostAction(payment, reply.queued ? queuedText(payment) : message)
    }
  }

  async function runPayment(ticket: Ticket, checkout: CheckoutRequest) {
    if (opensCredit(checkout) && !ticket.customer_name) return askForCustomer("crédito")
    const payment = preparePayment(ticket, checkout, ensureOperationId)
    try {
      if (await refuseWhileChangeIsPending(ticket.id, "cobrarla")) return closeCheckout(ticket)
      const sent = payment.send()
      // Where a rule can still refuse it, nothing is called paid before its answer.
      const mayMoveOn = !ticket.is_loan_conversion && !hasMinimumMargin && !mayLackStock(ticket)
      const isSafe = mayMoveOn && (await Promise.race([isKept(ticket.id), sent.then(() => false)]))
      const answer = await (isSafe ? moveOn(payment, sent) : sent)
      if (!answer) return
      await concludePayment(payment, answer)
      if (answer.refusalId) await bridge().outbox.confirmRefusal(answer.refusalId)
    } catch (failure) {
      console.error("❌ Error al procesar pago:", failure)
      await complain(ticket, "No se pudo procesar el pago. Verifica la conexión e intenta de nuevo.")
    }
  }

  async function runLoan(ticket: Ticket) {
    if (!ticket.customer_name) return askForCustomer("un préstamo")
    const request = { invoice_id: ticket.id, client_operation_id: ensureOperationId(ticket.id) }
    const send = ({ override_stock = false }: Overrides = {}) =>
      rawChannels().invoke("loan:process", { ...request, override_stock })
    const refuse = (message: string) => complain(ticket, message, "Error de Préstamo")

    try {
      if (await refuseWhileChangeIsPending(ticket.id, "prestarla")) return closeCheckout(ticket)
      const reply = await negotiateOverrides(await send(), send, LOAN)
      if (!reply) return
      if (!isDone(reply)) return await refuse(reply.message || "No se pudo registrar el préstamo.")
      settle(ticket, reply, {})
      closeCheckout(ticket)
      if (reply.success)
        openPaymentPostAction({ ticket }, reply.message || "Préstamo registrado exitosamente.")
      else console.warn("Préstamo duplicado detectado por idempotencia, reconciliando.")
    } catch (failure) {
      console.error("❌ Error al registrar préstamo:", failure)
      await refuse("No se pudo registrar el préstamo. Verifica la conexión e intenta de nuevo.")
    }
  }

  return {
    processPayment: (checkout: CheckoutRequest) => singleFlight((ticket) => runPayment(ticket, checkout)),
    processLoan: () => singleFlight(runLoan),
  }
}

export type CheckoutSubmission = ReturnType<typeof useCheckoutSubmission>
