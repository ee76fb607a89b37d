import { bridge } from "../../shell/bridge.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import type { PostAction } from "./post-action-store.ts"

/** The cashier is at the next sale by now: a failure is told in a toast, which takes no key away. */
async function printReceipt(invoiceId: number) {
  const tell = (title: string) => toast.fire({ icon: "error", title })
  try {
    const reply = await bridge().tickets.print(invoiceId)
    if (!reply.success) tell(reply.message || "Error al iniciar la impresión.")
  } catch (failure) {
    console.error("Error al imprimir:", failure)
    tell("Ocurrió un error al intentar imprimir.")
  }
}

/** It goes to the receipt's printer, whose trouble has just been told. */
async function printTurn(invoiceId: number) {
  const { app, tickets } = bridge()
  if (await app.hasChannel("turn:print")) await tickets.printTurn(invoiceId)
}

/** The dialog may be open before the change is stored: the print waits for `stored`, and is dropped on a refusal. */
export const printInvoiceAction = (invoiceId: number, stored = Promise.resolve(true)): PostAction => ({
  id: "print",
  label: "Imprimir Factura",
  icon: "printer",
  action: async () => {
    if (await stored) await printReceipt(invoiceId)
  },
})

export const printOrderAction = (invoiceId: number): PostAction => ({
  id: "print",
  label: "Imprimir Pedido",
  icon: "printer",
  action: async () => {
    await printReceipt(invoiceId)
    await printTurn(invoiceId).catch((failure) => console.error("Error al imprimir el turno:", failure))
  },
})
