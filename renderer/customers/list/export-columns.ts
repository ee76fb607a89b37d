import type { CustomerRecord } from "../../../common/access/customers.ts"
import type { OfferedColumn } from "../../shell/export/use-table-export.ts"

type Column = OfferedColumn<CustomerRecord>

const column = (
  key: keyof CustomerRecord,
  label: string,
  width: number,
  rest: Partial<Column> = {},
): Column => ({
  key,
  label,
  width,
  section: "General",
  get: (customer) => customer[key],
  ...rest,
})

const FINANCE = { section: "Finanzas", align: "right" } as const
const AUDIT = { section: "Auditoría", defaultSelected: false }

export const CUSTOMER_EXPORT_COLUMNS = [
  column("name", "Nombre", 32),
  column("person_type", "Tipo", 16, {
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
