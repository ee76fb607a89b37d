import { hostname } from "node:os"
import { invalidInput } from "../../common/business-error.ts"
import type { SystemInfo } from "../../common/machine/connection.ts"
import { handle, listen } from "../service-access/bridge/channels.ts"
import { currentDestination } from "../service-access/lan/lan-client.ts"
import { exchange, type HttpMethod } from "../service-access/lan/lan-request.ts"
import { getAllLanIpv4s } from "../service-access/machine/lan-address.ts"
import { getAppMode } from "../service-access/machine/machine-settings.ts"
import { createCustomerSalesHistoryWindow } from "./windows/child-windows.ts"

export function registerAppController(): void {
  handle("api:is-offline", { access: "public", run: () => false as const })
  handle("cloud:change", {
    access: "public",
    run: ([method, path, body]) => changeInCloud(method, path, body),
  })
  handle("app:get-system-info", { access: "public", run: describeSystem })
  listen("open-customer-sales-history", {
    access: "signed-in",
    run: ([customerId]) => {
      console.log("[APP] Opening customer sales history window for customer:", customerId)
      createCustomerSalesHistoryWindow(customerId).opened.catch((error) =>
        console.error("[APP] Error opening customer sales history window:", error),
      )
    },
  })
}

const CHANGES = new Set<unknown>(["POST", "PUT", "PATCH", "DELETE"])
const NO_TIME_LIMIT = 0

/** Carries a window's change to the cloud service, in the name of whoever is signed in here, and never repeats it. */
async function changeInCloud(method: HttpMethod, path: string, body: unknown) {
  if (getAppMode() !== "cloud" || !CHANGES.has(method) || !String(path).startsWith("/"))
    throw invalidInput("Solicitud no válida")
  const result = await exchange(currentDestination(), method, path, body, NO_TIME_LIMIT)
  if (result.outcome === "reply") return { status: result.status, body: result.body }
  console.error(`[cloud:change] ${method} ${path} → ${result.detail}`)
  return null
}

function describeSystem(): SystemInfo {
  const { platform, arch } = process
  try {
    return { ipv4: getAllLanIpv4s()[0] ?? "No disponible", hostname: hostname(), platform, arch }
  } catch (error) {
    console.error("Error al obtener información del sistema:", error)
    return { ipv4: "Error", hostname: "Error", platform, arch }
  }
}
