import type { CompanyIdentity } from "../../common/access/business.ts"
import type { PrinterClient } from "./printer-client.ts"

export const toTicketCompanyInfo = (company: CompanyIdentity) => ({
  name: company.name,
  documentNumber: company.document_number,
  address: company.address,
  phoneNumber: company.phone_number,
  email: company.email,
})

export type TicketCompanyInfo = ReturnType<typeof toTicketCompanyInfo>

export function renderCompanyHeader(printer: PrinterClient, company: TicketCompanyInfo) {
  printer.alignCenter()
  printer.printlnBold(company.name || "Sin nombre de empresa")
  if (company.address) printer.println(company.address)
  if (company.phoneNumber) printer.println(`Tel: ${company.phoneNumber}`)
  if (company.email) printer.println(company.email)
  if (company.documentNumber) printer.println(`NIT: ${company.documentNumber}`)
  printer.alignLeft()
  printer.drawLine("=")
}
