import { bridge } from "../bridge.ts"

let baseUrl = ""

/** Where the business API answers in the current operation mode, without a closing slash; empty while no server is chosen. */
export const getBaseUrl = () => baseUrl

export const initApiUrl = async () => {
  const address = await bridge().config.getEffectiveUrl()
  baseUrl = (address ?? "").replace(/\/+$/, "")
}
