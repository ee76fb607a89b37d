import type { PrintResult } from "../../../common/printing/printers.ts"
import { bridge } from "../../shell/bridge.ts"
import { printFailureOf, printOnPaper } from "../../shell/documents/print-on-paper.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { printTicket } from "../../tickets/actions/use-ticket-actions.ts"
import type { PostAction } from "./post-action-store.ts"

/** Gives why nothing came out of the printer, if so. */
async function failureOf(print: Promise<PrintResult>) {
  try {
    return printFailureOf(await print)
  } catch (failure) {
    console.error("Error al imprimir:", failure)
    return "Ocurrió un error al intentar imprimir."
  }
}

/** The cashier may be at the next sale by now: a failure is told in a toast, which takes no key away. */
function tell(failure: string | undefined): boolean {
  if (failure) toast.fire({ icon: "error", title: failure })
  return !failure
}

/** The dialog may be open before the change is stored: the print waits for `stored`, and is dropped on a refusal. */
export const printInvoiceAction = (invoiceId: number, stored = Promise.resolve(true)): PostAction => ({
  id: "print",
  label: "Imprimir Factura",
  icon: "printer",
  action: async () => (await stored) && tell(await failureOf(printTicket(invoiceId))),
})

export const printOrderAction = (invoiceId: number): PostAction => ({
  id: "print",
  label: "Imprimir Pedido",
  icon: "printer",
  action: async () => {
    const receipt = await failureOf(printTicket(invoiceId))
    tell(receipt)
    const turn = await failureOf(bridge().tickets.printTurn(invoiceId))
    // Both go to one printer, whose trouble is told once.
    if (!receipt) tell(turn)
  },
})

/** What the back end says of a shop without tickets. */
const NO_TICKETS = "No se encontraron tickets"

/** F12, for the last customer whom the cashier served. */
export async function handlePrintLastInvoice() {
  const { tickets, dialog } = bridge()
  try {
    const { ticket: last, message } = await tickets.getLast()
    if (message && message !== NO_TICKETS) return await dialog.alert(message, "error", "Error de Impresión")
    if (!last)
      return await dialog.alert("No se encontró ningún ticket para imprimir.", "warning", "Sin Tickets")
    await printOnPaper(printTicket(last.id))
  } catch (failure) {
    console.error("Error al imprimir última factura:", failure)
    await dialog.alert("Ocurrió un error al intentar imprimir.", "error", "Error")
  }
}
