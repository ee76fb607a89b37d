import { registerTicketPrintChannels } from "../printing/ticket-print.channels.ts"
import { registerLoanChannels } from "../sales/channels/loans.channels.ts"
import { registerTicketChangeChannels } from "../sales/channels/ticket-changes.channels.ts"
import { registerTicketReadChannels } from "../sales/channels/ticket-reads.channels.ts"
import { registerOutboxController } from "../sales/outbox/outbox.ts"
import { registerCashRegisterChannels } from "../treasury/register/cash-register.channels.ts"
import { registerTillWindowChannels } from "./windows/till-windows.channels.ts"

export function registerSaleController(): void {
  registerTillWindowChannels()
  registerOutboxController()
  registerTicketReadChannels()
  registerTicketPrintChannels()
  registerTicketChangeChannels()
  registerLoanChannels()
  registerCashRegisterChannels()
}
