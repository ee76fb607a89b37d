/*
 * Sorts each received message onto one of two paths. One that a person wrote from the phone is
 * reported as a takeover, unless it looks automatic; a customer's live message is noted for the
 * detector and queued for the relay. Both paths share one detector, which lives as long as the
 * process and reads its templates at the first call.
 */
import { AutoReplyDetector, readAutoReplyTemplates, saveAutoReplyTemplates } from "./auto-replies.ts"
import type { ReceivedMessage } from "./client.ts"
import { detectHumanIntervention, extractIncomingMessage, momentOf, textOf } from "./received-messages.ts"
import { enqueueRelay } from "./relay.ts"
import { isSystemMessage } from "./session.ts"
import { reportHumanTakeover } from "./takeover.ts"

let autoReplies: AutoReplyDetector | undefined

/** Customers' messages go to the sales agent; what a person writes from the phone holds it back. */
export function receiveMessages(messages: ReceivedMessage[], isLive: boolean): void {
  autoReplies ??= new AutoReplyDetector(readAutoReplyTemplates())
  for (const message of messages) {
    const now = Date.now()
    const at = momentOf(message, now)
    const takenChat = detectHumanIntervention(message, isSystemMessage, now)
    if (takenChat) {
      const text = textOf(message)
      // Judged by what was known before this message.
      const isAutomated = autoReplies.isAutomated(takenChat, text, at)
      if (autoReplies.learn(takenChat, text)) saveAutoReplyTemplates(autoReplies)
      if (!isAutomated) void reportHumanTakeover(takenChat)
      continue
    }
    // Messages from history still teach templates above, but are not relayed.
    const incoming = isLive && extractIncomingMessage(message)
    if (!incoming) continue
    // Noted here so that a reply sent from the phone moments later can be told as automatic.
    autoReplies.noteIncoming(incoming.chatId, at)
    enqueueRelay(incoming)
  }
}
