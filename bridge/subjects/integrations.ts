/*
 * Describes the lines to outside services and files: the import of an SQLite file, backup
 * archives, the assistant and WhatsApp. Several entries have a `pack`, so the window's method
 * takes a bare value while the channel carries an object. Progress of the WhatsApp connection and
 * its queue comes as events beside the replies.
 */
import type { AssistantReply } from "../../common/integrations/assistant-webhook.ts"
import type { PickZipReply, SaveZipReply } from "../../common/integrations/backups.ts"
import type { SqliteImportReply } from "../../common/integrations/legacy-import.ts"
import type {
  WhatsappFollowUpReply,
  WhatsappQueueStatus,
  WhatsappStatus,
  WhatsappTestReply,
  WhatsappTicket,
  WhatsappTicketReply,
} from "../../common/whatsapp.ts"
import { event, request, takes } from "../lines.ts"

/**
 * `sendMessage("hi")` is packed as `[{ message: "hi" }]`; the outer array is the parameter list,
 * not part of the value. `saveZip()` still sends an object, `{ id: undefined }`, so its handler
 * tests the field and not the argument. `sendFollowUp` has no `pack` and takes the finished
 * object.
 */
export const integrationsMethods = {
  import: {
    pickSqliteFile: request(
      "import:pick-sqlite-file",
      takes<() => { canceled: boolean; path: string | null }>,
    ),
    fromSqlite: request(
      "import:from-sqlite",
      takes<(file: { sqlitePath: string }) => SqliteImportReply>,
      (sqlitePath: string) => [{ sqlitePath }],
    ),
  },

  backup: {
    /** Saves a stored archive where the user chooses; without an id the server first makes a new one. */
    saveZip: request("backup:save-zip", takes<(backup: { id?: number }) => SaveZipReply>, (id?: number) => [
      { id },
    ]),
    pickZip: request("backup:pick-zip", takes<() => PickZipReply>),
  },

  aiChat: {
    sendMessage: request(
      "ai-chat:send-message",
      takes<(input: { message: string }) => AssistantReply>,
      (message: string) => [{ message }],
    ),
  },

  whatsapp: {
    getState: request("whatsapp:get-state", takes<() => WhatsappStatus>),
    connect: request("whatsapp:connect", takes<() => { success: true }>),
    logout: request("whatsapp:logout", takes<() => { success: true }>),
    sendTest: request(
      "whatsapp:send-test",
      takes<(to: { number: string }) => WhatsappTestReply>,
      (number: string) => [{ number }],
    ),
    sendFollowUp: request(
      "whatsapp:send-follow-up",
      takes<(message: { number: string; text: string }) => WhatsappFollowUpReply>,
    ),
    enqueueTicket: request("whatsapp:enqueue-ticket", takes<(ticket: WhatsappTicket) => WhatsappTicketReply>),
    onQueueStatus: event("whatsapp:queue-status", takes<(status: WhatsappQueueStatus) => void>),
    onStatus: event("whatsapp:status", takes<(state: WhatsappStatus) => void>),
  },
}
