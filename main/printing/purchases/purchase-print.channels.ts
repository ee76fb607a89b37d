/*
 * Registers the two purchase papers that a signed-in user can print: the purchase itself and a
 * settlement of what to pay its supplier. The purchase is looked up by id, whereas the
 * settlement's figures come from the caller and only the company is looked up. Both run inside
 * onThisPrinter, which hands over the printer configuration.
 */
import { getPurchase, PURCHASE_NOT_FOUND } from "../../catalogue/purchasing/purchases/views.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { lanGet } from "../../service-access/lan/lan-client.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { askForCompany, requireCompany } from "../company-header.ts"
import { onThisPrinter, required } from "../on-this-printer.ts"
import { printPaymentSettlement } from "./payment-settlement.ts"
import { printPurchaseTicket } from "./purchase-ticket.ts"

/** Both papers come out of this machine's printer in every mode, wherever their data come from. */
export function registerPurchasePrintChannels(): void {
  handle("purchase:print", {
    access: "signed-in",
    run: ([purchaseId]) =>
      onThisPrinter("compra", async (config) => {
        // An id only: it becomes part of a path on the server.
        const id = readId(purchaseId) ?? 0
        // Both reads start together. A missing purchase is told ahead of a missing company,
        // because the arguments below are evaluated from left to right.
        const [purchase, company] = await Promise.all([
          lanGet(`/purchases/${id}`, () => getPurchase(id)),
          askForCompany(),
        ])
        return printPurchaseTicket(config, required(purchase, PURCHASE_NOT_FOUND), requireCompany(company))
      }),
  })
  handle("purchase:print-settlement", {
    access: "signed-in",
    run: ([request]) =>
      onThisPrinter("liquidación de pagos", async (config) => {
        const company = requireCompany(await askForCompany())
        // The spread comes first, so a company or createdAt inside the request is overwritten: the
        // paper bears this machine's clock.
        return printPaymentSettlement(config, { ...request, company, createdAt: new Date().toISOString() })
      }),
  })
}
