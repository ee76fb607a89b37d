import { sql } from "kysely"
import type { CustomerPointsConfig } from "../../../common/access/customers.ts"
import { Decimal } from "../../../common/amounts.ts"
import type { DataSource, Tx } from "../../database/data-source.ts"
import { noteLocks } from "../../database/row-locks.ts"
import { readSettings, writeSetting } from "../../database/shop/business-settings.ts"

const KEYS = {
  enabled: "customer_points_enabled",
  pesoBase: "customer_points_peso_base",
  perBase: "customer_points_per_base",
} as const

const positiveNumber = (text: string | undefined, fallback: number): number => {
  const number = Number(text)
  return Number.isFinite(number) && number > 0 ? number : fallback
}

export async function getCustomerPointsConfig(source: DataSource | Tx): Promise<CustomerPointsConfig> {
  const settings = await readSettings(source, Object.values(KEYS))
  return {
    enabled: settings[KEYS.enabled] === "true",
    pesoBase: positiveNumber(settings[KEYS.pesoBase], 1000),
    perBase: positiveNumber(settings[KEYS.perBase], 1),
  }
}

export async function setCustomerPointsConfig(tx: Tx, config: CustomerPointsConfig): Promise<void> {
  await writeSetting(tx, KEYS.enabled, String(config.enabled))
  await writeSetting(tx, KEYS.pesoBase, String(config.pesoBase))
  await writeSetting(tx, KEYS.perBase, String(config.perBase))
}

/** What the columns hold. Points never stop a sale. */
const MOST_POINTS = 2_147_483_647

/** Whole points only: what does not fill a base earns nothing. */
const pointsForAmount = (amount: Decimal.Value, { pesoBase, perBase }: CustomerPointsConfig): number =>
  Decimal.min(new Decimal(amount).dividedBy(pesoBase).floor().times(perBase).floor(), MOST_POINTS).toNumber()

interface Edited {
  /** Whom the sale belonged to before. */
  oldCustomerId: number | null
  /** Goods came back, and none of a higher price were taken instead. */
  onlyGaveBack: boolean
}

/**
 * Brings the points of a sale up to what it is worth now: `total`, as it stands after all notes, without the part sold
 * on credit. Today's rate holds, but nobody gains points by bringing goods back. If the customer has spent points
 * meanwhile, 0 are left, never fewer. Callers that lock products or accounts lock the customers before them.
 */
export async function recomputeSalePoints(
  tx: Tx,
  ticketId: number,
  total: number,
  { oldCustomerId, onlyGaveBack }: Edited = { oldCustomerId: null, onlyGaveBack: false },
): Promise<void> {
  const config = await getCustomerPointsConfig(tx)
  // While points are off a sale keeps those it has, but another customer takes them along, and a void takes them back.
  const isKept = !config.enabled && total > 0
  if (isKept && oldCustomerId === null) return
  const ticket = await tx
    .selectFrom("sale_invoices")
    .select(["customer_id", "ticket_type", "points_awarded"])
    .where("id", "=", ticketId)
    .executeTakeFirst()
  if (ticket?.ticket_type !== "SALE") return

  const moved = oldCustomerId !== null && oldCustomerId !== ticket.customer_id
  if (moved) await addPoints(tx, oldCustomerId, -ticket.points_awarded)
  const already = moved ? 0 : ticket.points_awarded
  let points = already
  if (ticket.customer_id !== null) {
    const most = onlyGaveBack && oldCustomerId !== null ? ticket.points_awarded : MOST_POINTS
    points = isKept
      ? ticket.points_awarded
      : Math.min(most, pointsForAmount(await pointsBase(tx, ticketId, total), config))
    await addPoints(tx, ticket.customer_id, points - already)
  }
  if (points !== ticket.points_awarded) {
    await tx.updateTable("sale_invoices").set({ points_awarded: points }).where("id", "=", ticketId).execute()
  }
}

async function pointsBase(tx: Tx, ticketId: number, total: number): Promise<Decimal> {
  const credit = await tx
    .selectFrom("sale_status_history")
    .select("amount")
    .where("sale_invoice_id", "=", ticketId)
    .where("event_type", "=", "CREDIT_OPENED")
    .orderBy("id")
    .executeTakeFirst()
  return Decimal.max(0, new Decimal(total).minus(credit?.amount ?? 0))
}

async function addPoints(tx: Tx, customerId: number, delta: number): Promise<void> {
  if (delta === 0) return
  noteLocks(tx, "customers", [customerId])
  await tx
    .updateTable("customers")
    .set({ points: sql<number>`least(greatest(0, points + ${delta}::bigint), ${MOST_POINTS})` })
    .where("id", "=", customerId)
    .execute()
}
