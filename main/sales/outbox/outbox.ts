import { DUPLICATE_OPERATION, OUT_OF_SERVICE } from "../../../common/refusal-codes.ts"
import type { OutboxKind } from "../../../common/sales/outbox.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { broadcast, handle, sendTo } from "../../service-access/bridge/channels.ts"
import { operationIdOf } from "../../service-access/idempotency.ts"
import {
  businessCodeOf,
  type ClassifiedResponse,
  currentDestination,
  lanFetchClassified,
} from "../../service-access/lan/lan-client.ts"
import { isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import {
  changeOutboxItem,
  enqueue,
  getOutboxStatus,
  isSameUser,
  listOutbox,
  listRefused,
  type OutboxItem,
  outboxSize,
  removeOutboxItem,
  type SaleMutation,
  ticketOf,
} from "./outbox-store.ts"

const FLUSH_EVERY_MS = 30_000
const FLUSH_SOON_MS = 1_000
const RETRY_AFTER_MS = 5_000
const MAX_TRANSPORT_ATTEMPTS = 5

export interface SaleMutationResult<Data> {
  /** The server took it, had it already, or it waits in the outbox. */
  success: boolean
  queued: boolean
  data: Data | null
  code?: string
  error?: string
}

/** The server is there but cannot serve now: nothing was wrong with the sale. */
const isRetriableStatus = (status: number) => status >= 500 || [408, 425, 429].includes(status)
const isWorthRetrying = (reply: ClassifiedResponse) => reply.transportError || isRetriableStatus(reply.status)
const isDelivered = (reply: ClassifiedResponse) =>
  reply.accepted || businessCodeOf(reply.envelope) === DUPLICATE_OPERATION
/** Nothing is wrong with the sale, whose money is in the drawer: it waits, in sight, until its cashier is back. */
const isTokenRefused = (reply: ClassifiedResponse) =>
  reply.status === 401 || businessCodeOf(reply.envelope) === OUT_OF_SERVICE

const send = ({ request, payload, destination }: SaleMutation) =>
  lanFetchClassified(request.method, request.path, payload, { destination })

/** Sends a change of a sale to the server, or keeps it for later and sees to it that it is sent. */
export async function submitSaleMutation<Data>(
  kind: OutboxKind,
  request: SaleMutation["request"],
  payload: object,
): Promise<SaleMutationResult<Data>> {
  const mutation = { kind, request, payload, destination: currentDestination() }
  const ticket = ticketOf(mutation)
  // A payment must not overtake the edit that made its amount.
  if (ticket && listOutbox().some((item) => ticketOf(item) === ticket)) return queue(mutation)

  const reply = await send(mutation)
  const data = (reply.envelope.payload ?? null) as Data | null
  const code = businessCodeOf(reply.envelope)
  if (reply.accepted) return { success: true, queued: false, data }
  if (isDelivered(reply)) return { success: true, queued: false, data, code, error: reply.errorDetail }
  if (isWorthRetrying(reply)) return queue(mutation)
  return { success: false, queued: false, data: null, code, error: reply.errorDetail }
}

function queue(mutation: SaleMutation): SaleMutationResult<never> {
  if (!operationIdOf(mutation.payload)) {
    console.error(`[outbox] rechazo encolar ${mutation.kind}: falta client_operation_id`)
    const error = "No se pudo registrar offline: falta la llave de idempotencia (client_operation_id)."
    return { success: false, queued: false, data: null, error }
  }
  enqueue(mutation)
  requestFlush()
  return { success: true, queued: true, data: null }
}

/** Each item once, oldest first, and then those that the cashier has added meanwhile. */
function* waitingItems(seen = new Set<string>()): Generator<OutboxItem> {
  const items = listOutbox().filter(({ id }) => !seen.has(id))
  if (items.length === 0) return
  for (const { id } of items) seen.add(id)
  yield* items
  yield* waitingItems(seen)
}

let flushing = false

/** Replays what waits, oldest first. What cannot go now holds back only what must come after it. */
export async function flushOutbox(): Promise<void> {
  if (flushing) return
  flushing = true
  const heldTickets = new Set<string>()
  const silentServers = new Set<string>()
  try {
    for (const item of waitingItems()) {
      if (!isRemoteMode()) break
      const ticket = ticketOf(item)
      if (silentServers.has(item.destination.baseUrl) || (ticket && heldTickets.has(ticket))) continue
      const result = await processItem(item)
      if (result === "retry") silentServers.add(item.destination.baseUrl)
      if (result === "passed-over" && ticket) heldTickets.add(ticket)
    }
    if (silentServers.size > 0) flushAfter(RETRY_AFTER_MS)
  } finally {
    flushing = false
  }
}

async function processItem(item: OutboxItem): Promise<"synced" | "failed" | "retry" | "passed-over"> {
  if (item.awaitsSignIn && !takeNewToken(item)) return "passed-over"
  const reply = await send(item)
  if (isDelivered(reply)) {
    removeOutboxItem(item.id)
    broadcast("outbox:synced", { ...describe(item), ...extractIds(reply.envelope.payload) })
    return "synced"
  }
  if (isTokenRefused(reply)) {
    changeOutboxItem(item.id, { awaitsSignIn: true })
    return takeNewToken(item) ? processItem(item) : "passed-over"
  }
  if (isWorthRetrying(reply)) {
    const attempts = item.attempts + 1
    changeOutboxItem(item.id, { attempts })
    if (attempts < MAX_TRANSPORT_ATTEMPTS) return "retry"
    console.warn(
      `[outbox] item ${item.id} (${item.kind}) lleva ${attempts} intentos de transporte; sigue en cola`,
    )
    // A server that keeps tripping over this one may well take the others.
    return reply.status === 500 ? "passed-over" : "retry"
  }
  const refusal = { code: businessCodeOf(reply.envelope), reason: reply.errorDetail || "Error desconocido" }
  console.error(`[outbox] item ${item.id} (${item.kind}) rechazado: ${refusal.reason}`)
  changeOutboxItem(item.id, { refusal })
  reportRefusals()
  return "failed"
}

/** An item whose token has ended goes on once the same person has signed in again. */
function takeNewToken(item: OutboxItem): boolean {
  const destination = currentDestination()
  if (destination.token === item.destination.token || !isSameUser(destination, item.destination)) return false
  const renewed = { destination, awaitsSignIn: false }
  Object.assign(item, renewed)
  changeOutboxItem(item.id, renewed)
  return true
}

const describe = ({ id, kind, payload }: OutboxItem) => ({
  id,
  kind,
  clientOperationId: operationIdOf(payload)!,
})

function extractIds(data: unknown) {
  const { invoice_id, id, ticket_number, sale_number } = (data ?? {}) as Record<string, unknown>
  return {
    invoiceId: [invoice_id, id].find((value) => typeof value === "number") ?? null,
    ticketNumber: typeof ticket_number === "string" ? ticket_number : null,
    saleNumber: typeof sale_number === "string" ? sale_number : null,
  }
}

/** The till that asked for the status last: its page is up and listens. */
let attentiveTill: AppWindow | undefined

/** Without a till to tell, a refusal waits for the next one that opens. */
function reportRefusals() {
  if (!attentiveTill || attentiveTill.isDestroyed || attentiveTill.isLoading) return
  for (const item of listRefused()) {
    sendTo(attentiveTill, "outbox:failed", { ...describe(item), ...item.refusal! })
    removeOutboxItem(item.id)
  }
}

let periodicFlush: NodeJS.Timeout | undefined
let nextFlush: NodeJS.Timeout | undefined

const flushInBackground = () => flushOutbox().catch((error) => console.error("[outbox]", error))

function flushAfter(delayMs: number) {
  if (!periodicFlush) return
  clearTimeout(nextFlush)
  nextFlush = setTimeout(flushInBackground, delayMs)
}

/** Asks for a flush soon; nothing happens while the flusher is stopped. */
export const requestFlush = () => flushAfter(FLUSH_SOON_MS)

export function startOutboxFlusher() {
  periodicFlush ??= setInterval(flushInBackground, FLUSH_EVERY_MS)
  requestFlush()
}

export function stopOutboxFlusher() {
  clearInterval(periodicFlush)
  clearTimeout(nextFlush)
  periodicFlush = undefined
}

export function registerOutboxController() {
  handle("outbox:get-status", {
    access: "public",
    run: (_, window) => {
      if (window.options.url.includes("#/pos")) attentiveTill = window
      reportRefusals()
      return getOutboxStatus()
    },
  })
  handle("outbox:flush", {
    access: "public",
    run: async () => {
      await flushOutbox()
      return { pending: outboxSize() }
    },
  })
}
