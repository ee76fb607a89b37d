/*
 * Gathers the channels for purchases, their windows, printing and electronic invoices, behind one
 * call that registers them all.
 */
import { registerElectronicInvoiceChannel } from "../catalogue/purchasing/electronic-invoice.channels.ts"
import { registerPurchasePrintChannels } from "../printing/purchases/purchase-print.channels.ts"
import { registerPurchaseWindowChannels } from "./windows/purchase-windows.channels.ts"

export function registerPurchaseController(): void {
  registerPurchaseWindowChannels()
  registerPurchasePrintChannels()
  registerElectronicInvoiceChannel()
}
