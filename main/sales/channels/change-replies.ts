import type { OutboxKind, TicketNames } from "../../../common/sales/outbox.ts"
import type { PaymentOutcome, PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { Blankable, SaleReply } from "../../../common/sales/replies.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { ask, type RouteCall } from "../../service-access/bridge/route-calls.ts"
import { isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import { notifyCashRegisterUpdate } from "../../treasury/register/register-updates.ts"
import { submitSaleMutation } from "../outbox/outbox.ts"

/** How a channel that changes a ticket answers. */
interface Change<Outcome> {
  /** The reply's values while nothing was done. */
  blank: Blankable<Outcome>
  /** For a failure that brings no words of its own. */
  failure: string
  /** A success may have changed a cash register. */
  movesCash: boolean
}

/** What came back by either road; the cloud service may refuse inside the payload of an accepted request. */
interface Answer {
  payload: unknown
  error?: string
  code?: string
}

export const NO_PAYMENT: Blankable<PaymentOutcome> = {
  payment_id: null,
  payment_ids: [],
  credit_id: null,
  sale_number: null,
}

export const hasCashTender = (payment: PaymentProcessRequest): boolean =>
  (Array.isArray(payment.payments) ? payment.payments : [payment as { payment_method?: string }]).some(
    (tender) => tender?.payment_method === "CASH",
  )

/** The reply's values as the result has them; what it lacks stays blank. */
export const valuesOf = <Values extends object>(blank: Values, result: object): Values =>
  Object.fromEntries(
    Object.entries(blank).map(([name, none]) => [name, (result as Record<string, unknown>)[name] ?? none]),
  ) as Values

function replyOf<Outcome>(
  { blank, failure, movesCash }: Change<Outcome>,
  { payload, error, code }: Answer,
): SaleReply<Outcome> {
  const result = (payload ?? {}) as Record<string, unknown> & { message?: string; code?: string }
  // A new order shows by its numbers that it was made.
  const isDone = "invoice_id" in blank ? result.invoice_id && result.ticket_number : result.success === true
  if (!isDone) {
    return {
      ...blank,
      success: false,
      message: error || result.message || failure,
      code: code ?? result.code,
    }
  }
  if (movesCash) notifyCashRegisterUpdate()
  return { ...valuesOf(blank, result), success: true, message: result.message ?? "" }
}

/** A change that needs its server now. */
export const change = async <Outcome>(channel: string, call: RouteCall, how: Change<Outcome>) =>
  replyOf(how, await ask(channel, call))

/** A change that waits in the outbox while a till's server is away. */
export async function changeOrQueue<Outcome>(
  kind: OutboxKind,
  call: RouteCall,
  how: Change<Outcome> & { queued: string; names?: TicketNames; window?: AppWindow },
): Promise<SaleReply<Outcome>> {
  if (!isRemoteMode()) return change(kind, call, how)
  const { method, path, body = {} } = call
  const { queued, data, error, code, refusalId } = await submitSaleMutation(kind, { method, path }, body, how)
  if (queued) {
    const message = `${how.queued}. Se sincronizará al recuperar la conexión.`
    return { ...how.blank, success: true, queued, message }
  }
  const reply = replyOf(how, { payload: data, error, code })
  if (reply.success) return reply
  console.error(`[${kind}]`, reply.message)
  return { ...reply, refusalId }
}
