/*
 * Lets the user choose the range, status, order and supplier details of the purchases report,
 * previews its totals and downloads it as a PDF. Each change of a filter rebuilds the report in
 * memory; the preview and the PDF take that same object, so the figures on screen are those
 * printed. Supplier accounts are fetched only when they are asked for, and the download waits for
 * them. The PDF itself is made in a worker, and the dialog closes once the file has been handed
 * over, or stays open with the error.
 */
import { Download, FileText } from "lucide-react"
import { type ReactNode, useId, useMemo, useState } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatPesos } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { useCompanyInfo } from "../../shell/documents/company-info.ts"
import { downloadFile } from "../../shell/download-file.ts"
import { SwitchRow } from "../../shell/forms/form-fields.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DayField } from "../../shell/kit/fields/day-input.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { resultsFrom } from "../../shell/worker.ts"
import { useSuppliers } from "../suppliers/supplier-service.ts"
import {
  type AccountsBySupplier,
  buildPurchasesReport,
  DATE_FIELD_LABEL,
  defaultFilters,
  type PurchasesReportData,
  type PurchasesReportFilters,
  SORT_LABEL,
  STATUS_LABEL,
} from "./purchases-report.ts"

/**
 * One shared empty map rather than a new one each time: the report is memoised on the accounts,
 * and a fresh map would have it rebuilt on every render.
 */
const NO_ACCOUNTS: AccountsBySupplier = new Map()
/**
 * Within a minute of the last read, reopening the dialog or switching the option back on uses the
 * suppliers already held.
 */
const ACCOUNTS_FRESH_MS = 60_000

/** Of the suppliers in use; read only while they are wanted. */
function useAccounts(areWanted: boolean) {
  const { data, isFetching, error, refetch } = useSuppliers({
    enabled: areWanted,
    staleTime: ACCOUNTS_FRESH_MS,
  })
  // Data may be in the cache while the accounts are not wanted, so that is checked as well.
  // Memoised for the same reason as the empty map: a new map means a new report.
  const accounts = useMemo(
    () =>
      areWanted && data
        ? new Map(data.map(({ id, payment_accounts }) => [id, payment_accounts]))
        : NO_ACCOUNTS,
    [areWanted, data],
  )
  // A failed read counts as an error only when there is no data at all; with an earlier answer at
  // hand, those accounts are used. `isReading` is also true while such an answer is being renewed.
  return { accounts, isReading: areWanted && isFetching, error: areWanted && !data ? error : null, refetch }
}

