import { registerCashRegisterChannels } from "./cash-register.channels.ts"
import { registerLoanChannels } from "./loans.channels.ts"
import { registerTicketChangeChannels } from "./ticket-changes.channels.ts"
import { registerTicketReadChannels } from "./ticket-reads.channels.ts"

export function registerSaleController(): void {
  registerTicketReadChannels()
  registerTicketChangeChannels()
  registerLoanChannels()
  registerCashRegisterChannels()
}
