import type { BridgeApi } from "../../bridge/contract.ts"

/** What this machine offers its windows. Use `window.api?.` where a window can do without an answer. */
export const bridge = (): BridgeApi => {
  if (!window.api) throw new Error("Esta página solo funciona dentro de la aplicación.")
  return window.api
}
