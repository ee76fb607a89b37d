/*
 * Shows what each cashier sold on one day, and prints that day. The selected date drives it all:
 * it is part of the query key, so changing it starts another read, and it is also what the print
 * call sends. `Loaded` decides between waiting, failure and figures, and `Cashiers` then lays out
 * the totals and one card for each cashier. Nothing is sorted here: the order of the reply sets
 * the ranks.
 */
import { useQuery } from "@tanstack/react-query"
import { FileX2, Printer, UsersRound } from "lucide-react"
import { useState } from "react"
import { percentOf } from "../../../common/amounts.ts"
import { businessToday, type DayText } from "../../../common/business-day.ts"
import { formatCurrency, formatMargin, formatNumber } from "../../../common/formats/numbers.ts"
import type { CashierDaySummary } from "../../../common/reports/cashier-summary.ts"
import { NOT_COUNTED_HERE } from "../../../common/reports/sales-at-home.ts"
import { bridge } from "../../shell/bridge.ts"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { alertPrinting } from "../alert-outcome.ts"
import { DayButton } from "../day-button.tsx"
import { CashierCard } from "./cashier-card.tsx"

/**
 * The date is in the key so that each day is cached apart and one day's figures are not taken for
 * another's. The first part has to stay the same text as in the `reads` of the refresh button
 * below.
 */
const useDaySummaryByCashier = (date: DayText) =>
  useQuery({
    queryKey: ["cashier-summary", date],
    // Sends the same date that is in the key; if the two differed, the reply would be cached under
    // the wrong day.
    queryFn: () => payloadOf(api.get<CashierDaySummary>("/dashboard/today-by-cashier", { params: { date } })),
  })

export function DaySummaryByCashier() {
  // The function runs once, when the page mounts. A page left open past midnight therefore keeps
  // its day until another one is picked.
  const [selectedDate, setSelectedDate] = useState(() => businessToday())
  const summary = useDaySummaryByCashier(selectedDate)
  const [isPrinting, run] = useRunning()
  // False both before there is data and when the list is empty, since a missing length and a
  // length of 0 are both falsy. It disables printing and chooses the empty state.
  const hasCashiers = Boolean(summary.data?.cashiers.length)
  // Only the day is sent, not the figures on the screen. `alertPrinting` turns a rejected print
  // into a failure box, so the rejection does not travel on to `run`.
  const print = () => alertPrinting(bridge().reports.printDaySummaryByCashier(selectedDate))

  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Resumen por cajero"
        subtitle="Cuánto vendió y ganó cada cajero en el día — ordenado por desempeño."
        actions={
          <>
            <DayButton day={selectedDate} onChange={setSelectedDate} otherDayMark="Fecha" />
            <RefreshButton reads={["cashier-summary"]} />
            <Button
              disabled={!hasCashiers}
              busy={isPrinting}
              busyLabel="Imprimiendo…"
              onClick={() => run(print)}
            >
              <Printer aria-hidden />
              Imprimir
            </Button>
          </>
        }
      />
      <Loaded
        query={summary}
        what="el resumen por cajero"
        tellsStale
        waiting={<Waiting>Calculando ventas por cajero…</Waiting>}
      >
        {(data) =>
          hasCashiers ? (
            <Cashiers summary={data} />
          ) : (
            <ReportEmptyState
              icon={FileX2}
              className="rounded-lg border border-dashed"
              title="No hay ventas registradas para esta fecha."
            />
          )
        }
      </Loaded>
    </div>
  )
}

/**
 * The rank is the index plus one, so the first cashier in the reply gets the look of the top card.
 * The key falls back to the name when there is no user id, which asks for distinct names among
 * those cashiers.
 */
const Cashiers = ({ summary: { cashiers, totals } }: { summary: CashierDaySummary }) => (
  <>
    <TotalsStrip totals={totals} cashierCount={cashiers.length} />
    <p className="quiet -mt-2 text-xs">{NOT_COUNTED_HERE}</p>
    <div className="list-head">
      <UsersRound aria-hidden className="size-4" />
      <h2>Cajeros del día</h2>
      <Badge>{cashiers.length}</Badge>
      <span className="quiet ml-auto text-sm">Ordenados por total de ventas</span>
    </div>
    <ol className="cashiers">
      {cashiers.map((cashier, index) => (
        <CashierCard key={cashier.userId || cashier.userName} cashier={cashier} rank={index + 1} />
      ))}
    </ol>
  </>
)

/**
 * The margin is taken from the totals and is not the mean of the cashiers' margins. With 10 earned
 * on 100 and 90 earned on 300, the totals give 100 on 400, which is 25%, where the mean of 10% and
 * 30% would be 20%. Profit and surplus keep their usual colour at 0 and change only below it.
 */
const TotalsStrip = ({
  totals: { salesCount, totalSales, profit, surplus },
  cashierCount,
}: {
  totals: CashierDaySummary["totals"]
  /**
   * Passed apart from the totals, because it is the length of the list of cashiers.
   */
  cashierCount: number
}) => (
  <StatStrip
    ariaLabel="Totales del día"
    className="cashier-totals"
    items={[
      {
        label: "Cajeros activos",
        value: cashierCount,
        hint: `${formatNumber(salesCount)} ventas totales`,
      },
      { label: "Total Ventas", value: formatCurrency(totalSales), hint: "Suma de todos los cajeros" },
      {
        label: "Ganancia",
        value: formatCurrency(profit),
        hint: `${formatMargin(percentOf(profit, totalSales))} margen global`,
        valueClassName: profit < 0 ? "is-bad" : "is-good",
      },
      {
        label: "Excedente",
        value: formatCurrency(surplus),
        hint: "Capital de reinversión",
        valueClassName: surplus < 0 ? "is-bad" : "is-info",
      },
    ]}
  />
)
