import { Boxes } from "lucide-react"
import { useState } from "react"
import { formatCurrency } from "../../common/formats/numbers.ts"
import { type DataColumn, DataTable } from "../shell/kit/data-table.tsx"
import { paginate } from "../shell/kit/pagination.ts"
import { ReportPagination } from "../shell/kit/report-pagination.tsx"
import { activateOnKey, ReportEmptyState, ReportSkeletonRows } from "../shell/kit/report-rows.tsx"
import { RowCheckbox } from "../shell/kit/row-checkbox.tsx"
import { SortHeader } from "../shell/kit/sort-header.tsx"
import type { Sorting } from "../shell/kit/sorting.ts"
import {
  ReportSummaryCell,
  StatCard,
  StatStrip,
  SummaryLead,
  SummarySkeleton,
  SummarySurface,
} from "../shell/kit/summary.tsx"
import { Specimen } from "./specimen.tsx"

interface Customer {
  id: number
  name: string
  balance: number
}

const NAMES = ["Álvaro Quintero", "Rosalba Pineda", "Yolanda Mejía", "Zoila Ñáñez", "Andrés Gil"]
const CUSTOMERS: Customer[] = Array.from({ length: 23 }, (_, index) => ({
  id: index + 1,
  name: `${NAMES[index % NAMES.length]} ${index + 1}`,
  balance: (index * 37) % 11 === 0 ? 0 : ((index * 37) % 11) * 12800,
}))

const COLUMNS: DataColumn<Customer>[] = [
  { accessorKey: "name", header: "Cliente" },
  {
    accessorKey: "balance",
    header: "Saldo",
    meta: { align: "right", hug: true },
    cell: ({ row }) => formatCurrency(row.original.balance),
  },
]

function ReportTable() {
  const [sorting, setSorting] = useState<Sorting>([])
  const [pageIndex, setPageIndex] = useState(0)
  const [opened, setOpened] = useState("")
  const page = paginate(CUSTOMERS, pageIndex, 4)
  return (
    <>
      <table className="grid-table">
        <thead>
          <tr>
            <SortHeader id="name" label="Cliente" sorting={sorting} onSortingChange={setSorting} />
            <SortHeader
              id="balance"
              label="Saldo"
              sorting={sorting}
              onSortingChange={setSorting}
              align="right"
            />
          </tr>
        </thead>
        <tbody>
          {page.rows.map((customer) => (
            <tr
              key={customer.id}
              tabIndex={0}
              onClick={() => setOpened(customer.name)}
              onKeyDown={(event) => activateOnKey(event, () => setOpened(customer.name))}
            >
              <td>{customer.name}</td>
              <td className="r money">{formatCurrency(customer.balance)}</td>
            </tr>
          ))}
          <ReportSkeletonRows columns={2} rows={1} />
        </tbody>
      </table>
      <ReportPagination {...page} onPageChange={setPageIndex} />
      <span className="quiet text-sm">{opened || "Elige una fila"}</span>
    </>
  )
}

export function Tables() {
  const [selected, setSelected] = useState<Customer[]>([])
  const [opened, setOpened] = useState<Customer>()
  return (
    <>
      <Specimen title="Resumen">
        <StatStrip
          ariaLabel="Resumen del inventario"
          items={[
            { label: "Productos", value: 386, hint: "referencias" },
            { label: "Sin existencias", value: 7, valueClassName: "is-due" },
          ]}
        />
        <StatStrip ariaLabel="Cargando" isLoading items={[{ label: "Productos", value: 0 }]} />
        <SummarySurface ariaLabel="Resumen de compras">
          <SummaryLead
            label="Comprado"
            value={formatCurrency(4826400)}
            hint="en 12 compras"
            footer="3 por recibir"
          />
          <ReportSummaryCell label="Pagado" value={formatCurrency(3000000)} valueClassName="is-good" />
          <ReportSummaryCell label="Por pagar" value={formatCurrency(1826400)} valueClassName="is-bad" />
          <ReportSummaryCell label="Vence esta semana" value={formatCurrency(540000)} hint="2 compras" />
          <ReportSummaryCell label="Proveedores" value={8} />
        </SummarySurface>
        <SummarySkeleton />
        <StatCard title="Salones" value={4} description="Salones activos" icon={<Boxes aria-hidden />} />
      </Specimen>
      <Specimen title="Tabla completa">
        <DataTable
          columns={COLUMNS}
          data={CUSTOMERS}
          selectable
          sortable
          getRowId={(customer) => String(customer.id)}
          onSelectionChange={setSelected}
          onRowClick={setOpened}
        />
        <span role="status" className="quiet text-sm">
          Elegidos: {selected.map((customer) => customer.id).join(", ") || "ninguno"} · Abierto:{" "}
          {opened?.id ?? "ninguno"}
        </span>
      </Specimen>
      <Specimen title="Tabla de informe">
        <ReportTable />
      </Specimen>
      <Specimen title="Vacío">
        <ReportEmptyState title="No hay registros" hint="Aún no se han agregado elementos a esta lista." />
        <RowCheckbox label="Suelta" checked={false} indeterminate onChange={() => {}} />
      </Specimen>
    </>
  )
}
