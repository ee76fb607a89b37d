/*
 * Reads purchases out of the database in the shape that goes to the client. One query fetches the
 * bare rows with empty places for what belongs to them. The lists and the single view then fill
 * those same row objects in place, first with the supplier's and the carrier's credit and, for a
 * single purchase, with lines, payments, carrier and revision. Readers that need several queries
 * do them on one `tx` from `inSnapshot`, because later queries rely on what the first one found.
 */
import { hash } from "node:crypto"
import { type Expression, type SqlBool, sql } from "kysely"
import { notFound } from "../../../../common/business-error.ts"
import type { MoneySourceType } from "../../../../common/enumerations.ts"
import { stateForEdit } from "../../../../common/purchasing/lines.ts"
import type {
  CarrierCreditView,
  PurchaseCreditView,
  PurchaseView,
} from "../../../../common/purchasing/purchases.ts"
import { type DataSource, getDataSource, type Tx } from "../../../database/data-source.ts"
import { isoTextOf, withIsoMoments } from "../../../database/iso-moments.ts"
import type { Purchase, PurchaseLine } from "../../../database/tables.ts"
import { inSnapshot } from "../../../database/transaction.ts"
import { readLines } from "./lines.ts"

export const PURCHASE_NOT_FOUND = "Compra no encontrada"

/** An edit names the revision that it was made for, and is refused once the purchase has another. */
export const revisionOf = (purchase: Purchase | PurchaseView, lines: readonly PurchaseLine[]): string =>
  hash("sha1", stateForEdit({ ...purchase, lines }))

/**
 * The alias repeats the column's own name, so the text takes the place of the timestamp and the
 * row still fits its view type.
 */
const isoText = (column: string) => sql`${isoTextOf(sql.ref(column))} as ${sql.ref(column)}`

const STAMPS = sql`${isoText("created_at")}, ${isoText("updated_at")}`

/** Newest first, with nothing of what hangs on them. */
async function readPurchases(source: DataSource, condition: Expression<SqlBool>): Promise<PurchaseView[]> {
  // The constants give each row the full shape of the view before anything is filled in. Whoever
  // stops here, as `listSupplierPurchases` does, hands out empty lines and null credits even for a
  // purchase that has them. The sort names `purchases.created_at` with its table because a bare
  // `created_at` would mean the output column, which is the converted text. The id settles ties.
  const { rows } = await sql<PurchaseView>`
    select id, purchase_number, supplier_id, supplier_name, subtotal, iva_total, total, notes, status,
      carrier_name, carrier_id, transport_cost, total_kilos, received_by, ${isoText("received_at")},
      ${isoText("invoice_date")}, invoice_number, created_by, is_deleted, ${STAMPS},
      '[]'::json as lines, null as credit, '[]'::json as payments, null as carrier, null as carrier_credit
    from purchases where ${condition} order by purchases.created_at desc, id desc`.execute(source)
  return rows
}

/**
 * The list has no end, so its rows arrive in the form in which they travel and are filled in place. A copy of each
 * takes longer than the reading, and so does having the database write them as JSON.
 */
async function readWithCredits(tx: Tx, condition: Expression<SqlBool>): Promise<PurchaseView[]> {
  const purchases = await readPurchases(tx, condition)
  // The map holds the same objects as the array, so a credit set through it shows up in what is
  // returned.
  const byId = new Map(purchases.map((purchase) => [purchase.id, purchase]))
  // The condition is evaluated again inside a subquery, so it may only speak of `purchases`, and
  // it must pick the same rows as the first query. A credit whose purchase is not in the map would
  // make the lookups below throw.
  const theirs = sql`purchase_id in (select id from purchases where ${condition})`
  const credits = await sql<PurchaseCreditView>`
    select id, purchase_id, total_amount, paid_amount, balance, status, ${STAMPS}
    from purchase_credits where ${theirs}`.execute(tx)
  for (const credit of credits.rows) byId.get(credit.purchase_id)!.credit = credit
  const freights = await sql<CarrierCreditView>`
    select id, purchase_id, carrier_id, total, paid_amount, balance, status, '[]'::json as payments, ${STAMPS}
    from carrier_credits where ${theirs}`.execute(tx)
  for (const credit of freights.rows) byId.get(credit.purchase_id)!.carrier_credit = credit
  return purchases
}

