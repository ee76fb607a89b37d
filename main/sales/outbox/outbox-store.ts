import { randomUUID } from "node:crypto"
import { join } from "node:path"
import { OTHER_BOOKS } from "../../../common/refusal-codes.ts"
import type { OutboxKind, OutboxStatus, TicketNames } from "../../../common/sales/outbox.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { OrderTableFields } from "../../../common/sales/restaurant.ts"
import { netTotal } from "../../../common/sales/tender.ts"
import { readPrivateJson, writePrivateFile } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { isPrivilegedUser } from "../../identity/acting-user.ts"
import { claimsOf } from "../../identity/tokens.ts"
import { operationIdOf } from "../../service-access/idempotency.ts"
import { currentDestination } from "../../service-access/lan/lan-client.ts"
import type { Destination, HttpMethod } from "../../service-access/lan/lan-request.ts"
import { type Moment, presentMoment } from "./moment.ts"

export interface SaleMutation {
  kind: OutboxKind
  request: { method: HttpMethod; path: string }
  payload: object
  names?: TicketNames
  /** Where it was made for and under whose token: it is sent nowhere else and in no other name. */
  destination: Destination
}

export interface OutboxItem extends SaleMutation, Partial<Moment> {
  id: string
  /** Replays that did not reach the server. */
  attempts: number
  /** The server no longer takes its token, or its cashier lacks the right by now. */
  awaitsSignIn?: boolean
  /** Refused for good; it stays in the file until its cashier has read it. */
  refusal?: { code?: string; reason: string; isRead?: boolean }
}

const outboxFile = () => join(getDataFolder(), "outbox.json")
const readItems = () => (readPrivateJson(outboxFile(), Array.isArray) ?? []) as OutboxItem[]
const writeItems = (items: OutboxItem[]) => writePrivateFile(outboxFile(), JSON.stringify(items))

/** What a window of this process has sent and awaits the answer of: nobody else sends it meanwhile. */
const underWay = new Set<string>()

const listUnanswered = () => readItems().filter((item) => !item.refusal)
/** What waits to be sent, oldest first. */
export const listOutbox = () => listUnanswered().filter(({ id }) => !underWay.has(id))
export const listRefused = () => readItems().filter((item) => item.refusal && !item.refusal.isRead)
export const outboxSize = () => listOutbox().length

/** Whether something that was done before to the same ticket has not arrived yet. */
export const isBehindAnother = (mutation: SaleMutation) =>
  listUnanswered().some((item) => isSameTicket(item, mutation))
export const isBehindOneUnderWay = (mutation: SaleMutation) =>
  listUnanswered().some((item) => underWay.has(item.id) && isSameTicket(item, mutation))

/** On disk before it returns: the cashier is told that the sale is safe. A repeat takes the place of its refused try. */
export function enqueue(mutation: SaleMutation): OutboxItem {
  const items = readItems()
  const key = operationIdOf(mutation.payload)
  const refused = items.find((item) => item.refusal && operationIdOf(item.payload) === key)
  const item = { ...mutation, ...presentMoment(), id: refused?.id ?? randomUUID(), attempts: 0 }
  writeItems([...items.filter((other) => other !== refused), item])
  return item
}

export async function whileUnderWay<Answer>({ id }: OutboxItem, send: () => Promise<Answer>) {
  underWay.add(id)
  return send().finally(() => underWay.delete(id))
}

export const removeOutboxItem = (id: string) => writeItems(readItems().filter((item) => item.id !== id))
export const changeOutboxItem = (id: string, change: Partial<OutboxItem>) =>
  writeItems(readItems().map((item) => (item.id === id ? { ...item, ...change } : item)))

/** Its cashier knows of it. What other books did not take stays, unseen, for the day on which its own are back. */
export function endRefusal(id: string) {
  const { refusal } = listRefused().find((item) => item.id === id) ?? {}
  if (refusal?.code === OTHER_BOOKS) changeOutboxItem(id, { refusal: { ...refusal, isRead: true } })
  else if (refusal) removeOutboxItem(id)
}

