/*
 * Exposes the customer routes to the windows as channels. Most of them only turn their arguments
 * into a route call and pass its result on. Two unpack the reply themselves because their callers
 * get another shape: one answers a customer that is not found without an error, the other adds a
 * success flag to the lines.
 */
import type { CustomerProductHistory, CustomerRecord } from "../../../common/access/customers.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { ask, askOrThrow, handleByRoute, routeCall } from "../../service-access/bridge/route-calls.ts"
import { customers } from "./customers.routes.ts"

export function registerCustomerController() {
  handleByRoute("offline:create-customer", (body) => routeCall(customers, "POST /", { body }))
  handleByRoute("offline:update-customer", (id, body) =>
    routeCall(customers, "PUT /:id", { params: { id }, body }),
  )
  handleByRoute("offline:get-customers", () => routeCall(customers, "GET /"))
  handleByRoute("offline:get-customers-analytic", () => routeCall(customers, "GET /analytics"))
  handleByRoute("offline:get-customer-sales-history", (id) =>
    routeCall(customers, "GET /:id/sales-history", { params: { id } }),
  )

  handle("offline:get-customer", {
    access: "by-route",
    run: async ([id]) => {
      const call = routeCall(customers, "GET /:id", { params: { id } })
      // Uses ask and not askOrThrow, because the failed reply has to be inspected before deciding
      // whether to throw.
      const { success, payload, error } = await ask<CustomerRecord>("offline:get-customer", call)
      // A missing customer is recognised by the wording of the error, in Spanish or English, so
      // rewording that message would turn this quiet answer into a thrown error.
      if (success || /no encontrado|not found/i.test(error ?? "")) return payload
      throw new BusinessError(error || "Error obteniendo cliente")
    },
  })

  handle("offline:get-customer-product-history", {
    access: "by-route",
    run: async ([id]) => {
      const call = routeCall(customers, "GET /:id/product-history", { params: { id } })
      // A failed call throws here, so the success flag below is only ever sent with lines.
      const { lines } = await askOrThrow<CustomerProductHistory>("offline:get-customer-product-history", call)
      return { success: true, lines }
    },
  })
}
