/*
 * Connects the windows' WhatsApp channels to the session, service and outgoing functions, each
 * behind guarded. Linking, unlinking and test messages ask for "owner"; the state, follow-up
 * messages and tickets ask for "signed-in".
 */
import { handle } from "../../service-access/bridge/channels.ts"
import { guarded } from "../guarded.ts"
import { enqueueTicketSend, sendFollowUpMessage, sendTestMessage } from "./outgoing.ts"
import { getWhatsappState } from "./session.ts"
import { connectWhatsapp, logoutWhatsapp } from "./whatsapp-service.ts"

export function registerWhatsappController(): void {
  handle(
    "whatsapp:get-state",
    guarded("signed-in", async () => getWhatsappState()),
  )
  handle(
    "whatsapp:connect",
    guarded("owner", async () => {
      // A failed start is told as a status, not thrown, so success doesn't mean that a phone is
      // linked.
      await connectWhatsapp()
      return { success: true as const }
    }),
  )
  handle(
    "whatsapp:logout",
    guarded("owner", async () => {
      await logoutWhatsapp()
      return { success: true as const }
    }),
  )
  handle(
    "whatsapp:send-test",
    guarded("owner", ({ number }) => sendTestMessage(number)),
  )
  handle(
    "whatsapp:send-follow-up",
    guarded("signed-in", ({ number, text }) => sendFollowUpMessage(number, text)),
  )
  handle("whatsapp:enqueue-ticket", guarded("signed-in", enqueueTicketSend))
}
