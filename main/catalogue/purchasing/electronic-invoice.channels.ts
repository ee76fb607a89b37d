/*
 * Answers a signed-in user's request to open an electronic invoice with the invoice's lines, or
 * with null when no file is chosen.
 */
import { readFile } from "node:fs/promises"
import { showOpenDialog } from "../../../platform/file-dialogs.ts"
import { handle } from "../../service-access/bridge/channels.ts"

export function registerElectronicInvoiceChannel(): void {
  handle("openFile:ElectronicInvoiceXML", {
    access: "signed-in",
    run: async () => {
      const filters = [{ name: "Factura", extensions: ["xml"] }]
      const path = await showOpenDialog({ title: "Abrir factura electrónica", filters })
      if (path === null) return null
      // Loaded only once a file is chosen, so registering the channel does not load the XML
      // parser.
      const { decodeXml, getElectronicInvoiceData } = await import("./electronic-invoice.ts")
      return getElectronicInvoiceData(decodeXml(await readFile(path)))
    },
  })
}
