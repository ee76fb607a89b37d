/*
 * Puts questions and takeover reports to the cloud's sales agent; callers check hasSalesAgent
 * first, as askSalesAgent itself doesn't.
 */
import { getToken } from "../../identity/stored-session.ts"
import { lanFetch } from "../../service-access/lan/lan-client.ts"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"

/** Only the cloud service has a sales agent. */
export const hasSalesAgent = (): boolean => getAppMode() === "cloud" && getToken() !== null

export async function askSalesAgent(path: string, body: object, timeoutMs: number): Promise<unknown> {
  const reply = await lanFetch("POST", `/sales-bot/whatsapp-web${path}`, body, timeoutMs)
  // Turns a refusal into an exception, so callers handle it like any other failure.
  if (reply.success === false) throw new Error(reply.error)
  return reply.payload
}
