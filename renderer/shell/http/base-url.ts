import { bridge } from "../bridge.ts"

let baseUrl = ""
let isCloud = false
let knowsKeys = false

/** Where the business API answers in the current operation mode, without a closing slash; empty while no server is chosen. */
export const getBaseUrl = () => baseUrl

export const isCloudService = () => isCloud

/** A server of an older version refuses every request that brings a header which it doesn't know. */
export const serverKnowsKeys = () => knowsKeys

/** Whether the server's last answer has shown that it knows a change by its key. */
export const noteKeys = (known: boolean) => {
  knowsKeys = known
}

export const initApiUrl = async () => {
  const { getEffectiveUrl, getMode } = bridge().config
  const [address, mode] = await Promise.all([getEffectiveUrl(), getMode()])
  isCloud = mode === "cloud"
  knowsKeys = false
  baseUrl = (address ?? "").replace(/\/+$/, "")
}
