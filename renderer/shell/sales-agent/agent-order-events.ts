const EVENT_KINDS = {
  created: "created",
  updated: "updated",
  cancelled: "cancelled",
  customer_request: "request",
} as const

export type AgentOrderEventKind = (typeof EVENT_KINDS)[keyof typeof EVENT_KINDS]

/** What the cloud service announces of an order that the sales agent took. */
export interface AgentOrderEvent {
  kind: AgentOrderEventKind
  /** May be empty. */
  reference: string
  order_id?: number
  /** The branch whose order it is. */
  company_id?: number
  company_name?: string
  customer_name?: string
  total?: number
  items_count?: number
}

/** An identifier from outside, as a number or as text; none for anything else. */
export function readId(value: unknown): number | undefined {
  const id = typeof value === "string" && value.trim() ? Number(value) : value
  return Number.isSafeInteger(id) && (id as number) > 0 ? (id as number) : undefined
}

const text = (value: unknown) => (typeof value === "string" ? value : undefined)
const number = (value: unknown) => (typeof value === "number" ? value : undefined)

/** Null for what is no event of an order that people should hear of. */
export function agentOrderEventOf(payload: unknown): AgentOrderEvent | null {
  const told = Object(payload) as Record<string, unknown>
  const reason = text(told.reason) ?? ""
  if (!Object.hasOwn(EVENT_KINDS, reason)) return null
  return {
    kind: EVENT_KINDS[reason as keyof typeof EVENT_KINDS],
    reference: text(told.reference)?.trim() ?? "",
    order_id: readId(told.order_id),
    company_id: readId(told.company_id),
    company_name: text(told.company_name)?.trim() || undefined,
    customer_name: text(told.customer_name),
    total: number(told.total),
    items_count: number(told.items_count),
  }
}

export const isOtherBranchEvent = ({ company_id }: AgentOrderEvent, currentCompanyId: number | undefined) =>
  Boolean(company_id && currentCompanyId && company_id !== currentCompanyId)

/** Gives a function that accepts each event once. A repeat does not extend the time in which it counts as one. */
export function createEventDeduper(windowMs = 15_000) {
  const accepted = new Map<string, number>()
  return ({ kind, order_id, reference }: AgentOrderEvent, now = Date.now()): boolean => {
    for (const [key, time] of accepted) if (now - time > windowMs) accepted.delete(key)
    const key = `${kind}:${order_id ?? reference}`
    if (accepted.has(key)) return false
    accepted.set(key, now)
    return true
  }
}
