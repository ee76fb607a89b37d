/*
 * Describes the requests and events for products, their packagings and the two forms that edit
 * them. The form entries carry a mode and perhaps an id, and the unnamed list below carries the
 * reads and writes of the records themselves. A form's message therefore says what to open, and
 * the record travels on another channel.
 */
import type { ProductSalesHistory } from "../../common/catalogue/product-histories.ts"
import type {
  PackagingPayload,
  ProductCreateReply,
  ProductPayload,
  ProductUpdateReply,
} from "../../common/catalogue/product-requests.ts"
import type { LocalProductRecord, NormalizedProduct, PackagingRow } from "../../common/catalogue/products.ts"
import { event, type Open, request, takes } from "../lines.ts"

/**
 * The type does not tie the id to the mode: `{ mode: "edit" }` compiles, so a receiver cannot
 * infer an id from the mode.
 */
type InventoryForm = { mode: "create" | "edit" | "convert"; editId?: number | null }
type ProductForm = { mode: "create" | "edit"; productId?: number | null }

export const catalogueMethods = {
  inventoryForm: {
    openWindow: request("inventory-form:open-window", takes<Open<InventoryForm>>),
    switchToInApp: request("inventory-form:switch-to-in-app", takes<Open<InventoryForm>>),
    onOpenInApp: event("inventory-form:open-in-app", takes<(message: InventoryForm) => void>),
  },

  productForm: {
    openWindow: request("product-form:open-window", takes<Open<ProductForm>>),
    switchToInApp: request("product-form:switch-to-in-app", takes<Open<ProductForm>>),
    onOpenInApp: event("product-form:open-in-app", takes<(message: ProductForm) => void>),
  },
}

/**
 * In the reply to an update `success` is either absent or true, so testing it for truth would take
 * a valid reply without it for a failure. Items are archived by list and answered with a count, a
 * packaging by one id.
 */
export const catalogueRawChannels = [
  request("offline:get-items", takes<() => LocalProductRecord[]>),
  request("offline:get-item", takes<(id: number) => NormalizedProduct>),
  request("offline:create-item", takes<(payload: ProductPayload) => ProductCreateReply>),
  request(
    "offline:update-item",
    takes<(id: number, payload: ProductPayload) => ProductUpdateReply & { success?: true }>,
  ),
  request("offline:archive-items", takes<(ids: number[]) => { archived: number }>),
  request(
    "offline:update-show-in-pos",
    takes<(ids: number[], shown: boolean) => { updated: number; show_in_pos: boolean }>,
  ),
  request("offline:get-item-sales-history", takes<(id: number) => ProductSalesHistory>),
  request("offline:get-packagings", takes<() => PackagingRow[]>),
  request("offline:create-packaging", takes<(payload: PackagingPayload) => PackagingRow>),
  request("offline:update-packaging", takes<(id: number, payload: PackagingPayload) => PackagingRow>),
  request("offline:archive-packaging", takes<(id: number) => { archived: true }>),
]
