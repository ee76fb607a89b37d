/*
 * Answers the bridge channels for banks, wallets, their movements and transfers by calling the
 * REST resources of the same accounts. The simple channels only map their arguments to a path,
 * query or body. The two registered with `handle` also shape the reply themselves, and a completed
 * transfer is announced to listeners.
 */
import type { TransferDestination } from "../../../common/treasury/cash-close.ts"
import { getCurrentUserOrNull } from "../../identity/acting-user.ts"
import { broadcast, handle } from "../../service-access/bridge/channels.ts"
import { ask, handleByRoute, routeCall } from "../../service-access/bridge/route-calls.ts"
import { isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import { askTransfer } from "../register/transfer-reply.ts"
import { accounts, banks, financialMovements, wallets } from "./bank-accounts.routes.ts"

export function registerAccountController(): void {
  for (const [kind, routes] of [
    ["bank", banks],
    ["wallet", wallets],
  ] as const) {
    // With kind "bank" the three names become `offline:get-banks`, `offline:create-bank` and
    // `offline:update-bank`; only the list takes the plural.
    handleByRoute(`offline:get-${kind}s`, () => routeCall(routes, "GET /"))
    handleByRoute(`offline:create-${kind}`, (body) => routeCall(routes, "POST /", { body }))
    handleByRoute(`offline:update-${kind}`, (id, body) =>
      routeCall(routes, "PUT /:id", { params: { id }, body }),
    )
  }

  handleByRoute("offline:get-movements", (account_type, account_id) =>
    routeCall(financialMovements, "GET /", { query: { account_type, account_id } }),
  )

  handle("offline-account:get-transfer-destinations", {
    access: "by-route",
    run: async ([sourceType, sourceId]) => {
      const { success, payload, error } = await ask<{ destinations?: TransferDestination[] } | null>(
        "offline-account:get-transfer-destinations",
        routeCall(accounts, "GET /transfer-destinations", { query: { sourceType, sourceId } }),
      )
      // A refused call may carry no payload, so the list falls back to empty; `success` tells a
      // failure from an account without destinations.
      return { success, message: error, destinations: payload?.destinations ?? [] }
    },
  })

  handle("offline-account:transfer", {
    access: "by-route",
    run: async ([body]) => {
      // A till of another server has no acting user of its own: that server asks for the token.
      if (!isRemoteMode() && !getCurrentUserOrNull())
        return { success: false, message: "Usuario no autenticado" }
      const call = routeCall(accounts, "POST /transfer", { body })
      const reply = await askTransfer("offline-account:transfer", call, "Error al procesar el traslado")
      // Announced only after success, since a refused transfer has left no balance to reload.
      if (reply.success) broadcast("accounts:updated")
      return reply
    },
  })
}
