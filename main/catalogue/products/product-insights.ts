/*
 * Answers three read-only questions about a product: how it has sold, what one supplier charged
 * for it, and how the latest purchase from each supplier compares. Sales are looked up under the
 * product's own id, while both purchase views first resolve a presentation to its base. Those two
 * build on one shared query, whose ordering decides which lines are kept. Deleted sales and
 * purchases are left out throughout.
 */
import { jsonObjectFrom } from "kysely/helpers/postgres"
import { Decimal, marginOf, roundMoney, sum } from "../../../common/amounts.ts"
import type {
  PriceComparison,
  ProductSalesHistory,
  SupplierProductHistory,
} from "../../../common/catalogue/product-histories.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { findProduct, productNotFound } from "./product-reads.ts"

/** The lines of this very product on sales that stand; notes written on them later play no part. */
export async function getSalesHistory(productId: number): Promise<ProductSalesHistory> {
  // Newest first, with the line id settling ties between lines of one ticket so that the order is
  // stable.
  const lines = await getDataSource()
    .selectFrom("sale_invoice_lines as line")
    .innerJoin("sale_invoices as ticket", "ticket.id", "line.invoice_id")
    .select(["line.id as lineId", "ticket.id as invoiceId"])
    .select(["ticket.ticket_number as ticketNumber", "ticket.sale_number as saleNumber"])
    .select(["line.quantity", "line.price", "line.total", "line.profit", "line.margin", "line.cost"])
    .select(["ticket.customer_name", "ticket.created_at"])
    .where("line.item_id", "=", productId)
    .where("ticket.ticket_type", "=", "SALE")
    .where("ticket.is_deleted", "=", false)
    .orderBy("ticket.created_at", "desc")
    .orderBy("line.id", "desc")
    .execute()
  // Lines are summed first and the total is rounded once, so rounding does not add up from line to
  // line.
  const totalSales = roundMoney(sum(lines.map((line) => line.total)))
  const totalProfit = roundMoney(sum(lines.map((line) => line.profit)))
  // The cost per unit is removed from each line and serves only the total: 2 units at 100 and 3 at
  // 50 make 350. The average margin is that of the two totals, not the mean of the lines' margins.
  // A ticket with two lines of the product counts twice in timesInvoiced.
  return {
    sales: lines.map(({ cost: _cost, customer_name, created_at, ...line }) => ({
      ...line,
      customerName: customer_name || FINAL_CONSUMER,
      invoiceDate: created_at.toISOString(),
    })),
    summary: {
      timesInvoiced: lines.length,
      totalQuantity: sum(lines.map((line) => line.quantity)).toNumber(),
      totalSales,
      totalCost: roundMoney(sum(lines.map((line) => new Decimal(line.cost).times(line.quantity)))),
      totalProfit,
      averageMargin: marginOf(totalProfit, totalSales),
    },
  }
}

/** Purchases name bases only, so a presentation's purchases are its base's. */
async function findPurchasedId(productId: number): Promise<number> {
  // One step up is enough, because a parent is itself a base and has no parent of its own.
  const product = await findProduct(getDataSource(), productId)
  if (!product) throw productNotFound()
  return product.parent_id ?? product.id
}

/**
 * Returns an unexecuted query for the callers to extend. The supplier must stay the first sort
 * key, since PostgreSQL requires DISTINCT ON columns to lead the ordering. The keys after it put
 * the newest purchase first, which makes it the line that survives for each supplier.
 */
const purchasedLines = (productId: number) =>
  getDataSource()
    .selectFrom("purchase_lines as line")
    .innerJoin("purchases as purchase", "purchase.id", "line.purchase_id")
    .select(["line.purchase_id", "purchase.purchase_number", "purchase.invoice_date"])
    .select(["line.packaging_name", "line.packaging_qty", "line.unit_price", "line.packaging_price"])
    .where("line.product_id", "=", productId)
    .where("purchase.is_deleted", "=", false)
    .orderBy("line.supplier_id")
    .orderBy("purchase.invoice_date", "desc")
    .orderBy("purchase.created_at", "desc")
    .orderBy("line.id", "desc")

/**
 * With a single supplier selected, the shared ordering is newest first, so the limit cuts off the
 * oldest lines.
 */
const SUPPLIER_HISTORY_LENGTH = 10

export async function getSupplierHistory(
  productId: number,
  supplierId: number,
): Promise<SupplierProductHistory> {
  const lines = await purchasedLines(await findPurchasedId(productId))
    .select(["line.id as line_id", "line.subtotal as line_subtotal", "line.total as line_total"])
    .select([
      "purchase.invoice_number",
      "purchase.total as purchase_total",
      "purchase.status as purchase_status",
    ])
    .where("line.supplier_id", "=", supplierId)
    .limit(SUPPLIER_HISTORY_LENGTH)
    .execute()
  return { history: lines.map(withIsoMoments) }
}

export async function getPriceComparison(productId: number): Promise<PriceComparison> {
  // Resolved before the two queries because both need it. An unknown product is refused here,
  // before either of them starts.
  const purchasedId = await findPurchasedId(productId)
  // The packaging is nested as a JSON object in the same query, and is null for a product without
  // one.
  const [product, latestLines] = await Promise.all([
    getDataSource()
      .selectFrom("products")
      .select(["id", "name", "sku_code"])
      .select((product) =>
        jsonObjectFrom(
          product
            .selectFrom("packagings")
            .select(["id", "name", "value"])
            .whereRef("id", "=", "packaging_id"),
        ).as("packaging"),
      )
      .where("id", "=", purchasedId)
      .executeTakeFirstOrThrow(),
    purchasedLines(purchasedId)
      .innerJoin("suppliers", "suppliers.id", "line.supplier_id")
      .select(["line.supplier_id", "suppliers.legal_name as supplier_name"])
      .distinctOn("line.supplier_id")
      .execute(),
  ])
  // If product 8 is a presentation of 5, the reply describes 5, with requested_product_id 8 and
  // resolved_to_parent true. Suppliers that never sold the product do not appear.
  return {
    product,
    requested_product_id: productId,
    resolved_to_parent: purchasedId !== productId,
    suppliers: latestLines.map(withIsoMoments),
  }
}
