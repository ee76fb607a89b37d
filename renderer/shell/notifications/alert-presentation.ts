/*
 * Derives what the drawer shows of an alert: its category, tone, title, branch name and the page
 * it opens. Tone and title come from the KINDS table, looked up by alert_type, while the category
 * is matched by prefix or exact type, so a type missing from the table still gets a place and a
 * neutral look. targetOf leans on otherBranchOf and categoryOf before it builds a link. The
 * functions hold no state; the current company is passed in.
 */
import type { AppAlertRecord } from "../../../common/app-alerts.ts"
import { EXPENSES_TAB_FIXED } from "../expenses-tabs.ts"
import { AGENT_ORDERS_REPORT_PATH } from "../sales-agent/agent-access.ts"
import { SYSTEM_TITLE } from "../sales-agent/agent-order-notice.ts"

/** Title and company come from the cloud service only. */
export interface AppAlert extends Pick<AppAlertRecord, "id" | "alert_type" | "is_read" | "triggered_at"> {
  title?: string
  payload: {
    message?: string
    order_id?: number
    reference?: string
    total?: number
    fixed_expense_id?: number
  } | null
  company_id?: number
  company_name?: string
}

export const CATEGORY_LABEL = { orders: "Pedidos", expenses: "Gastos", customers: "Clientes", other: "Otras" }
export type AlertCategory = keyof typeof CATEGORY_LABEL
/**
 * The order of the keys in CATEGORY_LABEL is the order of the chips in the drawer, so moving a
 * label moves its chip.
 */
export const CATEGORY_ORDER = Object.keys(CATEGORY_LABEL) as AlertCategory[]

const ALERT_TYPE_AGENT_ORDER_PREFIX = "AGENT_ORDER_"
const ALERT_TYPE_FIXED_EXPENSE_DUE = "FIXED_EXPENSE_DUE"
const ALERT_TYPE_INACTIVE_CUSTOMER = "INACTIVE_CUSTOMER"

const KINDS = new Map<string, { tone: AlertTone; title: string }>([
  ["AGENT_ORDER_NEW", { tone: "order", title: SYSTEM_TITLE.created }],
  ["AGENT_ORDER_UPDATED", { tone: "order-updated", title: SYSTEM_TITLE.updated }],
  ["AGENT_ORDER_CANCELLED", { tone: "order-cancelled", title: SYSTEM_TITLE.cancelled }],
  ["AGENT_ORDER_REQUEST", { tone: "order-request", title: SYSTEM_TITLE.request }],
  [ALERT_TYPE_FIXED_EXPENSE_DUE, { tone: "expense", title: "Gasto fijo por pagar" }],
  [ALERT_TYPE_INACTIVE_CUSTOMER, { tone: "customer", title: "Clientes inactivos" }],
])

export type AlertTone =
  "order" | "order-updated" | "order-cancelled" | "order-request" | "expense" | "customer" | "neutral"

/**
 * An order type that KINDS does not know still lands in "orders": AGENT_ORDER_X gets that
 * category, yet a neutral tone and the title "Notificación".
 */
export function categoryOf({ alert_type }: AppAlert): AlertCategory {
  if (alert_type.startsWith(ALERT_TYPE_AGENT_ORDER_PREFIX)) return "orders"
  if (alert_type === ALERT_TYPE_FIXED_EXPENSE_DUE) return "expenses"
  return alert_type === ALERT_TYPE_INACTIVE_CUSTOMER ? "customers" : "other"
}

export const toneOf = (alert: AppAlert): AlertTone => KINDS.get(alert.alert_type)?.tone ?? "neutral"

/**
 * The fallback uses || after trim, so a title of blanks counts as none, and " Arriendo " reads
 * "Arriendo".
 */
export const titleOf = (alert: AppAlert): string =>
  alert.title?.trim() || (KINDS.get(alert.alert_type)?.title ?? "Notificación")

export function countByCategory(alerts: AppAlert[]): Record<AlertCategory, number> {
  // Each category starts at zero, or the increment below would turn undefined into NaN.
  const counts = { orders: 0, expenses: 0, customers: 0, other: 0 }
  for (const alert of alerts) counts[categoryOf(alert)]++
  return counts
}

/** The name of the branch where it happened, unless that is this one. */
export function otherBranchOf(alert: AppAlert, currentCompanyId: number | null): string | null {
  // With either id missing there is nothing to compare, and the alert is treated as one of this
  // branch.
  if (!currentCompanyId || !alert.company_id || alert.company_id === currentCompanyId) return null
  // The fallback keeps the result from being empty: targetOf tests it for truth, and an empty name
  // would pass for this branch.
  return alert.company_name?.trim() || "otra sucursal"
}

/** The page that an alert speaks of. */
export function targetOf(alert: AppAlert, currentCompanyId: number | null): string | null {
  // An order or expense id belongs to the branch that raised it, so the link is withheld before
  // the payload is even read.
  if (otherBranchOf(alert, currentCompanyId)) return null
  const { order_id, fixed_expense_id } = alert.payload ?? {}
  const category = categoryOf(alert)
  // The payload may be null or lack the id; the typeof test then gives no link rather than one
  // ending in "undefined".
  if (category === "orders" && typeof order_id === "number")
    return `${AGENT_ORDERS_REPORT_PATH}?order=${order_id}`
  if (category === "expenses" && typeof fixed_expense_id === "number")
    return `/dashboard/expenses?tab=${EXPENSES_TAB_FIXED}&highlight=${fixed_expense_id}`
  return null
}
