import type { BridgeApi, RawChannels } from "../../bridge/contract.ts"

function insideTheApplication<Offer>(offer: Offer | undefined): Offer {
  if (!offer) throw new Error("Esta página solo funciona dentro de la aplicación.")
  return offer
}

/** What this machine offers its windows. Use `window.api?.` where a window can do without an answer. */
export const bridge = (): BridgeApi => insideTheApplication(window.api)

/** The channels that have no method of their own, by name. */
export const rawChannels = (): RawChannels => insideTheApplication(window.rawChannels)
