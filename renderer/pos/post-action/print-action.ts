import { bridge } from "../../shell/bridge.ts"
import type { PostAction } from "./post-action-store.ts"

/** Printing is an offer here: a till without a printer is not interrupted after every sale. */
export const printQuietly = (printing: Promise<unknown>) =>
  printing.catch((failure) => console.error("Error al imprimir:", failure))

/** The dialog may be open before the change is stored: the print waits for `stored`, and is dropped on a refusal. */
export const printInvoiceAction = (invoiceId: number, stored = Promise.resolve(true)): PostAction => ({
  id: "print",
  label: "Imprimir Factura",
  icon: "printer",
  action: async () => {
    if (await stored) await printQuietly(bridge().tickets.print(invoiceId))
  },
})
