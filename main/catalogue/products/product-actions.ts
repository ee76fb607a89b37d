/*
 * Creates a product from the few fields a purchase has at hand, and sets the archived and till
 * flags on a selection of products. Each entry point parses its body first and then writes in one
 * transaction. The flag changes lock the chosen rows before updating them through a shared helper,
 * and archiving also checks the combos in between, an order that must be kept.
 */
import { sql } from "kysely"
import { z } from "zod"
import { roundMoney } from "../../../common/amounts.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRows } from "../../database/row-locks.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { idField, nameField, parseBody, referenceField } from "../../service-access/rest/request-values.ts"
import { assertNotUsedInActiveCombos } from "./combo-recipes.ts"
import { costField, productTexts, salePriceField } from "./product-fields.ts"
import { getProduct } from "./product-reads.ts"
import { createProductWithPrices, plainProduct } from "./product-writer.ts"

const quickProduct = z.object({
  name: nameField,
  cost: costField.transform(roundMoney),
  packaging_id: referenceField("Empaque no encontrado."),
  bar_code: productTexts.bar_code,
  sale_price: salePriceField.nullish(),
})

/** For a purchase that names something new: it can be bought at once, and is for sale once it has a price. */
export async function createQuickProduct(body: unknown): Promise<NormalizedProduct> {
  const { name, cost, sale_price, ...rest } = parseBody(quickProduct, body)
  // The parsed packaging and bar code override what plainProduct sets. A sale price of 0 counts as
  // none, so such a product stays off the till.
  const values = {
    ...plainProduct(name, cost),
    ...rest,
    show_in_pos: Boolean(sale_price),
    is_purchasable: true,
  }
  const user = getCurrentUser()
  // The product gets a price level even without a sale price: a cost of 2500 gives a level of
  // 2500, with no profit.
  const { id } = await inTransaction((tx) =>
    createProductWithPrices(tx, values, [{ sale_price: sale_price || cost }], user),
  )
  // Read only after the transaction has committed, since getProduct is not handed its connection.
  return getProduct(id)
}

const selection = z.object({ ids: z.array(idField("Producto inválido"), "ids debe ser un arreglo.") })
const tillFlag = selection.extend({ show_in_pos: z.boolean("show_in_pos debe ser verdadero o falso.") })

/**
 * The count is of rows matched, so unknown ids add nothing and a repeated id counts once. It
 * arrives as a bigint, which JSON cannot carry, hence the conversion.
 */
async function setFlag(tx: Tx, ids: number[], flag: { archived: true } | { show_in_pos: boolean }) {
  const { numUpdatedRows } = await tx
    .updateTable("products")
    .set({ ...flag, updated_at: sql`now()` })
    .where("id", "=", sql<number>`any(${ids})`)
    .executeTakeFirstOrThrow()
  return Number(numUpdatedRows)
}

/** All or none. */
export async function archiveProducts(body: unknown): Promise<{ archived: number }> {
  const { ids } = parseBody(selection, body)
  return inTransaction(async (tx) => {
    // Under their locks no recipe can take one of them up between the check and the change.
    await lockRows(tx, "products", ids)
    // Throws before anything is written, so one product in use keeps the whole selection
    // unarchived.
    await assertNotUsedInActiveCombos(tx, ids, "archivar")
    return { archived: await setFlag(tx, ids, { archived: true }) }
  })
}

export async function setShowInPos(body: unknown): Promise<{ updated: number; show_in_pos: boolean }> {
  const { ids, show_in_pos } = parseBody(tillFlag, body)
  return inTransaction(async (tx) => {
    // Takes the same row locks as archiving, so requests over the same products wait for each
    // other.
    await lockRows(tx, "products", ids)
    return { updated: await setFlag(tx, ids, { show_in_pos }), show_in_pos }
  })
}
