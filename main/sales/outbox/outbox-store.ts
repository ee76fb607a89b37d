import { randomUUID } from "node:crypto"
import { join } from "node:path"
import type { OutboxKind, OutboxStatus, TicketNames } from "../../../common/sales/outbox.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { OrderTableFields } from "../../../common/sales/restaurant.ts"
import { netTotal } from "../../../common/sales/tender.ts"
import { readPrivateJson, writePrivateFile } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { claimsOf } from "../../identity/tokens.ts"
import { currentDestination } from "../../service-access/lan/lan-client.ts"
import type { Destination, HttpMethod } from "../../service-access/lan/lan-request.ts"

export interface SaleMutation {
  kind: OutboxKind
  request: { method: HttpMethod; path: string }
  payload: object
  names?: TicketNames
  /** Where it was made for and under whose token: it is sent nowhere else and in no other name. */
  destination: Destination
}

export interface OutboxItem extends SaleMutation {
  id: string
  /** When the cashier did it, by this machine's clock; absent in what older versions queued. */
  queuedAt?: number
  /** Replays that did not reach the server. */
  attempts: number
  /** The server no longer takes its token. */
  awaitsSignIn?: boolean
  /** Refused for good; it stays in the file only until a till's cashier has read it. */
  refusal?: { code?: string; reason: string }
}

const outboxFile = () => join(getDataFolder(), "outbox.json")
const readItems = () => (readPrivateJson(outboxFile(), Array.isArray) ?? []) as OutboxItem[]
const writeItems = (items: OutboxItem[]) => writePrivateFile(outboxFile(), JSON.stringify(items))

/** What waits to be sent, oldest first. */
export const listOutbox = () => readItems().filter((item) => !item.refusal)
export const listRefused = () => readItems().filter((item) => item.refusal)
export const outboxSize = () => listOutbox().length

/** On disk before it returns: the cashier is told that the sale is safe. */
export const enqueue = (mutation: SaleMutation) =>
  writeItems([...readItems(), { ...mutation, id: randomUUID(), queuedAt: Date.now(), attempts: 0 }])
export const removeOutboxItem = (id: string) => writeItems(readItems().filter((item) => item.id !== id))
export const changeOutboxItem = (id: string, change: Partial<OutboxItem>) =>
  writeItems(readItems().map((item) => (item.id === id ? { ...item, ...change } : item)))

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

function invoiceIdOf({ kind, request, payload }: SaleMutation): number | undefined {
  if (kind === "ticket:edit") return Number(request.path.split("/").at(-1))
  if (kind === "payment:process") return Number((payload as { invoice_id?: unknown }).invoice_id)
}

/** Whether both change the same ticket; a new order has none yet. */
export function isSameTicket(one: SaleMutation, other: SaleMutation): boolean {
  const id = invoiceIdOf(one)
  return id !== undefined && id === invoiceIdOf(other) && isSameBooks(one.destination, other.destination)
}

const cashTenders = ({ payload }: OutboxItem) =>
  ((payload as PaymentProcessRequest).payments ?? []).filter((tender) => tender.payment_method === "CASH")

export function getOutboxStatus(): OutboxStatus {
  const items = listOutbox()
  const current = currentDestination()
  const ofKind = (kind: OutboxKind) =>
    items.filter((item) => item.kind === kind && isSameBooks(item.destination, current))
  const nameOf = ({ destination }: OutboxItem) => {
    const { name, lastname } = claimsOf(destination.token)
    return [name, lastname].filter(Boolean).join(" ") || "Usuario"
  }
  const elsewhere = items.filter((item) => !isSameBooks(item.destination, current))
  const orders = ofKind("order:create")
  return {
    enabled: true,
    pending: items.length,
    pendingEditInvoiceIds: ofKind("ticket:edit").map((item) => invoiceIdOf(item)!),
    pendingOrderCreateCount: orders.length,
    pendingTableIds: orders.flatMap(({ payload }) => (payload as OrderTableFields).table_id ?? []),
    pendingCash: netTotal(ofKind("payment:process").flatMap(cashTenders)),
    refused: listRefused().length,
    awaitingSignIn: [...new Set(items.filter((item) => item.awaitsSignIn).map(nameOf))],
    otherServers: [...new Set(elsewhere.map((item) => item.destination.baseUrl))],
  }
}
