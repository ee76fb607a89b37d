import { hostname } from "node:os"
import type { SystemInfo } from "../../common/machine/connection.ts"
import { handle, listen } from "../service-access/bridge/channels.ts"
import { getAllLanIpv4s } from "../service-access/machine/lan-address.ts"
import { changeInCloud, stopChange } from "./network/cloud-changes.ts"
import { createCustomerSalesHistoryWindow } from "./windows/child-windows.ts"

export function registerAppController(): void {
  handle("api:is-offline", { access: "public", run: () => false as const })
  handle("cloud:change", { access: "public", run: ([change], window) => changeInCloud(change, window) })
  listen("cloud:stop", { access: "public", run: ([id]) => stopChange(id) })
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

function describeSystem(): SystemInfo {
  const { platform, arch } = process
  try {
    return { ipv4: getAllLanIpv4s()[0] ?? "No disponible", hostname: hostname(), platform, arch }
  } catch (error) {
    console.error("Error al obtener información del sistema:", error)
    return { ipv4: "Error", hostname: "Error", platform, arch }
  }
}
