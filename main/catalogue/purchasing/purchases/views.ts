import { type Expression, type SqlBool, sql } from "kysely"
import { notFound } from "../../../../common/business-error.ts"
import type { MoneySourceType } from "../../../../common/enumerations.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import type { Tx } from "../../../database/data-source.ts"
import { isoTextOf, withIsoMoments } from "../../../database/iso-moments.ts"
import { inSnapshot } from "../../../database/transaction.ts"
import { readLines } from "./lines.ts"

export const PURCHASE_NOT_FOUND = "Compra no encontrada"

type Condition = Expression<SqlBool>

/** The list has no end, so its moments come as they travel instead of passing through a Date each. */
const isoText = <Column extends string>(table: string, column: Column) =>
  isoTextOf(sql.ref(`${table}.${column}`)).as(column)

const stampsOf = (table: string) => [isoText(table, "created_at"), isoText(table, "updated_at")] as const

/** The purchases alone, newest first. */
async function readPurchases(tx: Tx, condition: Condition): Promise<PurchaseView[]> {
  const rows = await tx
    .selectFrom("purchases")
    .select([
      "id",
      "purchase_number",
      "supplier_id",
      "supplier_name",
      "subtotal",
      "iva_total",
      "total",
      "notes",
    ])
    .select(["status", "carrier_name", "carrier_id", "transport_cost", "total_kilos", "received_by"])
    .select([isoText("purchases", "received_at"), isoText("purchases", "invoice_date")])
    .select(["invoice_number", "created_by", "is_deleted", ...stampsOf("purchases")])
    .where(condition)
    .orderBy("purchases.created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  return rows.map((row) =>
    Object.assign(row, { lines: [], credit: null, payments: [], carrier: null, carrier_credit: null }),
  )
}

/** The purchases with what each owes its supplier and its carrier: three queries, however many they are. */
async function readWithCredits(tx: Tx, condition: Condition): Promise<PurchaseView[]> {
  const purchases = await readPurchases(tx, condition)
  const byId = new Map(purchases.map((purchase) => [purchase.id, purchase]))
  const ids = tx.selectFrom("purchases").select("id").where(condition)
  const credits = await tx
    .selectFrom("purchase_credits as credit")
    .select(["id", "purchase_id", "total_amount", "paid_amount", "balance", "status", ...stampsOf("credit")])
    .where("purchase_id", "in", ids)
    .execute()
  for (const credit of credits) byId.get(credit.purchase_id)!.credit = credit
  const freights = await tx
    .selectFrom("carrier_credits as credit")
    .select([
      "id",
      "purchase_id",
      "carrier_id",
      "total",
      "paid_amount",
      "balance",
      "status",
      ...stampsOf("credit"),
    ])
    .where("purchase_id", "in", ids)
    .execute()
  for (const freight of freights) byId.get(freight.purchase_id)!.carrier_credit = { ...freight, payments: [] }
  return purchases
}

const LIVE = sql<SqlBool>`not purchases.is_deleted`
const OPEN = sql<SqlBool>`${LIVE} and purchases.id in (select purchase_id from purchase_credits where balance > 0)`

export const listPurchases = ({ showAll }: { showAll: boolean }): Promise<PurchaseView[]> =>
  inSnapshot((tx) => readWithCredits(tx, showAll ? LIVE : OPEN))

export const listSupplierPurchases = (supplierId: number): Promise<PurchaseView[]> =>
  inSnapshot((tx) => readPurchases(tx, sql`${LIVE} and supplier_id = ${supplierId}`))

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
    const [purchase] = await readWithCredits(tx, sql`purchases.id = ${id}`)
    if (!purchase) throw notFound(PURCHASE_NOT_FOUND)
    const { carrier_id, carrier_credit } = purchase
    purchase.lines = (await readLines(tx, [id])).map(withIsoMoments)
    purchase.payments = (await readSupplierPayments(tx, id)).map(withIsoMoments)
    if (carrier_credit) {
      carrier_credit.payments = (await readFreightPayments(tx, carrier_credit.id)).map(withIsoMoments)
    }
    if (carrier_id !== null) {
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
  if (purchase.is_deleted) throw notFound(PURCHASE_NOT_FOUND)
  return purchase
}
