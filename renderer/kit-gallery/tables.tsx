/*
 * Draws specimens of the kit's summaries, tables, empty state and row checkbox from data built in
 * the module itself. One list of customers and one set of columns feed the full table; the loading
 * table takes the same columns with no rows. What is selected or opened in the full table comes
 * back into this component's state, and the status line under it prints that state, so both
 * callbacks can be seen working.
 */
import { Boxes } from "lucide-react"
import { useState } from "react"
import { formatCurrency } from "../../common/formats/numbers.ts"
import {
  ReportSummaryCell,
  StatCard,
  StatStrip,
  SummaryLead,
  SummaryShares,
  SummarySkeleton,
  SummarySurface,
} from "../shell/kit/figures/summary.tsx"
import { type DataColumn, DataTable } from "../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../shell/kit/lists/report-rows.tsx"
import { RowCheckbox } from "../shell/kit/lists/row-checkbox.tsx"
import { TwoLines } from "../shell/kit/lists/two-lines.tsx"
import { Specimen } from "./specimen.tsx"

interface Customer {
  /**
   * Serves as the row's id in the table, so it must be unique; index + 1 gives 1 to 23.
   */
  id: number
  name: string
  balance: number
}

const NAMES = ["Álvaro Quintero", "Rosalba Pineda", "Yolanda Mejía", "Zoila Ñáñez", "Andrés Gil"]
/**
 * Balances are the same on every load: index × 37 modulo 11, times 12800. Index 1 gives 4 and so
 * 51200; indexes 0, 11 and 22 give 0. The five names repeat, so the number at the end keeps
 * customers apart.
 */
const CUSTOMERS: Customer[] = Array.from({ length: 23 }, (_, index) => ({
  id: index + 1,
  name: `${NAMES[index % NAMES.length]} ${index + 1}`,
  balance: (index * 37) % 11 === 0 ? 0 : ((index * 37) % 11) * 12800,
}))

/**
 * Stays outside the component, so both tables get the same array on each render.
 */
const COLUMNS: DataColumn<Customer>[] = [
  {
    id: "name",
    header: "Cliente",
    width: "fill",
    cell: ({ id, name }) => (
      <TwoLines main={name} under={`Cliente n.º ${id}, atendido en el mostrador desde 2021`} />
    ),
    // The cell is an element of two lines, so sorting gets the plain name.
    sortBy: ({ name }) => name,
  },
  {
    id: "balance",
    header: "Saldo",
    align: "right",
    width: "hug",
    cell: ({ balance }) => formatCurrency(balance),
    // Sorts by the number: as text, 128000 would come before 51200.
    sortBy: ({ balance }) => balance,
  },
]

export function Tables() {
  // Holds ids, not customers. With none selected the join gives an empty string, which is falsy,
  // so the status line says "ninguno".
  const [selected, setSelected] = useState<number[]>([])
  // Undefined until a row is opened; after that the last one opened stays.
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
            footer={
              <SummaryShares
                ratio={3000000 / 4826400}
                ariaLabel="Pagado: 62,2% del total comprado"
                filled={{ label: "Pagado", value: 3000000 }}
                rest={{ label: "Por pagar", value: 1826400 }}
              />
            }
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
          rows={CUSTOMERS}
          rowId={({ id }) => id}
          selection={{ ids: selected, onChange: setSelected, labelOf: ({ name }) => `Seleccionar a ${name}` }}
          onOpen={setOpened}
        />
        <span role="status" className="quiet text-sm">
          Elegidos: {selected.join(", ") || "ninguno"} · Abierto: {opened?.id ?? "ninguno"}
        </span>
      </Specimen>
      <Specimen title="Tabla que carga">
        <DataTable columns={COLUMNS} rows={[]} rowId={({ id }) => id} isLoading />
      </Specimen>
      <Specimen title="Vacío">
        <ReportEmptyState title="No hay registros" hint="Aún no se han agregado elementos a esta lista." />
        <RowCheckbox label="Suelta" checked={false} indeterminate onChange={() => {}} />
      </Specimen>
    </>
  )
}
