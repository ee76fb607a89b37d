/*
 * Describes the windows, printing and events for purchases, and the request that yields the data
 * of an electronic invoice. Short calls with bare ids are turned by `pack` into the objects that
 * the channels carry.
 */
import type { PrintResult } from "../../common/printing/printers.ts"
import type { ElectronicInvoiceData } from "../../common/purchasing/electronic-invoice.ts"
import type { PaymentSettlementRequest } from "../../common/purchasing/settlement.ts"
import { event, type Open, request, takes } from "../lines.ts"

/**
 * Both ids are optional because two methods share this message, and the one that is filled in
 * tells them apart.
 */
type PurchaseWindow = Open<{ supplierId?: number | undefined; purchaseId?: number | undefined }>

/**
 * `openWindow(7)` sends `{ supplierId: 7 }` and `openEditWindow(7)` sends `{ purchaseId: 7 }`,
 * both on `purchase:open-window`, so swapping the keys would open the wrong thing without a type
 * error. For tickets, `openWindow(12)` becomes `{ purchaseId: 12, autoOpenPayment: false }`, while
 * `switchToInApp` wants the object itself.
 */
export const purchasingMethods = {
  openElectronicInvoiceXML: request(
    "openFile:ElectronicInvoiceXML",
    takes<() => ElectronicInvoiceData | null>,
  ),

  purchase: {
    openWindow: request("purchase:open-window", takes<PurchaseWindow>, (supplierId?: number) => [
      { supplierId },
    ]),
    openEditWindow: request("purchase:open-window", takes<PurchaseWindow>, (purchaseId: number) => [
      { purchaseId },
    ]),
    closeWindow: request("purchase:close-window", takes<() => void>),
    getWindowCount: request("purchase:get-window-count", takes<() => { count: number; max: number }>),
    print: request("purchase:print", takes<(purchaseId: number) => PrintResult>),
    printSettlement: request(
      "purchase:print-settlement",
      takes<(input: PaymentSettlementRequest) => PrintResult>,
    ),
  },

  purchaseTicket: {
    openWindow: request(
      "purchase-ticket:open-window",
      takes<Open<{ purchaseId: number; autoOpenPayment: boolean }>>,
      (purchaseId: number, options?: { autoOpenPayment?: boolean }) => [
        { purchaseId, autoOpenPayment: Boolean(options?.autoOpenPayment) },
      ],
    ),
    switchToInApp: request("purchase-ticket:switch-to-in-app", takes<Open<{ purchaseId: number }>>),
    onOpenInApp: event("purchase-ticket:open-in-app", takes<(message: { purchaseId: number }) => void>),
    onClosed: event("purchase-ticket:closed", takes<(message: { purchaseId: number }) => void>),
  },
}
