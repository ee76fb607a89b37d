import { DUPLICATE_OPERATION, OTHER_BOOKS, SHOP_MOVES } from "../../../common/refusal-codes.ts"
import type { OrderCreateRequest } from "../../../common/sales/orders.ts"
import type { OutboxFailed, OutboxKind, TicketNames } from "../../../common/sales/outbox.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import { type AppWindow, getWindows } from "../../../platform/windows/window.ts"
import { broadcast, handle, sendTo } from "../../service-access/bridge/channels.ts"
import { operationIdOf } from "../../service-access/idempotency.ts"
import {
  businessCodeOf,
  type ClassifiedResponse,
  currentDestination,
  lanFetchClassified,
} from "../../service-access/lan/lan-client.ts"
import { getAppMode, getCloudApiUrl, isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import { sendEditToCloud } from "./cloud-edits.ts"
import { ageOf } from "./moment.ts"
import {
  areBooksGone,
  changeOutboxItem,
  endDelivered,
  endRefusal,
  enqueue,
  getOutboxStatus,
  invoiceIdOf,
  isBehindAnother,
  isBehindOneUnderWay,
  isSameBooks,
  isSameTicket,
  isSameUser,
  listOutbox,
  listRefusedForCurrentUser,
  type OutboxItem,
  outboxSize,
  type SaleMutation,
  takeBackRefusalsOfOtherBooks,
  whileUnderWay,
  writeWhatIsUnwritten,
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
  /** Names a refusal that stays until its cashier has read it. */
  refusalId?: string
}

/** The server is there but cannot serve now: nothing was wrong with the sale. */
const isRetriableStatus = (status: number) => status >= 500 || [408, 425, 429].includes(status)
const isWorthRetrying = (reply: ClassifiedResponse) =>
  reply.transportError || (isRetriableStatus(reply.status) && !reply.isRefused)
/** The cloud service may answer 200 and refuse in the payload. */
const payloadOf = ({ envelope }: ClassifiedResponse) =>
  (envelope.payload ?? null) as { success?: boolean; message?: string } | null
const isAccepted = (reply: ClassifiedResponse) => reply.accepted && payloadOf(reply)?.success !== false
const isDelivered = (reply: ClassifiedResponse) =>
  isAccepted(reply) || businessCodeOf(reply.envelope) === DUPLICATE_OPERATION
const reasonOf = (reply: ClassifiedResponse) => reply.errorDetail || payloadOf(reply)?.message
/**
 * Of a change that has waited: the cashier's token has ended, or the cashier has lost the right. The sale itself is good,
 * and its money is in the drawer: it waits until the cashier signs in again, and the till shows that it does. For want of
 * a right a change that is sent at once is refused instead: its customer is still there, and a colleague can do it.
 */
const isCashierRefused = ({ status }: ClassifiedResponse) => status === 401 || status === 403

const isForCloud = ({ destination }: SaleMutation) => destination.baseUrl === getCloudApiUrl()

function send(mutation: SaleMutation & Partial<OutboxItem>): Promise<ClassifiedResponse> {
  const { id, kind, request, payload, destination } = mutation
  if (kind === "ticket:edit" && isForCloud(mutation)) {
    return sendEditToCloud(mutation, () => {
      // Also for one that a full disk has not taken, and that is queued only after this try.
      mutation.mayBeDone = true
      if (id) changeOutboxItem(id, { mayBeDone: true })
    })
  }
  return lanFetchClassified(request.method, request.path, payload, { destination })
}

const WAITS: SaleMutationResult<never> = { success: true, queued: true, data: null }

/**
 * Sends a change of a sale to the server, or keeps it and sends it later. A till shows payments and edits as done
 * before their answer, so they are written to the disk first. An order is shown as saved only with its answer.
 */
export async function submitSaleMutation<Data>(
  kind: OutboxKind,
  request: SaleMutation["request"],
  payload: object,
  { names, window }: { names?: TicketNames; window?: AppWindow } = {},
): Promise<SaleMutationResult<Data>> {
  const mutation: SaleMutation = { kind, request, payload, names, destination: currentDestination() }
  // A payment must not overtake the edit that made its amount.
  if (isBehindAnother(mutation)) return queue(mutation)
  const isFirstKept = kind !== "order:create" && operationIdOf(payload) !== undefined
  const item = isFirstKept && enqueueUnlessDiskIsFull(mutation)
  if (!item) {
    const reply = await send(mutation)
    if (isDelivered(reply)) endDelivered(mutation)
    return conclude(reply, () => queue(mutation))
  }

  const page = window && pageOf(window)
  const reply = await whileUnderWay(item, () => send(item))
  // This change may have to go again, or another one of the same ticket has waited for it.
  requestFlush()
  const result = conclude<Data>(reply, () => WAITS)
  if (result.queued) return result
  if (result.success) {
    endDelivered(item)
    return result
  }
  if (reply.status === 401 && item.destination.token) {
    changeOutboxItem(item.id, { awaitsSignIn: true })
    return WAITS
  }
  refuse(item, refusalOf(reply), page)
  return { ...result, refusalId: item.id }
}

/** With a full disk a till goes on selling while its server answers. */
function enqueueUnlessDiskIsFull(mutation: SaleMutation): OutboxItem | undefined {
  try {
    return enqueue(mutation)
  } catch (error) {
    console.error("[outbox] El disco no tomó el cambio:", error)
  }
}

function conclude<Data>(
  reply: ClassifiedResponse,
  keep: () => SaleMutationResult<never>,
): SaleMutationResult<Data> {
  const data = payloadOf(reply) as Data | null
  const [code, error] = [businessCodeOf(reply.envelope), reasonOf(reply)]
  if (isAccepted(reply)) return { success: true, queued: false, data }
  if (isDelivered(reply)) return { success: true, queued: false, data, code, error }
  if (isWorthRetrying(reply)) return keep()
  return { success: false, queued: false, data: null, code, error }
}

function queue(mutation: SaleMutation): SaleMutationResult<never> {
  if (!operationIdOf(mutation.payload)) {
    console.error(`[outbox] rechazo encolar ${mutation.kind}: falta client_operation_id`)
    const error = "No se pudo registrar offline: falta la llave de idempotencia (client_operation_id)."
    return { success: false, queued: false, data: null, error }
  }
  enqueue(mutation)
  requestFlush()
  return WAITS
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
  const held: OutboxItem[] = []
  const silentServers = new Set<string>()
  try {
    writeWhatIsUnwritten()
    takeBackRefusalsOfOtherBooks()
    for (const item of waitingItems()) {
      if (!getAppMode()) break
      followServer(item)
      if (silentServers.has(item.destination.baseUrl) || held.some((other) => isSameTicket(item, other)))
        continue
      // A till that has become the server stores here what it kept for these books, and nothing else.
      if (!isRemoteMode() && !isSameBooks(item.destination, currentDestination())) continue
      const result = isBehindOneUnderWay(item) ? "passed-over" : await processItem(item).catch(passOver)
      if (result === "retry") silentServers.add(item.destination.baseUrl)
      if (result === "passed-over") held.push(item)
    }
    if (silentServers.size > 0) flushAfter(RETRY_AFTER_MS)
  } finally {
    flushing = false
  }
}

/** An answer that nobody foresaw concerns its own ticket only. */
function passOver(error: unknown): "passed-over" {
  console.error("[outbox] No se pudo procesar un cambio pendiente:", error)
  return "passed-over"
}

/** The server may have come back under another address. */
function followServer(item: OutboxItem) {
  const { baseUrl } = currentDestination()
  if (item.destination.baseUrl === baseUrl || !isSameBooks(item.destination, currentDestination())) return
  item.destination = { ...item.destination, baseUrl }
  changeOutboxItem(item.id, { destination: item.destination })
}

/** Adds how long the change has waited. The cloud service doesn't know that field, so it gets none. */
function withAge(item: OutboxItem): SaleMutation {
  const waited_ms = ageOf(item)
  if (item.kind === "order:create" || waited_ms === undefined || isForCloud(item)) return item
  return { ...item, payload: { ...item.payload, waited_ms } }
}

const refusalOf = (reply: ClassifiedResponse) => ({
  code: businessCodeOf(reply.envelope),
  reason: reasonOf(reply) || "Error desconocido",
})

async function processItem(item: OutboxItem): Promise<"synced" | "failed" | "retry" | "passed-over"> {
  if (areBooksGone(item.destination, currentDestination()))
    return refuse(item, { code: OTHER_BOOKS, reason: "El servidor tiene ahora los datos de otro negocio" })
  if (item.awaitsSignIn && !takeNewToken(item)) return "passed-over"
  const reply = await send(withAge(item))
  if (isDelivered(reply)) {
    endDelivered(item)
    broadcast("outbox:synced", { ...describe(item), ...extractIds(reply.envelope.payload) })
    return "synced"
  }
  if (isCashierRefused(reply)) {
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
    // With a 500 only this item may be at fault: go on with the others.
    return reply.status === 500 ? "passed-over" : "retry"
  }
  // The shop is moving to the cloud. Don't refuse the sale: the move may fail, and then the server takes it.
  if (businessCodeOf(reply.envelope) === SHOP_MOVES) return "retry"
  return refuse(item, refusalOf(reply))
}

/** `asking` is the page that sent the change. It gets the refusal as its answer, and needs no second notice. */
function refuse(item: OutboxItem, refusal: NonNullable<OutboxItem["refusal"]>, asking?: Page): "failed" {
  console.error(`[outbox] item ${item.id} (${item.kind}) rechazado: ${refusal.reason}`)
  // A page may have been told of an earlier refusal of this item. This one is new, so it must be told again.
  for (const { told } of pages.values()) told.delete(item.id)
  asking?.told.add(item.id)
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

/** What the cashier needs to find the ticket, or to make the order anew. */
function describeRefused(item: OutboxItem): OutboxFailed {
  const payload = item.payload as Partial<OrderCreateRequest & PaymentProcessRequest>
  return {
    ...describe(item),
    ...item.refusal!,
    invoiceId: invoiceIdOf(item),
    customer_name: payload.customer_name,
    ...item.names,
    amount: payload.amount_due ?? payload.total,
    items: payload.items?.map(({ name, quantity, note }) => ({ name, quantity, note })),
    // Other books have other products under its ids.
    ...(item.kind === "order:create" &&
      !areBooksGone(item.destination, currentDestination()) && { order: item.payload as OrderCreateRequest }),
  }
}

interface Page {
  /** Whether the page is a till, and listens to refusals. */
  isTill: boolean
  /** The refusals that the page was told and has not confirmed yet. */
  told: Set<string>
}

const pages = new Map<AppWindow, Page>()

function pageOf(window: AppWindow): Page {
  const known = pages.get(window)
  if (known) return known
  const page = { isTill: false, told: new Set<string>() }
  pages.set(window, page)
  // A page that is loaded anew knows nothing of what the last one was told.
  const forget = () => void pages.delete(window)
  window.once("loaded", forget).once("closed", forget)
  return page
}

const isTold = ({ id }: OutboxItem) => [...pages.values()].some(({ told }) => told.has(id))

/** An order gives its goods back first, and its message waits until the cart is free for them. */
const isExplained = (item: OutboxItem) => isTold(item) && item.kind !== "order:create"

/** Tells refusals in the till that is in front. Without a till they wait for the next that opens. */
function reportRefusals() {
  const till = getWindows().find((window) => pages.get(window)?.isTill && !window.isLoading)
  if (!till) return
  for (const item of listRefusedForCurrentUser()) {
    if (isTold(item)) continue
    pageOf(till).told.add(item.id)
    sendTo(till, "outbox:failed", describeRefused(item))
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
      if (window.options.url.includes("#/pos")) pageOf(window).isTill = true
      reportRefusals()
      const refused = listRefusedForCurrentUser().filter((item) => !isExplained(item)).length
      return { ...getOutboxStatus(), refused }
    },
  })
  handle("outbox:confirm-refusal", { access: "public", run: ([id]) => endRefusal(id) })
  handle("outbox:flush", {
    access: "public",
    run: async () => {
      await flushOutbox()
      return { pending: outboxSize() }
    },
  })
}
