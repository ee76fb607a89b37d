/*
 * Shows a dialog with the sales of the product held in a shared store. The store's subject gives
 * the title and the id, the id drives the query, and the loaded reply splits into a strip of
 * totals and a table with a row per sale line. The strip and the table write their margins through
 * the same formatter, so they read alike.
 */
import { ReceiptText } from "lucide-react"
import { percentOf } from "../../../common/amounts.ts"
import type { ProductSalesHistory } from "../../../common/catalogue/product-histories.ts"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useItemSalesHistory } from "./insight-queries.ts"
import { useSalesHistoryStore } from "./insight-stores.ts"

/** Every sale of one product. */
export function ItemSalesHistoryModal() {
  const store = useSalesHistoryStore()
  return (
    <FormDialog store={store} title={`Historial de Ventas — ${store.subject?.name}`} className="w-[1040px]">
      {store.subject && <History itemId={store.subject.id} />}
    </FormDialog>
  )
}

/**
 * Mounted only once the store has a subject, so the query hook has an id from its first call. An
 * empty list of sales still shows the totals, above the table's empty state.
 */
const History = ({ itemId }: { itemId: number }) => (
  <Loaded query={useItemSalesHistory(itemId)} what="el historial">
    {({ summary, sales }) => (
      <div className="grid grid-cols-1 gap-4">
        <Summary summary={summary} />
        <DataTable
          columns={COLUMNS}
          rows={sales}
          rowId={({ lineId }) => lineId}
          empty={
            <ReportEmptyState
              icon={ReceiptText}
              title="Sin ventas registradas"
              hint="Este producto no ha sido facturado aún."
            />
          }
        />
      </div>
    )}
  </Loaded>
)

const percentage = (margin: number) => `${formatNumber(margin, 1)}%`

/**
 * The average margin is total profit over total sales, so large sales weigh more: profits of 50 on
 * 100 and 90 on 900 give 140 / 1,000 = 14 %, not the 30 % that averaging 50 % and 10 % would give.
 */
const Summary = ({ summary }: Pick<ProductSalesHistory, "summary">) => (
  <StatStrip
    ariaLabel="Resumen de ventas"
    items={[
      { label: "Veces facturado", value: formatNumber(summary.timesInvoiced) },
      { label: "Unidades vendidas", value: formatNumber(summary.totalQuantity, 4) },
      {
        label: "Venta total",
        value: formatCurrency(summary.totalSales),
        valueClassName: "text-primary",
      },
      { label: "Costo total", value: formatCurrency(summary.totalCost) },
      { label: "Ganancia total", value: formatCurrency(summary.totalProfit), valueClassName: "is-good" },
      { label: "Margen promedio", value: percentage(percentOf(summary.totalProfit, summary.totalSales)) },
    ]}
  />
)

/**
 * History, above, reads this only while it renders, when the module has already run, so the later
 * declaration does no harm.
 */
const COLUMNS: DataColumn<ProductSalesHistory["sales"][number]>[] = [
  {
    id: "date",
    header: "Fecha",
    width: "hug",
    cell: ({ invoiceDate }) => formatInMachineZone(invoiceDate, "DD/MM/YYYY hh:mm A"),
  },
  {
    id: "number",
    header: "Nº Factura",
    width: "hug",
    // A sale with an empty or missing number shows its ticket number.
    cell: ({ saleNumber, ticketNumber }) => <span className="font-mono">{saleNumber || ticketNumber}</span>,
  },
  {
    id: "customer",
    header: "Cliente",
    width: "fill",
    cell: ({ customerName }) => <Cut className="block" text={customerName} />,
  },
  { id: "quantity", header: "Cant.", align: "right", cell: ({ quantity }) => formatNumber(quantity, 4) },
  { id: "total", header: "Total", align: "right", cell: ({ total }) => formatCurrency(total) },
  {
    id: "profit",
    header: "Ganancia",
    align: "right",
    // Breaking even counts as good; only a loss is marked bad.
    cell: ({ profit }) => <span className={profit < 0 ? "is-bad" : "is-good"}>{formatCurrency(profit)}</span>,
  },
  { id: "margin", header: "Margen", align: "right", cell: ({ margin }) => percentage(margin) },
]
