/*
 * Connects the desktop windows' channels for expenses to the same routes that REST clients use.
 * Each channel turns its arguments into a route call, and access is decided by the route. Paying
 * and voiding go through moveMoney, which also tells the windows to refresh the register.
 */
import type { PaymentSources } from "../../../common/treasury/payment-sources.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import {
  ask,
  askOrThrow,
  handleByRoute,
  type RouteCall,
  routeCall,
} from "../../service-access/bridge/route-calls.ts"
import { notifyCashRegisterUpdate } from "../register/register-updates.ts"
import { expenses } from "./expenses.routes.ts"

/** The server tells only its own windows that a register moved. */
async function moveMoney<Payload>(channel: string, call: RouteCall): Promise<Payload> {
  // A refused call throws here, so the windows are told only of changes that went through.
  const payload = await askOrThrow<Payload>(channel, call)
  notifyCashRegisterUpdate()
  return payload
}

export function registerExpensesController(): void {
  handleByRoute("offline:get-expenses", (search, date_from, date_to) =>
    routeCall(expenses, "GET /", { query: { search, date_from, date_to } }),
  )

  handle("offline:get-expense-payment-methods", {
    access: "by-route",
    // Uses ask and not askOrThrow: without a payload the window gets empty lists to choose from
    // instead of an error.
    run: async () => {
      const call = routeCall(expenses, "GET /payment-methods")
      const { payload } = await ask<PaymentSources>("offline:get-expense-payment-methods", call)
      return payload ?? { wallets: [], banks: [], cash_registers: [] }
    },
  })

  handle("offline:create-expense", {
    access: "by-route",
    run: ([body]) => moveMoney("offline:create-expense", routeCall(expenses, "POST /", { body })),
  })

  handle("offline:void-expense", {
    access: "by-route",
    // The channel brings only the id, so the route is given an empty body.
    run: ([id]) =>
      moveMoney("offline:void-expense", routeCall(expenses, "POST /:id/void", { params: { id }, body: {} })),
  })
}
