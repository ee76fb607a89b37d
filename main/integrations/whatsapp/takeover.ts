import { RecentMap } from "./recent-map.ts"
import { askSalesAgent, hasSalesAgent } from "./sales-agent.ts"

/** How long the agent keeps out of a chat after a person wrote there, also when the clock is put right meanwhile. */
const TAKEOVER_REPORT_DEDUPE_MS = 10 * 60_000
const REPORT_TIMEOUT_MS = 15_000

const takenOverChats = new RecentMap<string, number>()

export const reportedRecently = (chatId: string): boolean =>
  Math.abs(Date.now() - (takenOverChats.get(chatId) ?? Number.NEGATIVE_INFINITY)) < TAKEOVER_REPORT_DEDUPE_MS

/** Holds the agent back in that chat at once, and tells the cloud service. */
export async function reportHumanTakeover(chatId: string): Promise<void> {
  if (reportedRecently(chatId)) return
  takenOverChats.set(chatId, Date.now())
  try {
    if (hasSalesAgent()) await askSalesAgent("/takeover", { chat_id: chatId }, REPORT_TIMEOUT_MS)
  } catch (error) {
    takenOverChats.delete(chatId)
    console.error("[whatsapp] no se pudo registrar la toma de control:", (error as Error).message)
  }
}