/** A server that died may be followed by an empty shop, until its backup has been restored there. */
export function takeBackRefusalsOfOtherBooks() {
  const current = currentDestination()
  const isBack = (item: OutboxItem) =>
    item.refusal?.code === OTHER_BOOKS && isSameBooks(item.destination, current)
  const items = readItems()
  if (items.some(isBack))
    writeItems(items.map((item) => (isBack(item) ? { ...item, refusal: undefined } : item)))
}

/**
 * One set of books: ticket 7 of one server or company is not ticket 7 of another. A LAN server's tokens tell its books,
 * under whatever address it is found; where one of the two doesn't say, the address decides.
 */
export function isSameBooks(one: Destination, other: Destination): boolean {
  const [first, second] = [claimsOf(one.token), claimsOf(other.token)]
  if (first.books && second.books) return first.books === second.books
  return one.baseUrl === other.baseUrl && first.company_id === second.company_id
}

/** Whether a server stands where the other one stood, with the books of another shop: these were replaced. */
export function areBooksGone(one: Destination, current: Destination): boolean {
  const isKnown = claimsOf(one.token).books && claimsOf(current.token).books
  return Boolean(isKnown) && one.baseUrl === current.baseUrl && !isSameBooks(one, current)
}

/** Whether both are the same person's, in the same company of the same server. */
export function isSameUser(one: Destination, other: Destination): boolean {
  const [first, second] = [claimsOf(one.token), claimsOf(other.token)]
  const isKnown = first.user_id !== undefined && first.user_id === second.user_id
  return isKnown && first.account === second.account && isSameBooks(one, other)
}

export function invoiceIdOf({ kind, request, payload }: SaleMutation): number | undefined {
  if (kind === "ticket:edit") return Number(request.path.split("/").at(-1))
  if (kind === "payment:process") return Number((payload as { invoice_id?: unknown }).invoice_id)
}

/** Whether both change the same ticket; a new order has none yet. */
export function isSameTicket(one: SaleMutation, other: SaleMutation): boolean {
  const id = invoiceIdOf(one)
  return id !== undefined && id === invoiceIdOf(other) && isSameBooks(one.destination, other.destination)
}

/** Whoever sold it, or an owner. Of books that are gone nobody is left but whoever is there now. */
function isForCurrentUser({ destination }: OutboxItem): boolean {
  const current = currentDestination()
  const isOwner =
    current.token !== null && isPrivilegedUser({ type: claimsOf(current.token).type ?? "owner" })
  return isOwner || isSameUser(destination, current) || areBooksGone(destination, current)
}

/** What the person who is signed in on this machine has to hear. */
export const listRefusedForCurrentUser = () => listRefused().filter(isForCurrentUser)

const cashTenders = ({ payload }: OutboxItem) =>
  ((payload as PaymentProcessRequest).payments ?? []).filter((tender) => tender.payment_method === "CASH")

const nameOf = ({ destination }: OutboxItem) => {
  const { name, lastname } = claimsOf(destination.token)
  return [name, lastname].filter(Boolean).join(" ") || "Usuario"
}
const namesOf = (items: OutboxItem[]) => [...new Set(items.map(nameOf))]

export function getOutboxStatus(): OutboxStatus {
  const waiting = listOutbox()
  const refused = listRefused()
  const current = currentDestination()
  const unanswered = listUnanswered().filter((item) => isSameBooks(item.destination, current))
  const ofKind = (kind: OutboxKind) => unanswered.filter((item) => item.kind === kind)
  const elsewhere = waiting.filter((item) => !isSameBooks(item.destination, current))
  const orders = ofKind("order:create")
  const payments = ofKind("payment:process")
  return {
    enabled: true,
    pending: waiting.length,
    pendingEditInvoiceIds: ofKind("ticket:edit").map((item) => invoiceIdOf(item)!),
    pendingPaymentInvoiceIds: payments.map((item) => invoiceIdOf(item)!),
    pendingOrderCreateCount: orders.length,
    pendingTableIds: orders.flatMap(({ payload }) => (payload as OrderTableFields).table_id ?? []),
    pendingCash: netTotal(payments.flatMap(cashTenders)),
    refused: refused.filter(isForCurrentUser).length,
    refusedToOthers: namesOf(refused.filter((item) => !isForCurrentUser(item))),
    awaitingSignIn: namesOf(waiting.filter((item) => item.awaitsSignIn)),
    otherServers: [...new Set(elsewhere.map((item) => item.destination.baseUrl))],
  }
}
