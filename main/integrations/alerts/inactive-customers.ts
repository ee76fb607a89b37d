import { createHash } from "node:crypto"
import { sql } from "kysely"
import { invalidInput } from "../../../common/business-error.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { raiseAlerts } from "../../database/shop/raise-alerts.ts"
import { inTransaction } from "../../database/transaction.ts"

export const INACTIVE_CUSTOMER = "INACTIVE_CUSTOMER"

export type AlertParams = Record<string, unknown>

export interface AlertEvaluation {
  alertCreated: boolean
  /** Of the new alert, or of the unread one that says the same already. */
  alertId: number | null
  customerCount: number
}

const PARAM_NAMES = ["inactivity_days", "min_purchases", "recurrence_window_days"] as const
type InactiveCustomerParams = Record<(typeof PARAM_NAMES)[number], number>

const isWholeAbove = (value: unknown, bound: number): value is number =>
  Number.isInteger(value) && (value as number) > bound

function readParams({
  inactivity_days,
  min_purchases,
  recurrence_window_days,
}: AlertParams): InactiveCustomerParams {
  if (!isWholeAbove(inactivity_days, 0)) throw invalidInput("inactivity_days debe ser entero >= 1")
  if (!isWholeAbove(min_purchases, 0)) throw invalidInput("min_purchases debe ser entero >= 1")
  if (!isWholeAbove(recurrence_window_days, inactivity_days))
    throw invalidInput("recurrence_window_days debe ser entero > inactivity_days")
  return { inactivity_days, min_purchases, recurrence_window_days }
}

export function validateInactiveCustomerParams(params: AlertParams): void {
  const missing = PARAM_NAMES.find((name) => typeof params[name] !== "number")
  if (missing) throw invalidInput(`${missing} requerido`)
  readParams(params)
}

/** Regulars who have stopped coming. The same people raise no second alert while the first is unread. */
export async function evaluateInactiveCustomer(
  raw: AlertParams,
  { persistRun }: { persistRun: boolean },
): Promise<AlertEvaluation> {
  const params = readParams(raw)
  const customers = await findInactiveCustomers(params)
  const customerCount = customers.length
  if (customerCount === 0) return { alertCreated: false, alertId: null, customerCount }

  const { inactivity_days } = params
  const customer_ids = customers.map(({ id }) => id)
  const customer_names = customers.map(({ name }) => name.trim() || "Cliente sin nombre")
  const message = `${describeAbsent(customer_names)} comprado hace ${inactivity_days} días`
  const payload = { customer_ids, customer_names, inactivity_days, message }
  const signature = createHash("sha1").update(customer_ids.join(",")).digest("hex")

  return inTransaction(async (tx) => {
    // Runs that overlap take turns here, so the second finds the alert of the first.
    await tx
      .selectFrom("alert_configs")
      .select("id")
      .where("alert_type", "=", INACTIVE_CUSTOMER)
      .forUpdate()
      .execute()
    const unread = await findUnreadSignature(tx)
    if (unread?.entity_signature === signature)
      return { alertCreated: false, alertId: unread.id, customerCount }
    const now = new Date()
    const [alertId] = await raiseAlerts(tx, [
      { type: INACTIVE_CUSTOMER, signature, triggeredAt: now, payload },
    ])
    if (persistRun) {
      await tx
        .updateTable("alert_configs")
        .set({ last_run_at: now, updated_at: now })
        .where("alert_type", "=", INACTIVE_CUSTOMER)
        .execute()
    }
    return { alertCreated: true, alertId: alertId!, customerCount }
  })
}

function describeAbsent(names: string[]): string {
  if (names.length === 1) return `${names[0]} no ha`
  return names.length === 2 ? `${names.join(" y ")} no han` : `${names.length} clientes no han`
}

/** Further back no shop has sold, and the database cannot count without end. */
const MOST_DAYS = 1_000_000
const daysAgo = (days: number) => sql`now() - make_interval(days => ${Math.min(days, MOST_DAYS)})`

async function findInactiveCustomers({
  inactivity_days,
  min_purchases,
  recurrence_window_days,
}: InactiveCustomerParams) {
  const { rows } = await sql<{ id: number; name: string }>`
    select customer.id, customer.name
    from sale_invoices sale join customers customer on customer.id = sale.customer_id
    where sale.ticket_type = 'SALE' and not sale.is_deleted
      and sale.created_at >= ${daysAgo(inactivity_days + recurrence_window_days)}
    group by customer.id
    having count(*) >= ${min_purchases}::numeric and max(sale.created_at) < ${daysAgo(inactivity_days)}
    order by customer.id`.execute(getDataSource())
  return rows
}

const findUnreadSignature = (tx: Tx) =>
  tx
    .selectFrom("app_alerts")
    .select(["id", "entity_signature"])
    .where("alert_type", "=", INACTIVE_CUSTOMER)
    .where("is_read", "=", false)
    // An alert in the future comes from a wrong clock, and nobody has seen it yet.
    .where("triggered_at", "<=", new Date())
    .orderBy("triggered_at", "desc")
    .orderBy("id", "desc")
    .limit(1)
    .executeTakeFirst()
