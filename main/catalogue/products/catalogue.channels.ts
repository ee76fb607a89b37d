/*
 * Connects the offline channels to the inventory and packaging routes, so that both entrances
 * share one set of rules. Most channels only rearrange their arguments into a route call. Two do
 * more: the item list is trimmed to the local record, and an item update first reads the stored
 * product to complete the body. Access is left to the routes.
 */
import type { ProductUpdateReply } from "../../../common/catalogue/product-requests.ts"
import type { LocalProductRecord, NormalizedProduct } from "../../../common/catalogue/products.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { askOrThrow, handleByRoute, routeCall } from "../../service-access/bridge/route-calls.ts"
import { inventory, packagings } from "./catalogue.routes.ts"

/**
 * Names the fields to drop and keeps the rest, so a field added to NormalizedProduct reaches the
 * local records unless it is listed here too.
 */
function toLocalRecord(product: NormalizedProduct): LocalProductRecord {
  const { stock_display, category_id, category, is_purchasable, last_purchase_date, components, ...record } =
    product
  return record
}

export function registerInventoryController() {
  handle("offline:get-items", {
    access: "by-route",
    run: async () => {
      const products = await askOrThrow<NormalizedProduct[]>(
        "offline:get-items",
        routeCall(inventory, "GET /"),
      )
      return products.map(toLocalRecord)
    },
  })
  handle("offline:update-item", {
    access: "by-route",
    run: async ([id, body]) => {
      const read = routeCall(inventory, "GET /:id", { params: { id } })
      // Read before writing: an unknown id already fails here, and the write is never tried.
      const stored = await askOrThrow<NormalizedProduct>("offline:update-item", read)
      // The listed records have neither, so who sends one back has not emptied them.
      const { category_id, is_purchasable } = stored
      // The body is spread last, so a key it holds wins, even as null. With true stored and no
      // is_purchasable sent, true is written back; with false sent, false is written.
      const call = routeCall(inventory, "PUT /:id", {
        params: { id },
        body: { category_id, is_purchasable, ...body },
      })
      return {
        success: true as const,
        ...(await askOrThrow<ProductUpdateReply>("offline:update-item", call)),
      }
    },
  })
  handleByRoute("offline:get-item", (id) => routeCall(inventory, "GET /:id", { params: { id } }))
  handleByRoute("offline:get-item-sales-history", (id) =>
    routeCall(inventory, "GET /:id/sales-history", { params: { id } }),
  )
  handleByRoute("offline:create-item", (body) => routeCall(inventory, "POST /", { body }))
  // The bare list of ids is wrapped in an object, the body shape that the route takes.
  handleByRoute("offline:archive-items", (ids) => routeCall(inventory, "PUT /archive", { body: { ids } }))
  handleByRoute("offline:update-show-in-pos", (ids, show_in_pos) =>
    routeCall(inventory, "PUT /show-in-pos", { body: { ids, show_in_pos } }),
  )
}

export function registerPackagingController() {
  handleByRoute("offline:get-packagings", () => routeCall(packagings, "GET /"))
  handleByRoute("offline:create-packaging", (body) => routeCall(packagings, "POST /", { body }))
  handleByRoute("offline:update-packaging", (id, body) =>
    routeCall(packagings, "PUT /:id", { params: { id }, body }),
  )
  handleByRoute("offline:archive-packaging", (id) =>
    routeCall(packagings, "PUT /:id/archive", { params: { id }, body: {} }),
  )
}
