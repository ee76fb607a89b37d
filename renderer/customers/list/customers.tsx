/*
 * Lays out the customer screen: header, toolbar, summary, table and the dialogs that they open. A
 * single useCustomerList call holds the search state, and its result is handed down, so summary,
 * count, table and export all work on the same filtered rows. The dialogs are mounted once at the
 * end and opened through stores or helpers from the header and the rows, not through props.
 * Lending is optional, and its failure is reported above the list without hiding the customers.
 */
import { Archive, Download, Plus } from "lucide-react"
import { formatCount } from "../../../common/formats/numbers.ts"
import { useTableExport } from "../../shell/export/use-table-export.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { CountPill } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Combobox } from "../../shell/kit/fields/combobox.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { CleanExit } from "../../shell/kit/layers/clean-exit.tsx"
import { ExportFieldsModal } from "../../shell/kit/layers/export-fields-modal.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { useIsLenderMode } from "../../shell/profile/profile.ts"
import { CustomerAdvanceForm } from "../advance-form.tsx"
import { useCustomerCategories } from "../customer-categories.ts"
import { DebtPaymentDialog } from "../debt-payment.tsx"
import { CustomerForm, useCustomerFormStore } from "../form/customer-form.tsx"
import { LoanForm } from "../lending/loans/loan-form.tsx"
import { useLending } from "../lending/use-lending.ts"
import { archiveSelected, setSelected, useCustomerBulkStore } from "./customer-archive.ts"
import { type CustomerList, useCustomerList } from "./customer-list.ts"
import { CustomersSummary } from "./customers-summary.tsx"
import { CustomersTable } from "./customers-table.tsx"
import { CUSTOMER_EXPORT_COLUMNS } from "./export-columns.ts"

/**
 * The const assertion keeps the values as "active" and "all", the two that setView accepts, where
 * plain strings would not fit its type.
 */
const VIEWS = [
  { value: "active", label: "Activos" },
  { value: "all", label: "Incluir archivados" },
] as const

export function Customer() {
  // Called once here and passed on. A second call in a child would start its own search, category
  // and view, and the toolbar would no longer steer the rows shown.
  const list = useCustomerList()
  const isLender = useIsLenderMode()
  const isCloud = useIsCloudMode()
  // May be empty, hence the checks below: without it there is no loan form, no borrowers' figure
  // and no button to lend.
  const lending = useLending()
  const count = list.filteredCustomers.length
  // Exports the rows left by the search and the category, across all pages of the table, and the
  // subtitle states the same count. The button that opens it is disabled at zero rows.
  const exporting = useTableExport({
    title: "Clientes",
    subtitle: formatCount(count, "registro", "registros"),
    rows: list.filteredCustomers,
    columns: CUSTOMER_EXPORT_COLUMNS,
  })

  // The list's query guards only the summary and the table. Header, toolbar and dialogs stay
  // outside Loaded, so the search remains usable and an open form stays mounted while the list
  // loads or fails.
  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Clientes"
        subtitle={
          isLender
            ? "Las personas a las que les prestas y su información de contacto"
            : "Gestiona la información de tus clientes"
        }
        actions={
          <>
            <Button variant="outline" disabled={count === 0} onClick={exporting.open}>
              <Download aria-hidden />
              Exportar
            </Button>
            <Button onClick={() => useCustomerFormStore.getState().openCreate()}>
              <Plus aria-hidden />
              Nuevo cliente
            </Button>
          </>
        }
      />
      <div className="toolbar flex-wrap">
        <SearchField
          value={list.search}
          onChange={list.setSearch}
          placeholder="Buscar por nombre, correo o documento"
          ariaLabel="Buscar cliente por nombre, correo o documento"
        />
        {isCloud && <CategoryFilter list={list} />}
        <SegmentedControl
          className="ml-auto"
          ariaLabel="Clientes a mostrar"
          options={VIEWS}
          value={list.view}
          onChange={list.setView}
        />
      </div>
      {lending?.error && <LoadFailure what="la cartera" error={lending.error} onRetry={lending.refetch} />}
      <Loaded query={list.query} what="la lista de clientes" tellsStale>
        <CustomersSummary list={list} lending={lending} />
        <div className="list-head min-h-7">
          <h2>Listado</h2>
          {!list.isLoading && <CountPill count={count} singular="cliente" plural="clientes" />}
          <SelectionBar />
        </div>
        <CustomersTable list={list} lending={lending} />
      </Loaded>
      <CustomerForm />
      <CustomerAdvanceForm />
      <DebtPaymentDialog />
      {lending && <LoanForm store={lending.form} />}
      <ExportFieldsModal
        {...exporting.modal}
        description={list.search ? "según el filtro de búsqueda actual" : "todos los clientes visibles"}
      />
    </div>
  )
}

/**
 * Used both as the first option and as the placeholder, so no filter reads the same in either
 * place.
 */
const ALL_CATEGORIES = "Todas las categorías"

/**
 * The options hold texts while the filter holds a number or null, so values are converted both
 * ways. Category 7 is offered as "7" and comes back as 7; the first option has an empty value,
 * which comes back as null and lifts the filter. Before the categories arrive, that first option
 * is the only one.
 */
function CategoryFilter({ list: { categoryFilter, setCategoryFilter } }: { list: CustomerList }) {
  const { data, isError, refetch } = useCustomerCategories()
  return (
    // The toolbar has no room for the reason.
    <Loaded query={{ data, error: isError, refetch }} text="No se pudieron cargar las categorías.">
      <Combobox
        ariaLabel="Filtrar por categoría"
        className={joinClasses("w-56", categoryFilter !== null && "border-primary")}
        options={[
          { value: "", label: ALL_CATEGORIES },
          ...(data ?? []).map(({ id, name }) => ({ value: String(id), label: name })),
        ]}
        value={String(categoryFilter ?? "")}
        onChange={(id) => setCategoryFilter(id ? Number(id) : null)}
        placeholder={ALL_CATEGORIES}
        searchPlaceholder="Buscar categoría..."
        emptyText="Sin categorías"
      />
    </Loaded>
  )
}

/**
 * Appears only while something is selected. The ids come from the bulk store that the table's
 * selection writes, so the bar needs no props, and emptying them through setSelected makes it go
 * away. While archiving runs, isArchiving marks the button as busy.
 */
function SelectionBar() {
  const { selectedIds, isArchiving } = useCustomerBulkStore()
  const count = selectedIds.length
  if (count === 0) return null
  return (
    <div className="ml-auto flex items-center gap-2 text-sm">
      <CleanExit />
      <span role="status" className="quiet mr-1">
        {formatCount(count, "seleccionado", "seleccionados")}
      </span>
      <Button variant="outline" size="sm" busy={isArchiving} onClick={archiveSelected}>
        <Archive aria-hidden />
        Archivar seleccionados
      </Button>
      <Button variant="ghost" size="sm" onClick={() => setSelected([])}>
        Quitar selección
      </Button>
    </div>
  )
}