/** Chooses what the purchases report holds, and downloads it. Shown while it is mounted: each opening starts afresh. */
export function ExportPurchasesDialog({
  purchases,
  includesAccounts,
  onClose,
}: {
  /**
   * The report is rebuilt when this array changes identity, so callers do well to pass a stable
   * one.
   */
  purchases: readonly PurchaseView[]
  /** At first; the person may choose otherwise. */
  includesAccounts: boolean
  onClose: () => void
}) {
  // Computed on mounting only: a later change of `includesAccounts` does not override what the
  // user has chosen.
  const [filters, setFilters] = useState(() => ({
    ...defaultFilters(),
    includeSupplierInfo: includesAccounts,
  }))
  // Merges into the filters of the current render. Two calls in one event would both start from
  // the same filters and the second would undo the first, so changes that belong together go in
  // one call.
  const change = (changes: Partial<PurchasesReportFilters>) => setFilters({ ...filters, ...changes })
  const { accounts, isReading, error: unread, refetch } = useAccounts(filters.includeSupplierInfo)
  const company = useCompanyInfo()
  // Depends on everything the report is made from; the accounts start out empty and arrive later,
  // which rebuilds it once more.
  const report = useMemo(
    () => buildPurchasesReport(purchases, filters, company, accounts),
    [purchases, filters, company, accounts],
  )
  const [isExporting, run] = useRunning()
  const [error, setError] = useState("")

  const download = async () => {
    // Clears the failure of an earlier attempt, so that a retry doesn't run beneath its message.
    setError("")
    try {
      // `using` disposes of the worker on leaving the try block, after success and failure alike,
      // so none is left behind by repeated attempts.
      using worker = resultsFrom<PurchasesReportData, Blob>(
        new Worker(new URL("./purchases-report-worker.ts", import.meta.url), { type: "module" }),
      )
      // On 5 March 2025 at 14:07 this gives "compras_20250305_1407.pdf", by the clock of the
      // machine.
      const fileName = `compras_${formatInMachineZone(new Date(), "YYYYMMDD_HHmm")}.pdf`
      downloadFile(await worker.make(report), fileName)
      // Reached only when the PDF was made and handed to the browser; a failure skips it and keeps
      // the dialog with its filters.
      onClose()
    } catch (failure) {
      setError(failureText(failure, "Error al generar el PDF"))
    }
  }
  // Exporting comes first when both hold. While there is a text the button is busy; undefined
  // makes it ready again.
  const work = isExporting ? "Generando…" : isReading ? "Cargando cuentas…" : undefined

  // `open` is constant, so closing means the parent unmounts the dialog. Escape or a click outside
  // does nothing during an export, when the filters and "Cancelar" are locked too. Downloading is
  // barred while the accounts are unread because of an error, and when no purchase fits the
  // filters.
  return (
    <Dialog open onOpenChange={() => isExporting || onClose()}>
      <DialogContent className="w-[600px]">
        <DialogHeader>
          <DialogTitle icon={FileText}>Exportar compras</DialogTitle>
          <DialogDescription>Genera un PDF profesional agrupado por proveedor.</DialogDescription>
        </DialogHeader>
        <fieldset disabled={isExporting} className="grid gap-3">
          <Days filters={filters} onChange={change} />
          <div className="grid grid-cols-2 gap-3">
            <Choice
              label="Filtrar fecha por"
              labels={DATE_FIELD_LABEL}
              value={filters.dateField}
              onChange={(dateField) => change({ dateField })}
            />
            <Choice
              label="Estado"
              labels={STATUS_LABEL}
              value={filters.status}
              onChange={(status) => change({ status })}
            />
          </div>
          <Choice
            label="Ordenar por"
            labels={SORT_LABEL}
            value={filters.sort}
            onChange={(sort) => change({ sort })}
          />
          <SwitchRow
            title="Incluir información de pago del proveedor"
            hint="Añade las cuentas, el NIT y los datos de pago de cada proveedor."
            checked={filters.includeSupplierInfo}
            onCheckedChange={(includeSupplierInfo) => change({ includeSupplierInfo })}
          />
        </fieldset>
        {unread && (
          <LoadFailure text="No se pudieron cargar las cuentas de pago." error={unread} onRetry={refetch} />
        )}
        <Preview summary={report.summary} />
        {error && <Alert variant="destructive">{error}</Alert>}
        <DialogFooter>
          <Button variant="outline" disabled={isExporting} onClick={onClose}>
            Cancelar
          </Button>
          <Button
            busy={Boolean(work)}
            busyLabel={work}
            disabled={Boolean(unread) || report.summary.purchasesCount === 0}
            onClick={() => run(download)}
          >
            <Download aria-hidden />
            Descargar PDF
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Each input reports only its own end of the range, and the other end is kept by the merge in
 * `change`. The hint is tied to the whole fieldset, so it describes both inputs.
 */
function Days({
  filters: { dateFrom, dateTo },
  onChange,
}: {
  filters: PurchasesReportFilters
  onChange: (changes: Partial<PurchasesReportFilters>) => void
}) {
  const hint = useId()
  return (
    <fieldset aria-describedby={hint}>
      <legend className="mb-1.5 font-semibold text-sm">Rango de fechas</legend>
      <div className="grid grid-cols-2 gap-3">
        <DayField
          aria-label="Desde"
          title="Desde"
          value={dateFrom}
          onDayChange={(day) => onChange({ dateFrom: day })}
        />
        <DayField
          aria-label="Hasta"
          title="Hasta"
          value={dateTo}
          onDayChange={(day) => onChange({ dateTo: day })}
        />
      </div>
      <p id={hint} className="quiet mt-1 text-xs">
        Si dejas vacío incluye desde el primer registro y hasta hoy.
      </p>
    </fieldset>
  )
}

/**
 * The options and their order come straight from the label table, so a new entry there appears
 * here without further work. The cast is needed because the select reports a plain string; it
 * holds because the options are the table's own keys.
 */
const Choice = <Value extends string>({
  label,
  labels,
  value,
  onChange,
}: {
  label: string
  labels: Record<Value, string>
  value: Value
  onChange: (value: Value) => void
}) => (
  <Field label={label}>
    <Select value={value} onValueChange={(chosen) => onChange(chosen as Value)}>
      <SelectTrigger>
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {Object.entries<string>(labels).map(([option, text]) => (
          <SelectItem key={option} value={option}>
            {text}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  </Field>
)

/**
 * The balance turns red as soon as anything is owed and is green at zero.
 */
const Preview = ({
  summary: { purchasesCount, suppliersCount, grandTotal, grandBalance },
}: Pick<PurchasesReportData, "summary">) => (
  <section aria-labelledby="report-preview" className="rounded-md bg-muted px-4 py-3">
    <h3 id="report-preview" className="mb-2 font-semibold text-sm">
      Vista previa
    </h3>
    <dl className="grid grid-cols-2 gap-x-8 gap-y-1">
      <PreviewFigure label="Compras">{purchasesCount}</PreviewFigure>
      <PreviewFigure label="Proveedores">{suppliersCount}</PreviewFigure>
      <PreviewFigure label="Total">{formatPesos(grandTotal)}</PreviewFigure>
      <PreviewFigure label="Saldo" tone={grandBalance > 0 ? "is-bad" : "is-good"}>
        {formatPesos(grandBalance)}
      </PreviewFigure>
    </dl>
  </section>
)

const PreviewFigure = ({
  label,
  tone = "",
  children,
}: {
  label: string
  tone?: string
  children: ReactNode
}) => (
  <div className="flex justify-between gap-3">
    <dt className="quiet">{label}</dt>
    <dd className={`money font-semibold ${tone}`}>{children}</dd>
  </div>
)
