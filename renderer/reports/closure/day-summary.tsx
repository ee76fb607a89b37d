/*
 * Shows the closure of one chosen day, with buttons to pick the day, read again, save a PDF and
 * print. The date held here drives everything: it goes into three queries and into both bridge
 * calls. Only the closure query decides whether the page and the two output buttons are ready; the
 * other two are handed down as queries, so that the table can show their waiting and their
 * failures in place.
 */
import { Download, Printer } from "lucide-react"
import { useState } from "react"
import { businessToday } from "../../../common/business-day.ts"
import { bridge } from "../../shell/bridge.ts"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { alertOutcome, alertPrinting } from "../alert-outcome.ts"
import { DayButton } from "../day-button.tsx"
import { useDailyClosure, useDaySummary, useSalesByHour } from "./closure-queries.ts"
import { MainSummaryTable } from "./main-summary-table.tsx"

export function DaySummary() {
  // Today is worked out once, when the page is mounted. A page left open past midnight stays on
  // its day until another is chosen.
  const [date, setDate] = useState(() => businessToday())
  // All three begin at once: the page is ready with the slowest.
  const closure = useDailyClosure(date)
  const day = useDaySummary(date)
  const hours = useSalesByHour(date)
  // Export and print each have their own running state, so one button can be busy while the other
  // still answers.
  const [isExporting, runExport] = useRunning()
  const [isPrinting, runPrint] = useRunning()

  // Only the date crosses the bridge, not the figures on the screen: the sheet reads its day for
  // itself and can hold newer sums than the page.
  const download = () =>
    alertOutcome(bridge().reports.downloadDailyClosure(date), "Descarga fallida", "No se pudo generar el PDF")
  const print = () => alertPrinting(bridge().reports.printDailyClosure(date))

  return (
    <>
      <div className="toolbar flex-wrap justify-between">
        <p className="quiet text-sm">Snapshot financiero — ventas, cartera, gastos y ganancia.</p>
        <div className="actions">
          <DayButton day={date} onChange={setDate} />
          <RefreshButton reads={["daily-closure", "dashboard"]} />
          <Button
            variant="outline"
            disabled={!closure.data}
            busy={isExporting}
            busyLabel="Generando…"
            onClick={() => runExport(download)}
          >
            <Download aria-hidden />
            Descargar PDF
          </Button>
          <Button disabled={!closure.data} busy={isPrinting} onClick={() => runPrint(print)}>
            <Printer aria-hidden />
            Imprimir
          </Button>
        </div>
      </div>
      <Loaded
        query={closure}
        what="el resumen del día"
        tellsStale
        waiting={<Waiting>Calculando resumen del día…</Waiting>}
      >
        {(data) => <MainSummaryTable data={data} day={day} hours={hours} />}
      </Loaded>
    </>
  )
}
