import { randomUUID } from "node:crypto"
import { join } from "node:path"
import { decodeJwt } from "jose"
import type { OutboxKind, OutboxStatus } from "../../../common/sales/outbox.ts"
import { readPrivateJson, writePrivateFile } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"
import { currentDestination } from "../../service-access/lan/lan-client.ts"
import type { Destination, HttpMethod } from "../../service-access/lan/lan-request.ts"

export interface SaleMutation {
  kind: OutboxKind
  request: { method: HttpMethod; path: string }
  payload: object
  /** Where it was made for and under whose token: it is sent nowhere else and in no other name. */
  destination: Destination
}

export interface OutboxItem extends SaleMutation {
  id: string
  /** Replays that did not reach the server. */
  attempts: number
  /** The server no longer takes its token. */
  awaitsSignIn?: boolean
  /** Refused for good; it stays in the file only until a till has told its cashier. */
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
  writeItems([...readItems(), { ...mutation, id: randomUUID(), attempts: 0 }])
export const removeOutboxItem = (id: string) => writeItems(readItems().filter((item) => item.id !== id))
export const changeOutboxItem = (id: string, change: Partial<OutboxItem>) =>
  writeItems(readItems().map((item) => (item.id === id ? { ...item, ...change } : item)))

/** What a token says of its holder, unverified: only its server can tell whether it holds. */
function claimsOf(token: string | null): Partial<AccessTokenClaims> {
  try {
    return decodeJwt<AccessTokenClaims>(token ?? "")
  } catch {
    return {}
  }
}

/** One set of books: ticket 7 of one server or company is not ticket 7 of another. */
const booksOf = ({ baseUrl, token }: Destination) => `${baseUrl} ${claimsOf(token).company_id ?? ""}`

/** Whether both are the same person's, in the same company of the same server. */
export function isSameUser(one: Destination, other: Destination): boolean {
  const [first, second] = [claimsOf(one.token), claimsOf(other.token)]
  const isKnown = first.user_id !== undefined && first.user_id === second.user_id
  return isKnown && first.account === second.account && booksOf(one) === booksOf(other)
}

function invoiceIdOf({ kind, request, payload }: SaleMutation): number | undefined {
  if (kind === "ticket:edit") return Number(request.path.split("/").at(-1))
  if (kind === "payment:process") return Number((payload as { invoice_id?: unknown }).invoice_id)
}

/** Names the ticket that a mutation changes; a new order has none yet. */
export function ticketOf(mutation: SaleMutation): string | undefined {
  const invoiceId = invoiceIdOf(mutation)
  return invoiceId === undefined ? undefined : `${booksOf(mutation.destination)} ${invoiceId}`
}

export function getOutboxStatus(): OutboxStatus {
  const items = listOutbox()
  const current = currentDestination()
  const ofKind = (kind: OutboxKind) =>
    items.filter((item) => item.kind === kind && booksOf(item.destination) === booksOf(current))
  const nameOf = ({ destination }: OutboxItem) => {
    const { name, lastname } = claimsOf(destination.token)
    return [name, lastname].filter(Boolean).join(" ") || "Usuario"
  }
  const servers = new Set(items.map((item) => item.destination.baseUrl))
  return {
    enabled: true,
    pending: items.length,
    pendingEditInvoiceIds: ofKind("ticket:edit").map((item) => invoiceIdOf(item)!),
    pendingOrderCreateCount: ofKind("order:create").length,
    awaitingSignIn: [...new Set(items.filter((item) => item.awaitsSignIn).map(nameOf))],
    otherServers: [...servers].filter((server) => server !== current.baseUrl),
  }
}
