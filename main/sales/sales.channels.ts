/*
 * Registers the channels of the sales area by calling one registrar after another. Nothing passes
 * between the calls and nothing is returned, so a new group takes effect here only once its own
 * call is added.
 */
import { registerTicketPrintChannel } from "../printing/ticket-print.channels.ts"
import { registerOutboxController } from "../service-access/outbox.ts"
import { registerCashRegisterChannels } from "./cash-register.channels.ts"
import { registerLoanChannels } from "./loans.channels.ts"
import { registerTicketChangeChannels } from "./ticket-changes.channels.ts"
import { registerTicketReadChannels } from "./ticket-reads.channels.ts"
import { registerTillWindowChannels } from "./till-windows.channels.ts"

export function registerSaleController(): void {
  registerTillWindowChannels()
  registerOutboxController()
  registerTicketReadChannels()
  registerTicketPrintChannel()
  registerTicketChangeChannels()
  registerLoanChannels()
  registerCashRegisterChannels()
}
