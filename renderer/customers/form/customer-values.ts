import { z } from "zod"
import type { CustomerRecord, FiscalFields, WholeCustomer } from "../../../common/access/customers.ts"
import type { FiscalCatalogues } from "../../../common/access/fiscal-catalogues.ts"
import { normalizeName } from "../../../common/catalogue/names.ts"
import { optionalEmail, requiredText } from "../../shell/forms/contact-rules.ts"
import { calculateDianDv } from "./dian-check-digit.ts"

const DOC_CODE_NIT = "31"
const DOC_CODE_CC = "13"

const chosenId = z.number().nullable()

export const requiredName = requiredText("El nombre es requerido")

export const customerSchema = z
  .object({
    person_type: z.enum(["INDIVIDUAL", "COMPANY"]),
    name: requiredName,
    email: optionalEmail,
    phone: z.string(),
    doc_number: z.string().trim(),
    address: z.string(),
    category_id: chosenId,
    /** Only a stored or a picked one; see `fiscalIdentity`. */
    type_document_identification_id: chosenId,
    dv: z.string(),
    type_regime_id: chosenId,
    type_liability_id: chosenId,
    municipality_id: chosenId,
    merchant_registration: z.string().trim(),
  })
  .refine(({ person_type, doc_number }) => person_type !== "COMPANY" || doc_number !== "", {
    path: ["doc_number"],
    message: "El NIT es requerido para empresas",
  })

export type CustomerValues = z.infer<typeof customerSchema>

export const valuesOf = (stored: Partial<CustomerRecord> = {}): CustomerValues => ({
  person_type: stored.person_type ?? "INDIVIDUAL",
  name: stored.name ?? "",
  email: stored.email ?? "",
  phone: stored.phone ?? "",
  doc_number: stored.doc_number ?? "",
  address: stored.address ?? "",
  category_id: stored.category_id ?? null,
  type_document_identification_id: stored.type_document_identification_id ?? null,
  dv: String(stored.dv ?? ""),
  type_regime_id: stored.type_regime_id ?? null,
  type_liability_id: stored.type_liability_id ?? null,
  municipality_id: stored.municipality_id ?? null,
  merchant_registration: stored.merchant_registration ?? "",
})

/**
 * How two people's documents are compared: without dots, and a NIT without its check digit. Empty for "0" and the
 * "222222222222" of final consumers, which many have.
 */
export function documentKey(document: string | null): string {
  const plain = normalizeName(document ?? "").replace(/[^a-z0-9-]/g, "")
  const key = plain.replace(/^(\d{8,})-\d$/, "$1").replaceAll("-", "")
  return /^(.)\1*$/.test(key) ? "" : key
}

/**
 * The kind of document and its check digit. Until one is stored or picked, the kind follows the person type;
 * without the catalogues both stay as they were stored.
 */
export function fiscalIdentity(values: CustomerValues, catalogues: FiscalCatalogues | undefined) {
  const { person_type, doc_number, type_document_identification_id: chosen } = values
  if (!catalogues) return { typeId: chosen, isNit: false, dv: values.dv }
  const usualCode = person_type === "COMPANY" ? DOC_CODE_NIT : DOC_CODE_CC
  const type = catalogues.documentTypes?.find(({ id, code }) =>
    chosen === null ? String(code) === usualCode : id === chosen,
  )
  const isNit = String(type?.code) === DOC_CODE_NIT
  return { typeId: chosen ?? type?.id ?? null, isNit, dv: (isNit && calculateDianDv(doc_number)) || "" }
}

type General = Record<Exclude<keyof CustomerValues, keyof FiscalFields>, unknown>

/** Without electronic invoicing the fiscal fields are not sent at all, so that what is stored of them stays. */
export function buildCustomerPayload(
  values: CustomerValues,
  feEnabled: boolean,
  catalogues?: FiscalCatalogues,
): WholeCustomer {
  const { person_type, name, email, phone, doc_number, address, category_id } = values
  const general = { person_type, name, email, phone, doc_number, address, category_id } satisfies General
  if (!feEnabled) return general
  const { typeId, dv } = fiscalIdentity(values, catalogues)
  return {
    ...values,
    type_document_identification_id: typeId,
    dv: dv || null,
    merchant_registration: values.merchant_registration || null,
  }
}
