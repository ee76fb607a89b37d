/*
 * Serves the e-mail alert settings from one object in memory and switches single alerts on or off.
 */
import { z } from "zod"
import type { EmailAlertSettings } from "../../../../../common/access/app-settings.ts"
import { Refusal } from "../../refusal.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/** The e-mails about the business that its administrator can have. */
export default function emailAlerts(cloud: Cloud) {
  const state: EmailAlertSettings = {
    recipientEmail: "administracion@tienda.co",
    alerts: [{ type: "CREDIT_DUE_TODAY", enabled: false }],
  }
  cloud.route("GET /email-alerts", () => state)
  cloud.route("PUT /email-alerts/:type", ({ params, body }) => {
    const alert = state.alerts.find(({ type }) => type === params.type)
    if (!alert) throw new Refusal(404, "Alerta no encontrada")
    // Changes the alert inside `state`, so the next read shows it. Only `enabled` is taken from
    // the body; the type comes from the path.
    return Object.assign(alert, strictly(body, { enabled: z.boolean() }))
  })
  return state
}