const LIVE = sql<SqlBool>`not is_deleted`
/**
 * A purchase without a credit row is not open, and neither is one whose balance has come down to
 * 0.
 */
const OPEN = sql<SqlBool>`${LIVE} and id in (select purchase_id from purchase_credits where balance > 0)`

export const listPurchases = ({ showAll }: { showAll: boolean }): Promise<PurchaseView[]> =>
  inSnapshot((tx) => readWithCredits(tx, showAll ? LIVE : OPEN))

export const listSupplierPurchases = (supplierId: number): Promise<PurchaseView[]> =>
  readPurchases(getDataSource(), sql`${LIVE} and supplier_id = ${supplierId}`)

/** Oldest first. */
export const readSupplierPayments = (tx: Tx, purchaseId: number) =>
  tx
    .selectFrom("purchase_payments")
    .select(["id", "purchase_id", "payment_number", "payment_method", "amount", "bank_id", "bank_name"])
    .select(["source_type", "source_id", "notes", "created_by", "created_by_id", "created_at"])
    .$narrowType<{ source_type: MoneySourceType | null }>()
    .where("purchase_id", "=", purchaseId)
    .orderBy("created_at")
    .orderBy("id")
    .execute()

/** Oldest first. */
export const readFreightPayments = (tx: Tx, creditId: number) =>
  tx
    .selectFrom("carrier_payments")
    .select([
      "id",
      "amount",
      "payment_method",
      "bank_id",
      "wallet_id",
      "description",
      "created_at",
      "created_by",
    ])
    .where("carrier_credit_id", "=", creditId)
    .orderBy("created_at")
    .orderBy("id")
    .execute()

/** A purchase with all that hangs on it, archived or not. */
export const loadFullPurchase = (id: number): Promise<PurchaseView> =>
  inSnapshot(async (tx) => {
    // The condition leaves out `LIVE`, which is why archived purchases are found here too.
    const [purchase] = await readWithCredits(tx, sql`id = ${id}`)
    if (!purchase) throw notFound(PURCHASE_NOT_FOUND)
    const { carrier_id, carrier_credit } = purchase
    const lines = await readLines(tx, [id])
    purchase.lines = lines.map(withIsoMoments)
    // The hash is taken over the lines as they were read, not over the converted ones already put
    // in `purchase.lines`: `revisionOf` spreads the purchase first and then sets `lines` over it.
    purchase.revision = revisionOf(purchase, lines)
    purchase.payments = (await readSupplierPayments(tx, id)).map(withIsoMoments)
    if (carrier_credit) {
      // Freight payments belong to the carrier's credit and not to the purchase, so without such a
      // credit there is nothing to read.
      carrier_credit.payments = (await readFreightPayments(tx, carrier_credit.id)).map(withIsoMoments)
    }
    if (carrier_id !== null) {
      // Only the id is asked for, so the carrier's own state plays no part. A purchase that names
      // a carrier without a row makes the whole read fail.
      purchase.carrier = await tx
        .selectFrom("carriers")
        .select(["id", "name", "identification", "phone", "email"])
        .where("id", "=", carrier_id)
        .executeTakeFirstOrThrow()
    }
    return purchase
  })

/** An archived one is not found. */
export async function getPurchase(id: number): Promise<PurchaseView> {
  const purchase = await loadFullPurchase(id)
  // The error is the same as for an unknown id, so a caller cannot tell the two apart.
  if (purchase.is_deleted) throw notFound(PURCHASE_NOT_FOUND)
  return purchase
}
