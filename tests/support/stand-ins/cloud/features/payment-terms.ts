/*
 * Keeps the last day to pay each purchase in memory and adds it to the purchases that the server
 * answers with. One wrapper covers reads and changes alike: it checks a term in the body, lets the
 * server work, stores the term and then decorates the answer. A separate route changes the term
 * alone, and another reads the latest cost of each product from the database. The map of terms is
 * handed out for other features to read.
 */
import { z } from "zod"
import { type DayText, readDay } from "../../../../../common/business-day.ts"
import type { PurchaseView } from "../../../../../common/purchasing/purchases.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import type { Cloud } from "../cloud.ts"
import { type CloudRequest, type Signature, strictly } from "../request.ts"

/**
 * Null is a valid term and means that there is none, which differs from leaving the field out.
 */
const TERM = z.string().refine(readDay).nullable()

const READS: Signature[] = ["GET /purchases", "GET /purchases/:id", "GET /purchases/by-supplier/:supplierId"]
const CHANGES: Signature[] = [
  "POST /purchases",
  "PUT /purchases/:id",
  "PUT /purchases/:id/receive",
  "PUT /purchases/:id/archive",
  "POST /purchases/:id/payments",
]

/** By when each purchase is to be paid, and what its goods cost the last time. */
export default function paymentTerms(cloud: Cloud) {
  /** The last day of the term, by purchase. */
  const terms = new Map<number, DayText | null>()
  // The day becomes its last minute at a fixed offset: "2025-03-10" gives
  // "2025-03-10T23:59:00-05:00". An unknown purchase and one with a null term both get null.
  const withTerm = (purchase: PurchaseView): PurchaseView => {
    const day = terms.get(purchase.id)
    return { ...purchase, payment_due_at: day ? `${day}T23:59:00-05:00` : null }
  }

  for (const signature of [...READS, ...CHANGES]) {
    cloud.around<PurchaseView | PurchaseView[]>(signature, async ({ body }, next) => {
      // Read before `next`, so a term that is not valid stops the request before the purchase is
      // saved.
      const term = readTerm(body)
      const answer = await next()
      if (Array.isArray(answer)) return answer.map(withTerm)
      // Stored only now because a new purchase has no id until the server answers. A null term
      // does overwrite the old one.
      if (term !== undefined) terms.set(answer.id, term)
      return withTerm(answer)
    })
  }

  cloud.route(
    "PATCH /purchases/:id/payment-due",
    async ({ params, body, ask }) => {
      const { payment_due_date } = strictly(body, { payment_due_date: TERM })
      // Asking first means that a purchase the server refuses gets no term. It was read before the
      // change, so `withTerm` has to be applied again below.
      const purchase = await ask<PurchaseView>(`GET /purchases/${params.id}`)
      terms.set(purchase.id, payment_due_date)
      return withTerm(purchase)
    },
    { access: "canAccessPurchase" },
  )

  cloud.route(
    "GET /purchases/last-costs",
    () =>
      getDataSource()
        .selectFrom("purchase_lines")
        .distinctOn("product_id")
        .select(["product_id", "packaging_price", "packaging_value"])
        .orderBy("product_id")
        .orderBy("id", "desc")
        .execute(),
    { access: "canAccessPurchase" },
  )
  return { terms }
}

/** A purchase that is saved without a term keeps the one it has. */
const readTerm = ({ payment_due_date: term }: CloudRequest["body"]) =>
  term === undefined ? undefined : strictly({ term }, { term: TERM }).term
