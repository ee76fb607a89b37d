import { randomUUID } from "node:crypto"
import { existsSync } from "node:fs"
import { join } from "node:path"
import { OTHER_BOOKS } from "../../../common/refusal-codes.ts"
import type { OutboxKind, OutboxStatus, TicketNames } from "../../../common/sales/outbox.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { OrderTableFields } from "../../../common/sales/restaurant.ts"
import { netTotal } from "../../../common/sales/tender.ts"
import { readPrivateJson, writePrivateFile } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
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
  /** The server and the cashier of the change. It is never sent to another server, nor in another cashier's name. */
  destination: Destination
  /** The cloud service may have done it: it was sent there, and no answer has come yet. */
  mayBeDone?: boolean
}

export interface OutboxItem extends SaleMutation, Partial<Moment> {
  id: string
  /** Replays that did not reach the server. */
  attempts: number
  /** The token has ended, or its cashier has lost the right: the item waits until they sign in again. */
  awaitsSignIn?: boolean
  /** A later change of the same cashier has arrived: this one is no longer the last that they did. */
  isOvertaken?: boolean
  /** The server has refused the change for good. It stays in the file until its cashier has read why. */
  refusal?: { code?: string; reason: string; isRead?: boolean }
}

const outboxFile = () => join(getDataFolder(), "outbox.json")
/** A disk that lies about its writes may lose one of both in a power cut. What is sent twice is done once. */
const copyFile = () => join(getDataFolder(), "outbox-copy.json")

const DAMAGED =
  "Se dañó el archivo con lo que este equipo tenía pendiente de enviar. Revisa que sus últimos pedidos y cobros estén registrados."

/** What a full disk has not taken yet. As long as this process lives, it counts in place of the file. */
let unwritten: { file: string; items: OutboxItem[] } | undefined

function readItems(): OutboxItem[] {
  if (unwritten?.file === outboxFile()) return unwritten.items
  const isThere = existsSync(outboxFile())
  const items = readPrivateJson(outboxFile(), Array.isArray) ?? readPrivateJson(copyFile(), Array.isArray)
  if (isThere && !items) {
    showErrorBox("Ventas sin enviar", DAMAGED).catch(console.error)
  }
  return (items ?? []) as OutboxItem[]
}

/** Fails when the disk is full: a new change is only safe once it is written. */
function writeItems(items: OutboxItem[]): void {
  // The copy first: a change that failed to be written must not stand in the file itself.
  for (const file of [copyFile(), outboxFile()]) writePrivateFile(file, JSON.stringify(items))
  unwritten = undefined
}

/** For what has become of a change, which is true whether the disk takes it or not. */
function noteItems(items: OutboxItem[]): void {
  try {
    writeItems(items)
  } catch (error) {
    console.error("[outbox] El disco no tomó el cambio:", error)
    unwritten = { file: outboxFile(), items }
  }
}

/** Call it now and then: the disk may have room again. */
export function writeWhatIsUnwritten(): void {
  if (unwritten) noteItems(readItems())
}

/** The items that a window has sent and that have no answer yet: a flush leaves them alone. */
const underWay = new Map<string, Promise<unknown>>()

const listUnanswered = () => readItems().filter((item) => !item.refusal)
/** What waits to be sent, oldest first. */
export const listOutbox = () => listUnanswered().filter(({ id }) => !underWay.has(id))
export const listRefused = () => readItems().filter((item) => item.refusal && !item.refusal.isRead)
export const outboxSize = () => listOutbox().length

/** Whether an earlier change of the same ticket has not arrived yet. */
export const isBehindAnother = (mutation: SaleMutation) =>
  listUnanswered().some((item) => isSameTicket(item, mutation))
export const isBehindOneUnderWay = (mutation: SaleMutation) =>
  listUnanswered().some((item) => underWay.has(item.id) && isSameTicket(item, mutation))

/**
 * Writes the change to the disk before it returns: then the sale is safe. If the same change was refused before, the new
 * try takes its place.
 */
export function enqueue(mutation: SaleMutation): OutboxItem {
  const items = readItems()
  const key = operationIdOf(mutation.payload)
  const refused = items.find((item) => item.refusal && operationIdOf(item.payload) === key)
  const item = { ...mutation, ...presentMoment(), id: refused?.id ?? randomUUID(), attempts: 0 }
  writeItems([...items.filter((other) => other !== refused), item])
  return item
}

export function whileUnderWay<Answer>({ id }: OutboxItem, send: () => Promise<Answer>): Promise<Answer> {
  const answer = send().finally(() => underWay.delete(id))
  underWay.set(id, answer)
  return answer
}

/** For paper, which must not show a ticket as it was before a change: what is on its way is answered soon. */
async function waitingAfterAnswers(isMeant: (item: OutboxItem) => boolean): Promise<OutboxItem[]> {
  const list = () => listUnanswered().filter(isMeant)
  // Whoever sent a change hears its answer first, and has taken it out by then.
  await Promise.allSettled(list().map(({ id }) => underWay.get(id)))
  return list()
}

/** A change of the ticket that the server doesn't have yet. */
export async function findWaitingChange(ticketId: number) {
  const [change] = await waitingAfterAnswers(
    (item) => invoiceIdOf(item) === ticketId && isSameBooks(item.destination, currentDestination()),
  )
  return change
}

