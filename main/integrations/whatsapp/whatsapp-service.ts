import { receiveMessages } from "./incoming.ts"
import { deleteOldTickets, drainTickets, forgetLastTest } from "./outgoing.ts"
import { drainRelays } from "./relay.ts"
import { endSession, hasWhatsappSession, startSession, unlinkSession } from "./session.ts"

export const connectWhatsapp = (): Promise<void> => startSession(receiveMessages)

/** At the application's start: a phone that was linked stays linked. */
export async function startWhatsappService(): Promise<void> {
  await deleteOldTickets().catch((error) => console.error("[whatsapp]", error))
  if (hasWhatsappSession()) await connectWhatsapp()
}

async function drainQueue(): Promise<void> {
  drainRelays()
  await drainTickets()
}

export async function logoutWhatsapp(): Promise<void> {
  // The link is let go first, so that nothing joins the queues behind their emptying.
  const unlinked = unlinkSession()
  forgetLastTest()
  await Promise.all([drainQueue(), unlinked])
}

/** At the application's end; the saved link stays. */
export async function stopWhatsappService(): Promise<void> {
  await Promise.all([endSession(), drainQueue()])
}
