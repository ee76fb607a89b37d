/*
 * Puts the suppliers page together: header, search, figures, table, form and export. It calls
 * useSupplierList once and passes the result down, so that the parts share one search and one
 * reply. Creating and editing go through the form store instead, which is why SupplierForm gets no
 * props.
 */
import { Download, Plus } from "lucide-react"
import { formatCount } from "../../../common/formats/numbers.ts"
import { useTableExport } from "../../shell/export/use-table-export.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { CountPill } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { ExportFieldsModal } from "../../shell/kit/layers/export-fields-modal.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { SUPPLIER_EXPORT_COLUMNS } from "./export-columns.ts"
import { SupplierForm } from "./supplier-form.tsx"
import { useSupplierList } from "./supplier-list.ts"
import { useSupplierFormStore } from "./supplier-service.ts"
import { SuppliersSummary } from "./suppliers-summary.tsx"
import { SuppliersTable } from "./suppliers-table.tsx"

export function Suppliers() {
  // A second call further down would hold a search text of its own, and the table would no longer
  // follow the field.
  const list = useSupplierList()
  // Counted after the search: with two suppliers and one match, the pill, the export's subtitle
  // and the export button go by 1.
  const count = list.filtered.length
  // The export takes the rows that the search leaves, on all pages and in the order of the reply,
  // whatever page the table is showing.
  const exporting = useTableExport({
    title: "Proveedores",
    subtitle: formatCount(count, "registro", "registros"),
    rows: list.filtered,
    columns: SUPPLIER_EXPORT_COLUMNS,
  })

  // Header, search and form stand outside Loaded, so they do not hang on the list's reply; the
  // figures and the table do.
  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Proveedores"
        subtitle="Gestiona la información, contactos y saldos de tus proveedores"
        actions={
          <>
            <Button variant="outline" disabled={count === 0} onClick={exporting.open}>
              <Download aria-hidden />
              Exportar
            </Button>
            <Button onClick={() => useSupplierFormStore.getState().openCreate()}>
              <Plus aria-hidden />
              Nuevo proveedor
            </Button>
          </>
        }
      />
      <div className="toolbar">
        <SearchField
          className="w-[420px] max-w-none"
          value={list.search}
          onChange={list.setSearch}
          placeholder="Buscar por razón social, asesor, NIT o teléfono"
          ariaLabel="Buscar proveedor por razón social, asesor, NIT o teléfono"
        />
      </div>
      <Loaded query={list.query} what="la lista de proveedores" tellsStale>
        <SuppliersSummary list={list} />
        <div className="list-head min-h-7">
          <h2>Listado</h2>
          {!list.isLoading && <CountPill count={count} singular="proveedor" plural="proveedores" />}
        </div>
        <SuppliersTable list={list} />
      </Loaded>
      <SupplierForm />
      <ExportFieldsModal
        {...exporting.modal}
        description={list.search ? "según el filtro de búsqueda actual" : "todos los proveedores visibles"}
      />
    </div>
  )
}
