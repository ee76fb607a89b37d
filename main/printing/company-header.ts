/*
 * Gets the company's details and prints them as the head of a ticket. The read gives a result that
 * may hold an error; requireCompany turns it into ticket fields or throws, so the header is laid
 * out only from a company that was read.
 */
import type { CompanyIdentity } from "../../common/access/business.ts"
import { getCompanyLocal } from "../access/business/company.ts"
import { type LanResult, lanGet } from "../service-access/lan/lan-client.ts"
import { required } from "./on-this-printer.ts"
import type { PrinterClient } from "./printer-client.ts"

export const toTicketCompanyInfo = (company: CompanyIdentity) => ({
  name: company.name,
  documentNumber: company.document_number,
  address: company.address,
  phoneNumber: company.phone_number,
  email: company.email,
})

export type TicketCompanyInfo = ReturnType<typeof toTicketCompanyInfo>

/** Never fails, so that it can run beside the read of a document, whose absence is told first. */
export const askForCompany = (): Promise<LanResult<CompanyIdentity>> => lanGet("/companies", getCompanyLocal)

export const requireCompany = (read: LanResult<CompanyIdentity>): TicketCompanyInfo =>
  toTicketCompanyInfo(required(read, "No se pudo obtener la información de la empresa"))

export function renderCompanyHeader(printer: PrinterClient, company: TicketCompanyInfo) {
  printer.alignCenter()
  // The name has a text to fall back on, while an empty detail loses its whole line, so that no
  // bare "Tel:" or "NIT:" is printed.
  printer.printlnBold(company.name || "Sin nombre de empresa")
  if (company.address) printer.println(company.address)
  if (company.phoneNumber) printer.println(`Tel: ${company.phoneNumber}`)
  if (company.email) printer.println(company.email)
  if (company.documentNumber) printer.println(`NIT: ${company.documentNumber}`)
  printer.alignLeft()
  printer.drawLine("=")
}
