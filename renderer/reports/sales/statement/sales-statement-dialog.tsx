/*
 * Lets the user pick months with sales and downloads a statement for each. The month list is
 * queried once the dialog mounts and turned into options; the selection is derived from them on
 * every render, falling back to a default until the user touches it. The chosen months go to
 * downloadStatements, which reports its progress into state shown on the button. While that runs,
 * the chips, the cancel button and closing are all locked. Success closes the dialog, and failure
 * keeps it open with the selection intact.
 */
import { useQuery } from "@tanstack/react-query"
import { Download, FileText } from "lucide-react"
import { useState } from "react"
import type { MonthText } from "../../../../common/formats/months.ts"
import { formatCount, formatNumber } from "../../../../common/formats/numbers.ts"
import { useCompanyInfo } from "../../../shell/documents/company-info.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { useRunning } from "../../../shell/forms/use-running.ts"
import { failureText } from "../../../shell/http/api-error.ts"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Choices } from "../../../shell/kit/fields/choices.tsx"
import { ToggleChip, ToggleChips } from "../../../shell/kit/fields/toggle-chips.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { getSalesMonths, SALES_REPORT_QUERY_KEYS } from "../sales-report-service.ts"
import { buildMonthOptions, defaultSelectedMonth } from "./sales-statement.ts"
import { downloadStatements } from "./statement-files.ts"

/**
 * Stands in while the query has no data, so that buildMonthOptions gets a list and returns no
 * options.
 */
const NONE: Awaited<ReturnType<typeof getSalesMonths>> = []

/** Shown while it is mounted, so that every opening starts with the latest month. */
export function SalesStatementDialog({ onClose }: { onClose: () => void }) {
  // For a minute after a fetch the list counts as fresh, so opening the dialog again within that
  // time shows the cached months without another request.
  const months = useQuery({
    queryKey: SALES_REPORT_QUERY_KEYS.months,
    queryFn: getSalesMonths,
    staleTime: 60_000,
  })
  const options = buildMonthOptions(months.data ?? NONE)
  // Undefined means that the user has not chosen yet, and the default month applies. An empty list
  // is a choice too: after the last chip is switched off it stays empty, because "??" does not
  // fall back for it.
  const [chosen, setChosen] = useState<MonthText[]>()
  // Filtering the options, and not reading the chosen list directly, keeps the months in calendar
  // order whatever the order of the clicks. Choosing 2025-03 and then 2025-01 gives 2025-01,
  // 2025-03. A chosen month that is no longer among the options drops out.
  const selected = options.filter(({ month }) => (chosen ?? defaultSelectedMonth(options)).includes(month))
  const keys = selected.map(({ month }) => month)

  const company = useCompanyInfo()
  const [isExporting, run] = useRunning()
  // Fed to progressText as the number of months finished. With 3 months, 0 reads "Generando 1 de
  // 3…", and 3 still reads "3 de 3" because the number is capped at the total.
  const [done, setDone] = useState(0)
  const [error, setError] = useState("")
  // Clears the last error and the progress first, so that a second try does not start with the old
  // message or a count left from the first.
  const download = async () => {
    setError("")
    setDone(0)
    try {
      await downloadStatements(keys, company, setDone)
      // Reached only once the download has resolved. Closing earlier would unmount the dialog and
      // leave a failure with nowhere to be shown.
      onClose()
    } catch (failure) {
      setError(failureText(failure, "No se pudo generar el extracto. Intenta de nuevo."))
    }
  }

  return (
    <Dialog open onOpenChange={() => isExporting || onClose()}>
      <DialogContent className="w-[600px]">
        <DialogHeader>
          <DialogTitle icon={FileText}>Extracto de ventas</DialogTitle>
          <DialogDescription>Elige los meses que quieres descargar.</DialogDescription>
        </DialogHeader>
        <Choices
          legend="Meses con ventas"
          className="grid-cols-1!"
          picks={
            options.length > 1 && !isExporting
              ? { "Seleccionar todos": () => setChosen(options.map(({ month }) => month)) }
              : undefined
          }
        >
          <Loaded
            query={months}
            what="la lista de meses"
            waiting={
              <p role="status" className="quiet flex items-center gap-2">
                <Spinner />
                Buscando tus meses con ventas…
              </p>
            }
          >
            {() =>
              options.length === 0 ? (
                <p className="quiet">Todavía no hay ventas registradas.</p>
              ) : (
                <ToggleChips ariaLabel="Meses con ventas" className="max-h-[50vh]!">
                  {options.map(({ month, label, salesCount }) => (
                    <ToggleChip
                      key={month}
                      label={label}
                      count={formatNumber(salesCount)}
                      isOn={keys.includes(month)}
                      disabled={isExporting}
                      onClick={() =>
                        setChosen(
                          keys.includes(month) ? keys.filter((key) => key !== month) : [...keys, month],
                        )
                      }
                    />
                  ))}
                </ToggleChips>
              )
            }
          </Loaded>
        </Choices>
        {selected.length > 0 && (
          <WhatComes
            months={selected.length}
            sales={selected.reduce((sum, { salesCount }) => sum + salesCount, 0)}
          />
        )}
        {error && <Alert variant="destructive">{error}</Alert>}
        <DialogFooter>
          <Button variant="outline" disabled={isExporting} onClick={onClose}>
            Cancelar
          </Button>
          {/* Anew once there are months, to take the focus: until then it stands on "Cancelar". */}
          <Button
            key={String(options.length > 0)}
            autoFocus
            busy={isExporting}
            busyLabel={progressText(done, keys.length)}
            disabled={selected.length === 0}
            onClick={() => run(download)}
          >
            <Download aria-hidden />
            {downloadText(keys.length)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * No months gives the singular text as well, but the button is disabled then.
 */
const downloadText = (months: number) => (months > 1 ? `Descargar ${months} meses` : "Descargar PDF")

/** Names the month being built, and the last one while the archive is written. */
const progressText = (done: number, total: number) =>
  total > 1 ? `Generando ${Math.min(done + 1, total)} de ${total}…` : "Generando…"

/**
 * Drawn only when at least one month is selected, so the second branch means two or more. The
 * sales count may be 0, since months without sales can be picked too.
 */
const WhatComes = ({ months, sales }: { months: number; sales: number }) => (
  <Alert>
    {months === 1 ? (
      <>
        Se descargará <b>1 PDF</b> con {formatCount(sales, "venta", "ventas")}.
      </>
    ) : (
      <>
        Se descargará un <b>comprimido con {months} PDF</b>, uno por mes ({formatNumber(sales)} ventas en
        total).
      </>
    )}
  </Alert>
)