/** What the person who is signed in did last, if it waits. */
export async function findLastWaiting() {
  const own = await waitingAfterAnswers((item) => isSameUser(item.destination, currentDestination()))
  return own.findLast((item) => !item.isOvertaken)
}

/** Call it when the server has a change, which may have gone there without waiting in the file. */
export function endDelivered(done: SaleMutation & { id?: string }) {
  const items = readItems()
  if (items.length === 0) return
  const place = items.findIndex(({ id }) => id === done.id)
  const isBefore = (item: OutboxItem, index: number) =>
    (place === -1 || index < place) && isSameUser(item.destination, done.destination)
  noteItems(
    items
      .map((item, index) => (isBefore(item, index) ? { ...item, isOvertaken: true } : item))
      .filter(({ id }) => id !== done.id),
  )
}

const removeOutboxItem = (id: string) => noteItems(readItems().filter((item) => item.id !== id))
export const changeOutboxItem = (id: string, change: Partial<OutboxItem>) =>
  noteItems(readItems().map((item) => (item.id === id ? { ...item, ...change } : item)))

/**
 * Call it when the cashier has read the refusal. A sale that was refused because of `OTHER_BOOKS` stays in the file: it
 * is sent if its own books come back.
 */
export function endRefusal(id: string) {
  const { refusal } = listRefused().find((item) => item.id === id) ?? {}
  if (refusal?.code === OTHER_BOOKS) changeOutboxItem(id, { refusal: { ...refusal, isRead: true } })
  else if (refusal) removeOutboxItem(id)
}

/**
 * Example: the server dies, and a new machine takes its address with an empty shop. The sales that wait are refused,
 * because they belong to other books. Then the backup is restored, the old books are back, and the sales wait again.
 */
export function takeBackRefusalsOfOtherBooks() {
  const current = currentDestination()
  const isBack = (item: OutboxItem) =>
    item.refusal?.code === OTHER_BOOKS && isSameBooks(item.destination, current)
  const items = readItems()
  if (items.some(isBack))
    noteItems(items.map((item) => (isBack(item) ? { ...item, refusal: undefined } : item)))
}

/**
 * Whether both belong to the same shop's data, its "books": ticket 7 of one shop is not ticket 7 of another. The token of
 * a local server names the books, so they are known also at a new address. If a token doesn't name them, the address and
 * the company decide.
 */
export function isSameBooks(one: Destination, other: Destination): boolean {
  const [first, second] = [claimsOf(one.token), claimsOf(other.token)]
  if (first.books && second.books) return first.books === second.books
  return one.baseUrl === other.baseUrl && first.company_id === second.company_id
}

/** Whether another shop's books have replaced those of `one`, at the same address. */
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

/** A refusal is for the person who sold, or for an owner. If its books are gone, it is for anybody who is signed in. */
function isForCurrentUser({ destination }: OutboxItem): boolean {
  const current = currentDestination()
  const isOwner =
    current.token !== null && isPrivilegedUser({ type: claimsOf(current.token).type ?? "owner" })
  return isOwner || isSameUser(destination, current) || areBooksGone(destination, current)
}

/** The refusals that the person who is signed in on this machine has to read. */
export const listRefusedForCurrentUser = () => listRefused().filter(isForCurrentUser)

const cashTenders = ({ payload }: OutboxItem) =>
  ((payload as PaymentProcessRequest).payments ?? []).filter((tender) => tender.payment_method === "CASH")

const nameOf = ({ destination }: OutboxItem) => {
  const { name, lastname } = claimsOf(destination.token)
  return [name, lastname].filter(Boolean).join(" ") || "Usuario"
}
const namesOf = (items: OutboxItem[]) => [...new Set(items.map(nameOf))]

/** All but how many refusals there are to read: that depends on what the tills on screen explain. */
export function getOutboxStatus(): Omit<OutboxStatus, "refused"> {
  const waiting = listOutbox()
  const current = currentDestination()
  const unanswered = listUnanswered().filter((item) => isSameBooks(item.destination, current))
  const ofKind = (kind: OutboxKind) => unanswered.filter((item) => item.kind === kind)
  const elsewhere = waiting.filter((item) => !isSameBooks(item.destination, current))
  const orders = ofKind("order:create")
  const edits = ofKind("ticket:edit")
  const payments = ofKind("payment:process")
  return {
    enabled: true,
    pending: waiting.length,
    pendingEditInvoiceIds: edits.map((item) => invoiceIdOf(item)!),
    pendingPaymentInvoiceIds: payments.map((item) => invoiceIdOf(item)!),
    pendingOrderCreateCount: orders.length,
    pendingTableIds: [...orders, ...edits].flatMap(
      ({ payload }) => (payload as OrderTableFields).table_id ?? [],
    ),
    pendingCash: netTotal(payments.flatMap(cashTenders)),
    refusedToOthers: namesOf(listRefused().filter((item) => !isForCurrentUser(item))),
    awaitingSignIn: namesOf(waiting.filter((item) => item.awaitsSignIn)),
    ticketsAwaitingSignIn: unanswered.flatMap((item) => {
      const id = item.awaitsSignIn && invoiceIdOf(item)
      return id ? { id, name: nameOf(item) } : []
    }),
    otherServers: [...new Set(elsewhere.map((item) => item.destination.baseUrl))],
  }
}
