/*
 * Defines the columns of the customer export: for each, the field, the heading, a width and, where
 * needed, a format or a group.
 */
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { AUDIT, columnsFor, FINANCE } from "../../shell/export/use-table-export.ts"

/**
 * The record type is fixed in a call of its own, ahead of the fields.
 */
const column = columnsFor<CustomerRecord>()

export const CUSTOMER_EXPORT_COLUMNS = [
  column("name", "Nombre", 32),
  column("person_type", "Tipo", 16, {
    // Every type but COMPANY is written as a natural person, a missing one included.
    get: ({ person_type }) => (person_type === "COMPANY" ? "Empresa" : "Persona natural"),
  }),
  column("doc_number", "Documento", 16),
  column("phone", "Teléfono", 18),
  column("email", "Correo", 30),
  column("address", "Dirección", 32),
  column("advance_balance", "Anticipo", 14, { ...FINANCE, format: "currency" }),
  column("points", "Puntos", 10, { ...FINANCE, format: "integer" }),
  column("created_by", "Creado por", 20, AUDIT),
  column("created_at", "Fecha de creación", 24, { ...AUDIT, format: "datetime" }),
]
