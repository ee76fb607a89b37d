/*
 * Checks the reading of electronic invoices, once through the bridge channel with a mocked file
 * dialog and otherwise by calling the decoder and the reader directly. Small builders nest
 * strings: lines go into an invoice, and the invoice goes as text into an attached document. The
 * reader stops at its first failed check, so each refused document is sound up to the spot it is
 * about.
 */
import { writeFileSync } from "node:fs"
import { join } from "node:path"
import { expect, test, vi } from "vitest"
import { showOpenDialog } from "../../../platform/file-dialogs.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { registerElectronicInvoiceChannel } from "./electronic-invoice.channels.ts"
import { decodeXml, getElectronicInvoiceData } from "./electronic-invoice.ts"

vi.mock("../../../platform/file-dialogs.ts")
useFreshDataFolder()
registerElectronicInvoiceChannel()

const DECLARATION = '<?xml version="1.0" encoding="UTF-8"?>'

/**
 * The reader takes the first child of a name, so the second description, "Otra", must not show up
 * in a result.
 */
const lineOf = (item: string, tax = "") => `
  <cac:InvoiceLine>
    <cbc:InvoicedQuantity unitCode="94">2.50</cbc:InvoicedQuantity>${tax}
    <cac:Item><cbc:Description>${item}</cbc:Description><cbc:Description>Otra</cbc:Description></cac:Item>
    <cac:Price><cbc:PriceAmount currencyID="COP">1200.00</cbc:PriceAmount></cac:Price>
  </cac:InvoiceLine>`

const taxOf = (amount: string, percent: string) => `
  <cac:TaxTotal><cbc:TaxAmount currencyID="COP">${amount}</cbc:TaxAmount>
    <cac:TaxSubtotal><cac:TaxCategory><cbc:Percent>${percent}</cbc:Percent></cac:TaxCategory></cac:TaxSubtotal>
  </cac:TaxTotal>`

const invoiceOf = (lines: string) => `${DECLARATION}<Invoice>${lines}</Invoice>`

const attached = (description: string, version = "UBL 2.1") => `${DECLARATION}
  <AttachedDocument xmlns="urn:example">
    <cbc:UBLVersionID>${version}</cbc:UBLVersionID>
    <cac:Attachment><cac:ExternalReference><cbc:Description>${description}</cbc:Description></cac:ExternalReference></cac:Attachment>
  </AttachedDocument>`

const wrapped = (invoice: string, version?: string) => attached(`\n <![CDATA[${invoice}]]>\n`, version)

test("the chosen file gives its lines as they were written; no choice gives nothing", async () => {
  setAppMode("client")
  const path = join(getDataFolder(), "factura.xml")
  // A tax of 0 and no tax are told apart: "0.00" gives a value and a rate of 0, while a line
  // without a tax total gives null. The item "007" keeps its zeros because texts are not parsed as
  // numbers.
  const lines =
    lineOf("Pi&#241;a &amp; coco &lt;1&gt;", taxOf("570.00", "19.00")) +
    lineOf("007", taxOf("0.00", "0")) +
    lineOf("007")
  // With the byte order mark in front, the search for a declaration finds no match and falls back
  // to UTF-8, and the decoder then drops the mark.
  writeFileSync(path, `\uFEFF${wrapped(invoiceOf(lines))}`)
  vi.mocked(showOpenDialog).mockResolvedValueOnce(path).mockResolvedValueOnce(null)
  const figures = { price: 1200, quantity: 2.5 }
  expect(await ask("openFile:ElectronicInvoiceXML")).toEqual({
    invoice_lines: [
      { item: "Piña & coco <1>", ...figures, tax: { value: 570, rate: 19 } },
      { item: "007", ...figures, tax: { value: 0, rate: 0 } },
      { item: "007", ...figures, tax: null },
    ],
  })
  expect(await ask("openFile:ElectronicInvoiceXML")).toBeNull()
})

test("a file is read in the encoding that it declares", () => {
  const itemIn = (encoding: string) => {
    // Only the first "UTF-8" is replaced, that of the outer document; the one in the embedded
    // invoice no longer matters once the file is text. In latin1 the ñ is the single byte F1,
    // which read as UTF-8 would come out as a replacement character.
    const xml = wrapped(invoiceOf(lineOf("Piña"))).replace("UTF-8", encoding)
    return getElectronicInvoiceData(decodeXml(Buffer.from(xml, "latin1"))).invoice_lines[0]?.item
  }
  expect(itemIn("ISO-8859-1")).toBe("Piña")
  expect(() => itemIn("EBCDIC")).toThrow("codificación desconocida (EBCDIC)")
})

test("an invoice may also be embedded as escaped text, however long", () => {
  // Each line has 14 tags, so 500 of them bring 14,000 escaped brackets to be turned back.
  const escaped = invoiceOf(lineOf("Sal").repeat(500)).replaceAll("<", "&lt;").replaceAll(">", "&gt;")
  expect(getElectronicInvoiceData(attached(escaped)).invoice_lines).toHaveLength(500)
})

const INVOICE = invoiceOf(lineOf("Sal"))
const EXTERNAL_ENTITY = '<!DOCTYPE Invoice [<!ENTITY secret SYSTEM "file:///secret">]><Invoice>'

// The messages are fragments, so "no es un XML válido" matches both the validator's refusal, which
// adds a line number, and the parser's. "0x10" and "1.200,50" fail on a character that is neither
// a digit nor a dot.
test.each([
  ["no es una factura electrónica válida", INVOICE],
  ["no sigue el estandar", wrapped(INVOICE, "UBL 2.0")],
  ["no sigue el estandar", wrapped(INVOICE, " UBL 2.1")],
  ["no contiene una referencia externa válida", attached("")],
  ["no es un XML válido", wrapped(INVOICE).replace("</AttachedDocument>", "")],
  ["no es un XML válido", wrapped(INVOICE.replace("</Invoice>", ""))],
  ["no es un XML válido", wrapped(INVOICE.replace("<Invoice>", EXTERNAL_ENTITY))],
  ["no es un XML válido", wrapped(invoiceOf("<a>".repeat(5000) + "</a>".repeat(5000)))],
  ["A la línea 1 de la factura le falta", wrapped(INVOICE.replace("1200.00", "0x10"))],
  ["El impuesto de la línea 1", wrapped(invoiceOf(lineOf("Sal", taxOf("1.200,50", "19"))))],
  ["no es una factura con productos", wrapped("<CreditNote/>")],
  ["A la línea 1 de la factura le falta", wrapped(INVOICE.replace("1200.00", ""))],
])("refuses: %s", (message, xml) => {
  expect(() => getElectronicInvoiceData(xml)).toThrow(message)
})
