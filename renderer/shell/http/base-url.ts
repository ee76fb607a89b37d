import { bridge } from "../bridge.ts"

let baseUrl = ""
let isCloud = false

/** Where the business API answers in the current operation mode, without a closing slash; empty while no server is chosen. */
export const getBaseUrl = () => baseUrl

/** The cloud service refuses a header that it does not know. */
export const takesChangeKeys = () => !isCloud

export const initApiUrl = async () => {
  const { getEffectiveUrl, getMode } = bridge().config
  const [address, mode] = await Promise.all([getEffectiveUrl(), getMode()])
  isCloud = mode === "cloud"
  baseUrl = (address ?? "").replace(/\/+$/, "")
}
