import { sql } from "kysely"
import { z } from "zod"
import { sum } from "../../../common/amounts.ts"
import { businessToday } from "../../../common/business-day.ts"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import type { Carrier, CarriersAnalytic, DetailedCarrier } from "../../../common/purchasing/carriers.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import type { Carrier as CarrierRow, Filled } from "../../database/tables.ts"
import { inSnapshot, inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { assertMadeFor, madeForField } from "../../service-access/made-for.ts"
import { parseDateRange } from "../../service-access/rest/date-range.ts"
import { optionalText, parseBody, requiredText } from "../../service-access/rest/request-values.ts"
import { readCarrierPayments } from "./carrier-payments.ts"
import { carriersPaid } from "./paid-by-day.ts"

const RECENT_PAYMENTS = 10

const carrierSchema = z.object({
  name: requiredText("El nombre es requerido"),
  identification: optionalText("La identificación"),
  phone: optionalText("El teléfono"),
  email: optionalText("El correo"),
  notes: optionalText("La nota"),
} satisfies Filled<CarrierRow>)
const changedCarrier = carrierSchema.extend({ made_for: madeForField })

const carrierNotFound = () => notFound("Transportista no encontrado")

const STILL_OWED = sql<number>`coalesce(sum(credit.balance) filter (where credit.status <> 'PAID'), 0)`

const selectCarriers = (source: DataSource) =>
  source
    .selectFrom("carriers")
    // What was paid for an archived purchase has come back.
    .leftJoin(
      (query) =>
        query
          .selectFrom("carrier_credits")
          .innerJoin("purchases", "purchases.id", "purchase_id")
          .selectAll("carrier_credits")
          .where("is_deleted", "=", false)
          .as("credit"),
      (join) => join.onRef("credit.carrier_id", "=", "carriers.id"),
    )
    .selectAll("carriers")
    .select([STILL_OWED.as("pending_balance"), sql<number>`count(credit.id)`.as("total_purchases")])
    .groupBy("carriers.id")

/** Archived or not. */
const readCarrier = async (source: DataSource, id: number): Promise<Carrier> =>
  withIsoMoments(
    await selectCarriers(source).where("carriers.id", "=", id).executeTakeFirstOrThrow(carrierNotFound),
  )

export async function listCarriers(): Promise<Carrier[]> {
  const rows = await selectCarriers(getDataSource())
    .where("is_archived", "=", false)
    .orderBy("carriers.created_at", "desc")
    .orderBy("carriers.id", "desc")
    .execute()
  return rows.map(withIsoMoments)
}

export const getCarrierDetail = (id: number): Promise<DetailedCarrier> =>
  inSnapshot(async (tx) => {
    const carrier = await readCarrier(tx, id)
    const credits = await tx
      .selectFrom("carrier_credits as credit")
      .innerJoin("purchases", "purchases.id", "credit.purchase_id")
      .select(["credit.id", "purchase_id", "purchase_number as purchase_sale_number", "credit.total"])
      .select(["paid_amount", "balance", "credit.status", "credit.created_at"])
      .where("credit.carrier_id", "=", id)
      .where("is_deleted", "=", false)
      .orderBy("credit.created_at", "desc")
      .orderBy("credit.id", "desc")
      .execute()
    const payments = await readCarrierPayments(tx, { carrierId: id, limit: RECENT_PAYMENTS })
    return {
      ...carrier,
      paid_total: sum(credits.map((credit) => credit.paid_amount)).toNumber(),
      credits: credits.map(withIsoMoments),
      recent_payments: payments.map(({ carrier_id: _id, carrier_name: _name, ...payment }) => payment),
    }
  })

export async function getCarrierAnalytics(): Promise<CarriersAnalytic> {
  const today = businessToday()
  const { rows } = await sql<CarriersAnalytic>`
    select (select count(*) from carriers where not is_archived) as total_active,
      (select coalesce(sum(balance), 0) from carrier_credits where status <> 'PAID') as total_pending_debt,
      ${carriersPaid(parseDateRange(today, today))} as total_paid_today`.execute(getDataSource())
  return rows[0]!
}

export async function createCarrier(body: unknown): Promise<Carrier> {
  const carrier = { ...parseBody(carrierSchema, body), ...stampOf(getCurrentUser()) }
  const row = await inTransaction((tx) =>
    tx.insertInto("carriers").values(carrier).returningAll().executeTakeFirstOrThrow(),
  )
  return { ...withIsoMoments(row), pending_balance: 0, total_purchases: 0 }
}

const changeCarrier = (tx: Tx, id: number, values: z.output<typeof carrierSchema> | { is_archived: true }) =>
  tx
    .updateTable("carriers")
    .set({ ...values, updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .where("is_archived", "=", false)
    .returning("id")
    .executeTakeFirstOrThrow(carrierNotFound)

export const updateCarrier = (id: number, body: unknown): Promise<Carrier> =>
  inTransaction(async (tx) => {
    const stored = await tx
      .selectFrom("carriers")
      .select("updated_at")
      .where("id", "=", id)
      .where("is_archived", "=", false)
      .forNoKeyUpdate()
      .executeTakeFirstOrThrow(carrierNotFound)
    const { made_for, ...carrier } = parseBody(changedCarrier, body)
    assertMadeFor(made_for, stored)
    await changeCarrier(tx, id, carrier)
    return readCarrier(tx, id)
  })

export const archiveCarrier = (id: number): Promise<{ archived: true }> =>
  inTransaction(async (tx) => {
    // The write first: it waits for a purchase that is naming this carrier now, whose freight then counts.
    await changeCarrier(tx, id, { is_archived: true })
    if ((await readCarrier(tx, id)).pending_balance > 0) {
      throw new BusinessError("No se puede archivar: el transportista tiene deudas pendientes.")
    }
    return { archived: true }
  })

/** The name of the carrier that a purchase asks for; it stays in use until the commit. One already on it may be archived. */
export async function resolveCarrierName(tx: Tx, id: number | null, presentId: number | null = null) {
  if (id === null) return null
  const carrier = await tx
    .selectFrom("carriers")
    .select(["name", "is_archived"])
    .where("id", "=", id)
    .forShare()
    .executeTakeFirst()
  if (!carrier || (carrier.is_archived && id !== presentId)) {
    throw new BusinessError("Transportista no encontrado o archivado")
  }
  return carrier.name
}
