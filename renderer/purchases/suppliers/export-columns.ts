/*
 * Defines the columns of the supplier export, in the order listed, each tied to a field of the
 * supplier.
 */
import type { SupplierView } from "../../../common/purchasing/suppliers.ts"
import { AUDIT, columnsFor, FINANCE } from "../../shell/export/use-table-export.ts"

const column = columnsFor<SupplierView>()

/**
 * Where a column needs a format, the shared options are spread into a new object, so FINANCE and
 * AUDIT stay unchanged for the other columns.
 */
export const SUPPLIER_EXPORT_COLUMNS = [
  column("legal_name", "Razón social", 28),
  column("doc_number", "NIT/Documento", 18),
  column("broker", "Asesor", 20),
  column("phone", "Teléfono", 16),
  column("email", "Correo", 24),
  column("address", "Dirección", 28),
  column("accumulated_debt", "Deuda acumulada", 18, { ...FINANCE, format: "currency" }),
  column("credit_balance", "Saldo a favor", 16, { ...FINANCE, format: "currency" }),
  column("created_by", "Creado por", 18, AUDIT),
  column("created_at", "Fecha de creación", 18, { ...AUDIT, format: "datetime" }),
]
