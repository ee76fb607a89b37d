import type { CashRegisterBalanceReply, CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { ask, routeCall } from "../../service-access/bridge/route-calls.ts"
import { cashRegister } from "./cash-register.routes.ts"
import { notifyCashRegisterUpdate } from "./register-updates.ts"

const UNKNOWN_FAILURE = "Error desconocido"

/** The acting user's own register, as the till shows it. */
export function registerCashRegisterChannels(): void {
  handle("cashRegister:getBalance", {
    access: "by-route",
    run: async () => {
      const call = routeCall(cashRegister, "GET /balance")
      const { payload, error } = await ask<Partial<CashRegisterBalanceReply>>("cashRegister:getBalance", call)
      return {
        ...(payload ? { success: true } : { success: false, message: error || UNKNOWN_FAILURE }),
        balance: payload?.balance ?? 0,
        baseAmount: payload?.baseAmount ?? 0,
        updatedAt: payload?.updatedAt ?? null,
      }
    },
  })

  handle("cashRegister:getLogs", {
    access: "by-route",
    run: async ([limit]) => {
      const call = routeCall(cashRegister, "GET /logs", { query: { limit: limit ?? 50 } })
      const logs = await ask<CashRegisterLogRow[] | null>("cashRegister:getLogs", call)
      return logs.success
        ? { success: true as const, logs: logs.payload ?? [] }
        : { success: false as const, logs: [], message: logs.error || UNKNOWN_FAILURE }
    },
  })

  handle("cashRegister:adjust", {
    access: "by-route",
    run: async ([{ target_balance, reason, seen_balance }]) => {
      const body = { target_balance, reason, seen_balance }
      const call = routeCall(cashRegister, "POST /adjust", { body })
      const { success, error, code } = await ask("cashRegister:adjust", call)
      if (!success) return { success, message: error || "No se pudo ajustar el saldo de la caja", code }
      notifyCashRegisterUpdate()
      return { success }
    },
  })
}
