/*
 * Serves the till's data and its cash transfer over bridge channels, each of which passes its call
 * on to a route of `posData`. Two channels hand the call over as it is, and the others reshape the
 * reply into the form that their caller expects.
 */
import type { CashDestinations } from "../../../common/treasury/cash-close.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { ask, handleByRoute, routeCall } from "../../service-access/bridge/route-calls.ts"
import { askTransfer } from "../../treasury/register/transfer-reply.ts"
import { posData } from "./pos-data.routes.ts"

const UNKNOWN_FAILURE = "Error desconocido"

export function registerPOSDataController(): void {
  handleByRoute("offline:get-pos-items", () => routeCall(posData, "GET /items"))
  handleByRoute("offline:get-pos-customers", () => routeCall(posData, "GET /customers"))

  handle("offline:get-pos-payment-banks", {
    access: "by-route",
    run: async () => {
      const call = routeCall(posData, "GET /payment-banks")
      // Without a payload the answer is an empty list, so this channel reports no error to its
      // caller.
      return (await ask<PosPaymentBank[]>("offline:get-pos-payment-banks", call)).payload ?? []
    },
  })

  handle("offline:get-transfer-destinations", {
    access: "by-route",
    run: async () => {
      // The source is fixed to the caller's own register, which is thereby left out of the
      // destinations.
      const call = routeCall(posData, "GET /transfer-destinations", { query: { from: "own" } })
      const { payload, error } = await ask<CashDestinations>("offline:get-transfer-destinations", call)
      // `||` and not `??`, so that an empty error text is replaced as well.
      if (!payload) return { success: false, message: error || UNKNOWN_FAILURE }
      // The destinations lie beside `success` and not under a key of their own.
      return { success: true, ...payload }
    },
  })

  handle("offline:transfer-cash", {
    access: "by-route",
    run: ([body]) =>
      askTransfer(
        "offline:transfer-cash",
        routeCall(posData, "POST /transfer-cash", { body }),
        UNKNOWN_FAILURE,
      ),
  })
}
