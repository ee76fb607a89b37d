/*
 * Refuses a transfer without a usable amount, sends the others down their channel and turns the
 * outcome into a reply for the window.
 */
import type { ActionReply } from "../../../bridge/lines.ts"
import { readAmount } from "../../../common/amounts.ts"
import { ask, type RouteCall } from "../../service-access/bridge/route-calls.ts"
import { notifyCashRegisterUpdate } from "./register-updates.ts"

/** Makes a transfer for a window, and tells every window once the money has moved. */
export async function askTransfer(channel: string, call: RouteCall, failure: string): Promise<ActionReply> {
  // The body may be missing altogether. Whatever `readAmount` answers with zero or nothing ends
  // here, before the channel is asked.
  if (!readAmount((call.body as { amount?: unknown } | undefined)?.amount)) {
    return { success: false, message: "El monto debe ser mayor a cero" }
  }
  const { success, payload, error } = await ask<{ message?: string } | null>(channel, call)
  if (!success) return { success, message: error || failure }
  notifyCashRegisterUpdate()
  return { success, message: payload?.message || "Traslado completado exitosamente" }
}
