import type { LocalProductRecord, NormalizedProduct } from "../../../common/catalogue/products.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { lanGetOrThrow, lanPostOrThrow, lanPutOrThrow } from "../../service-access/lan/lan-client.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { CHANGES_PACKAGINGS, CREATES_PACKAGINGS } from "./catalogue.routes.ts"
import { archivePackaging, createPackaging, listPackagings, updatePackaging } from "./packagings.ts"
import { archiveProducts, setShowInPos } from "./product-actions.ts"
import { getSalesHistory } from "./product-insights.ts"
import { getProduct, listProducts } from "./product-reads.ts"
import { createProduct, updateProduct } from "./product-saves.ts"

/** What a window sends as an id becomes part of a path, so nothing but a number may pass. */
const idOf = (value: unknown): number => readId(value) ?? 0

function toLocalRecord(product: NormalizedProduct): LocalProductRecord {
  const { stock_display, category_id, category, is_purchasable, last_purchase_date, components, ...record } =
    product
  return record
}

const getItemsLocal = async () => (await listProducts()).map(toLocalRecord)

const updateItemLocal = async (id: number, payload: unknown) => ({
  success: true as const,
  ...(await updateProduct(id, payload)),
})

export function registerInventoryController() {
  handle("offline:get-items", { access: "signed-in", run: () => lanGetOrThrow("/inventory", getItemsLocal) })
  handle("offline:get-item", {
    access: "signed-in",
    run: ([id]) => lanGetOrThrow(`/inventory/${idOf(id)}`, () => getProduct(idOf(id))),
  })
  handle("offline:get-item-sales-history", {
    access: "signed-in",
    run: ([id]) => lanGetOrThrow(`/inventory/${idOf(id)}/sales-history`, () => getSalesHistory(idOf(id))),
  })
  handle("offline:create-item", {
    access: "canAccessInventory",
    run: ([payload]) => lanPostOrThrow("/inventory", payload, () => createProduct(payload)),
  })
  handle("offline:update-item", {
    access: "canAccessInventory",
    run: ([id, payload]) =>
      lanPutOrThrow(`/inventory/${idOf(id)}`, payload, () => updateItemLocal(idOf(id), payload)),
  })
  handle("offline:archive-items", {
    access: "canAccessInventory",
    run: ([ids]) => lanPutOrThrow("/inventory/archive", { ids }, () => archiveProducts({ ids })),
  })
  handle("offline:update-show-in-pos", {
    access: "canAccessInventory",
    run: ([ids, show_in_pos]) =>
      lanPutOrThrow("/inventory/show-in-pos", { ids, show_in_pos }, () => setShowInPos({ ids, show_in_pos })),
  })
}

export function registerPackagingController() {
  handle("offline:get-packagings", {
    access: "signed-in",
    run: () => lanGetOrThrow("/packagings", listPackagings),
  })
  handle("offline:create-packaging", {
    access: CREATES_PACKAGINGS,
    run: ([payload]) => lanPostOrThrow("/packagings", payload, () => createPackaging(payload)),
  })
  handle("offline:update-packaging", {
    access: CHANGES_PACKAGINGS,
    run: ([id, payload]) =>
      lanPutOrThrow(`/packagings/${idOf(id)}`, payload, () => updatePackaging(idOf(id), payload)),
  })
  handle("offline:archive-packaging", {
    access: CHANGES_PACKAGINGS,
    run: ([id]) => lanPutOrThrow(`/packagings/${idOf(id)}/archive`, {}, () => archivePackaging(idOf(id))),
  })
}
