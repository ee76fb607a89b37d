import { XMLParser, XMLValidator } from "fast-xml-parser"
import { BusinessError } from "../../../common/business-error.ts"
import type {
  ElectronicInvoiceData,
  ElectronicInvoiceLine,
} from "../../../common/purchasing/electronic-invoice.ts"

// A supplier's electronic invoice is a UBL 2.1 "AttachedDocument" that carries the invoice itself as text.

/** Children by their names as written, prefix included; an element without any is its text. */
type Element = string | { [name: string]: Element[] }

const parser = new XMLParser({
  isArray: () => true,
  // Texts stay as they were written, but for their entities.
  trimValues: false,
  parseTagValue: false,
  htmlEntities: true,
})

function parseXml(text: string): Element {
  // Blanks around a character-data section would stand before the declaration of the document in it.
  const xml = text.trim()
  // The parser alone would take a file that was cut off.
  const verdict = XMLValidator.validate(xml)
  if (verdict !== true) throw new BusinessError(`El archivo no es un XML válido (línea ${verdict.err.line}).`)
  try {
    return parser.parse(xml)
  } catch (error) {
    // It refuses in English what no invoice holds: external entities, ones that swell, nesting without end.
    console.error("[factura electrónica]", error)
    throw new BusinessError("El archivo no es un XML válido.")
  }
}

/** A file's text by the encoding that its first line declares. */
export function decodeXml(file: Buffer): string {
  const [, encoding = "utf-8"] =
    /^\s*<\?xml[^>]*\sencoding=["']([^"']+)/.exec(file.toString("latin1", 0, 200)) ?? []
  try {
    return new TextDecoder(encoding).decode(file)
  } catch {
    throw new BusinessError(`El archivo está escrito en una codificación desconocida (${encoding}).`)
  }
}

const childrenOf = (element: Element | undefined, name: string): Element[] =>
  typeof element === "object" ? (element[name] ?? []) : []

/** Goes to the first child of each name in turn. */
const descend = (element: Element | undefined, ...names: string[]): Element | undefined =>
  names.reduce((parent, name) => childrenOf(parent, name)[0], element)

function textAt(element: Element | undefined, ...names: string[]): string | undefined {
  const found = descend(element, ...names)
  return typeof found === "string" ? found : undefined
}

export function getElectronicInvoiceData(xml: string): ElectronicInvoiceData {
  const document = descend(parseXml(xml), "AttachedDocument")
  if (document === undefined)
    throw new BusinessError("El documento XML no es una factura electrónica válida.")
  if (textAt(document, "cbc:UBLVersionID") !== "UBL 2.1") {
    throw new BusinessError("El documento XML no sigue el estandar (UBL 2.1) para facturas electrónicas.")
  }
  const embedded = textAt(document, "cac:Attachment", "cac:ExternalReference", "cbc:Description")
  if (!embedded?.trim())
    throw new BusinessError("El documento XML no contiene una referencia externa válida.")
  const lines = childrenOf(descend(parseXml(embedded), "Invoice"), "cac:InvoiceLine")
  if (lines.length === 0) throw new BusinessError("El documento adjunto no es una factura con productos.")
  return { invoice_lines: lines.map(readLine) }
}

/** `Number` alone would read a blank as 0 and "0x10" as 16. */
const numberOf = (text = ""): number => (/^[-+]?[\d.]+$/.test(text.trim()) ? Number(text) : Number.NaN)

function readLine(line: Element, place: number): ElectronicInvoiceLine {
  const item = textAt(line, "cac:Item", "cbc:Description")
  const price = numberOf(textAt(line, "cac:Price", "cbc:PriceAmount"))
  const quantity = numberOf(textAt(line, "cbc:InvoicedQuantity"))
  if (item === undefined || !Number.isFinite(price) || !Number.isFinite(quantity)) {
    throw new BusinessError(
      `A la línea ${place + 1} de la factura le falta el producto, el precio o la cantidad.`,
    )
  }
  const taxes = descend(line, "cac:TaxTotal")
  const amount = textAt(taxes, "cbc:TaxAmount")
  if (!amount?.trim()) return { item, price, quantity, tax: null }
  const value = numberOf(amount)
  if (!Number.isFinite(value)) {
    throw new BusinessError(`El impuesto de la línea ${place + 1} de la factura no es un número.`)
  }
  const rate = numberOf(textAt(taxes, "cac:TaxSubtotal", "cac:TaxCategory", "cbc:Percent"))
  return { item, price, quantity, tax: { value, rate } }
}
