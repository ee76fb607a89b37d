/*
 * Checks the wording of two badges through the plain functions behind them, so neither a query nor
 * a rendered screen is needed.
 */
import { expect, it } from "vitest"
import type { RuntimeModeInfo } from "../../../common/machine/app-mode.ts"
import { resolveBadge } from "./daily-health-badge.tsx"
import { describeMode } from "./runtime-mode-badge.tsx"

const client = {
  mode: "client",
  serverUrl: "http://192.168.1.5:3800",
  serverHostname: null,
  connected: true,
} as const

// A mode of null gives no badge at all, hence the undefined label. Host names are trimmed, and an
// address that is no URL is shown as it stands.
it.each<[RuntimeModeInfo, string | undefined]>([
  [{ mode: null }, undefined],
  [{ mode: "server", connectedClients: 0 }, "Servidor · 0 clientes"],
  [{ mode: "server", connectedClients: 1 }, "Servidor · 1 cliente"],
  [{ ...client, serverHostname: " caja-1 " }, "Cliente · caja-1"],
  [client, "Cliente · 192.168.1.5"],
  [{ ...client, serverUrl: "la caja" }, "Cliente · la caja"],
  [{ ...client, serverUrl: null }, "Cliente · Desconocido"],
  [{ ...client, connected: false }, "Cliente · Desconectado"],
  [{ mode: "cloud", apiUrl: "", status: "connected" }, "Cloud"],
  [{ mode: "cloud", apiUrl: "", status: "offline" }, "Cloud · Sin internet"],
  [{ mode: "cloud", apiUrl: "", status: "unreachable" }, "Cloud · Desconectado"],
])("tells the mode %j as %s", (info, label) => {
  expect(describeMode(info)?.label).toBe(label)
})

// The rows stand at the edges: 1 is already good and 0.4 already due, while 0.3999 is bad. A loss
// widens the gap: 100_000 - (-20_000) makes 120_000.
it.each([
  [1, 100_000, "¡Meta lograda! +$ 0", "is-good"],
  [0.4, 40_000, "Acercándose · faltan $ 60.000", "is-due"],
  [0.3999, 39_990, "Día en rojo · -$ 60.010 faltante", "is-bad"],
  [-0.2, -20_000, "Día en rojo · -$ 120.000 faltante", "is-bad"],
])("tells a day at %d of its goal", (progress, profit, label, tone) => {
  const badge = resolveBadge(progress, 100_000, profit)
  expect({ ...badge, label: badge.label.replaceAll("\u00a0", " ") }).toMatchObject({ label, tone })
})
