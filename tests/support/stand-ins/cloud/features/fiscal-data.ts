/*
 * Serves the fiscal lists and keeps what each customer has chosen from them. The two catalogue
 * routes first require electronic billing. Choices arrive when a customer is saved, are merged by
 * customer in memory, and come back as added fields of the customer reads.
 */
import { z } from "zod"
import type { CustomerRecord, FiscalFields } from "../../../../../common/access/customers.ts"
import type { FiscalCatalogues, Municipality } from "../../../../../common/access/fiscal-catalogues.ts"
import { normalizeName } from "../../../../../common/catalogue/names.ts"
import { addFields, CUSTOMER_READS, onCustomerSaved } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { requireElectronicBilling } from "./profile.ts"

const CATALOGUES: FiscalCatalogues = {
  documentTypes: [
    { id: 3, code: "13", name: "Cédula de ciudadanía" },
    { id: 5, code: "22", name: "Cédula de extranjería" },
    { id: 6, code: "31", name: "NIT" },
    { id: 7, code: "41", name: "Pasaporte" },
  ],
  regimes: [
    { id: 1, name: "Responsable de IVA" },
    { id: 2, name: "No responsable de IVA" },
  ],
  liabilities: [
    { id: 7, code: "O-13", name: "Gran contribuyente" },
    { id: 9, code: "O-15", name: "Autorretenedor" },
    { id: 117, code: "R-99-PN", name: "No responsable" },
  ],
}

/**
 * The two entries named Rionegro differ only in id and department, so a name alone doesn't settle
 * a choice.
 */
const MUNICIPALITIES: Municipality[] = [
  { id: 1, name: "Medellín", department: "Antioquia" },
  { id: 126, name: "Barranquilla", department: "Atlántico" },
  { id: 149, name: "Bogotá, D.C.", department: "Bogotá" },
  { id: 1006, name: "Cali", department: "Valle del Cauca" },
  { id: 85, name: "Rionegro", department: "Antioquia" },
  { id: 910, name: "Rionegro", department: "Santander" },
]
/** Few, so that a stored municipality can lie outside the first answer. */
const MOST_FOUND = 4

const id = z.number().nullable()
/**
 * Null is allowed throughout, to clear a choice. `dv` is a text of one digit: "7" passes, "12" and
 * the number 7 don't.
 */
const FIELDS = {
  type_document_identification_id: id,
  dv: z.string().regex(/^\d$/).nullable(),
  type_regime_id: id,
  type_liability_id: id,
  municipality_id: id,
  merchant_registration: z.string().min(1).nullable(),
}

/** The lists of the DIAN, and what each customer has chosen from them. */
export default function fiscalData(cloud: Cloud) {
  const byCustomer = new Map<number, Partial<FiscalFields>>()

  cloud.route("GET /fe/catalogs", () => {
    requireElectronicBilling(cloud)
    return CATALOGUES
  })
  cloud.route("GET /fe/catalogs/municipalities", ({ query }) => {
    requireElectronicBilling(cloud)
    // An id wins over a search and isn't cut to `MOST_FOUND`. It is how a stored choice such as
    // 910, last in the list, can be found again.
    if (query.id) return MUNICIPALITIES.filter(({ id }) => id === Number(query.id))
    const term = normalizeName(query.search ?? "")
    // The department counts too, so a search for "Antioquia" finds both Medellín and the Rionegro
    // with id 85.
    return MUNICIPALITIES.filter(({ name, department }) =>
      normalizeName(`${name} ${department}`).includes(term),
    ).slice(0, MOST_FOUND)
  })

  // What was sent is laid over what is stored, so a save with `dv` alone leaves the municipality
  // as it was.
  onCustomerSaved(cloud, FIELDS, (id, sent) => byCustomer.set(id, { ...byCustomer.get(id), ...sent }))
  addFields<CustomerRecord>(cloud, CUSTOMER_READS, ({ id }) => byCustomer.get(id))
  return { byCustomer }
}
