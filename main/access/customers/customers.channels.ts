import { BusinessError } from "../../../common/business-error.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { lanGet, lanGetOrThrow, lanPostOrThrow, lanPutOrThrow } from "../../service-access/lan/lan-client.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { getCustomerAnalytics } from "./customer-analytics.ts"
import { getCustomerProductHistory, getCustomerSalesHistory } from "./customer-histories.ts"
import { CUSTOMER_CHANGES } from "./customers.routes.ts"
import { createCustomer, getCustomer, listCustomers, updateCustomer } from "./customers.ts"

/** Only a number ever becomes part of the path that a till sends on. */
const ofCustomer =
  <Rest extends unknown[], Reply>(run: (path: string, id: number, ...rest: Rest) => Reply) =>
  ([sent, ...rest]: [number, ...Rest]) => {
    const id = readId(sent) ?? 0
    return run(`/customers/${id}`, id, ...rest)
  }

async function findCustomer(path: string, id: number) {
  const { success, payload, error } = await lanGet(path, () => getCustomer(id))
  if (success || /no encontrado|not found/i.test(error ?? "")) return payload
  console.error("[offline:get-customer]", error)
  throw new BusinessError(error || "Error obteniendo cliente")
}

export function registerCustomerController() {
  handle("offline:create-customer", {
    access: CUSTOMER_CHANGES,
    run: ([fields]) => lanPostOrThrow("/customers", fields, () => createCustomer(fields)),
  })
  handle("offline:update-customer", {
    access: CUSTOMER_CHANGES,
    run: ofCustomer((path, id, fields) => lanPutOrThrow(path, fields, () => updateCustomer(id, fields))),
  })
  handle("offline:get-customer", { access: "signed-in", run: ofCustomer(findCustomer) })
  handle("offline:get-customers", {
    access: "signed-in",
    run: () => lanGetOrThrow("/customers", listCustomers),
  })
  handle("offline:get-customers-analytic", {
    access: "signed-in",
    run: () => lanGetOrThrow("/customers/analytics", getCustomerAnalytics),
  })
  handle("offline:get-customer-sales-history", {
    access: "signed-in",
    run: ofCustomer((path, id) => lanGetOrThrow(`${path}/sales-history`, () => getCustomerSalesHistory(id))),
  })
  handle("offline:get-customer-product-history", {
    access: "signed-in",
    run: ofCustomer(async (path, id) => {
      const { lines } = await lanGetOrThrow(`${path}/product-history`, () => getCustomerProductHistory(id))
      return { success: true, lines }
    }),
  })
}
