/*
 * Lets a person tick the fields of an export, grouped by section, and pick a file format, then
 * hands both to the owner. The modal wraps the form in a dialog. The form holds the ticks, while
 * the chosen format lives in `ExportForm` and meets them only in `onSubmit`. Neither submitting
 * nor cancelling closes anything here: the owner does that through `isOpen`.
 */
import { FileSpreadsheet, FileText, Table2 } from "lucide-react"
import { useState } from "react"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import { Badge } from "../badge.tsx"
import { CheckChoice, Choices } from "../fields/choices.tsx"
import { Dialog, DialogContent } from "./dialog.tsx"
import { ExportForm } from "./export-form.tsx"

export type ExportFormat = "xlsx" | "pdf" | "csv"

export interface ExportField {
  /**
   * Must be unique among the fields: ticks are kept by key, so two fields that share one would be
   * ticked together.
   */
  key: string
  label: string
  /** The heading that the field stands under. */
  section: string
  /** False leaves the field unticked when the dialog opens. */
  defaultSelected?: boolean
}

/**
 * The order counts: `ExportForm` starts on the first entry, and "xlsx" stays first whether or not
 * CSV is filtered out. `as const` keeps the formats as literals, so that `onSubmit` gets an
 * `ExportFormat` and not just a string.
 */
const FORMATS = [
  {
    format: "xlsx",
    icon: FileSpreadsheet,
    name: "Excel (.xlsx)",
    mark: <Badge tone="good">Recomendado</Badge>,
    use: "Editable, fórmulas, ideal para trabajar los datos",
  },
  { format: "pdf", icon: FileText, name: "PDF (.pdf)", use: "Tabla lista para imprimir o compartir" },
  { format: "csv", icon: Table2, name: "CSV (.csv)", use: "Texto plano, máxima compatibilidad" },
] as const

interface ExportChoice {
  title: string
  description?: string
  /**
   * At 0 the export button is disabled, whatever is ticked.
   */
  recordCount: number
  fields: readonly ExportField[]
  /** Receives the ticked keys in the order of `fields`. */
  onSubmit: (choice: { format: ExportFormat; selectedKeys: string[] }) => void
  allowCsv?: boolean
  isSubmitting?: boolean
}

/** Lets people choose the fields and the format of an export. */
export function ExportFieldsModal({
  isOpen,
  onClose,
  ...choice
}: ExportChoice & { isOpen: boolean; onClose: () => void }) {
  // The key joins the field keys, such as "name,total". Another set or order of fields mounts a
  // new form with its default ticks; a change of labels alone keeps what was ticked.
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="w-[680px]">
        <FieldsForm key={choice.fields.map((field) => field.key).join()} onClose={onClose} {...choice} />
      </DialogContent>
    </Dialog>
  )
}

function FieldsForm({
  title,
  description,
  recordCount,
  fields,
  onSubmit,
  allowCsv = false,
  isSubmitting = false,
  onClose,
}: ExportChoice & { onClose: () => void }) {
  // Read once, on mount. A field without `defaultSelected` starts ticked, as only an explicit
  // false leaves it out.
  const [ticked, setTicked] = useState(
    () => new Set(fields.filter((field) => field.defaultSelected !== false).map((field) => field.key)),
  )
  // Makes a new set each time, since React would skip the render if the same one came back. With a
  // and b ticked, `tick(["b", "c"], true)` gives a, b and c.
  const tick = (keys: string[], on: boolean) => {
    const chosen = new Set(keys)
    setTicked((current) => (on ? current.union(chosen) : current.difference(chosen)))
  }
  // Filtered from `fields` and not read from the set, which keeps the order of ticking: c ticked
  // before a still gives a, c.
  const selectedKeys = fields.map((field) => field.key).filter((key) => ticked.has(key))
  // Sections come in the order in which they first appear, and fields of one section need not be
  // neighbours.
  const sections = Map.groupBy(fields, (field) => field.section)

  return (
    <ExportForm
      title={title}
      note={
        <>
          Se exportarán <b>{formatNumber(recordCount)}</b> {recordCount === 1 ? "registro" : "registros"}
          {description ? ` — ${description}` : "."}
        </>
      }
      formatLegend="Formato de exportación"
      formats={FORMATS.filter((option) => allowCsv || option.format !== "csv")}
      canExport={recordCount > 0 && selectedKeys.length > 0}
      isSubmitting={isSubmitting}
      onSubmit={(format) => onSubmit({ format, selectedKeys })}
      onClose={onClose}
    >
      {[...sections].map(([section, sectionFields]) => {
        // Only this section's keys, so its two shortcuts leave the ticks of the others alone.
        const keys = sectionFields.map((field) => field.key)
        return (
          <Choices
            key={section}
            legend={section}
            picks={{ "Seleccionar todo": () => tick(keys, true), Limpiar: () => tick(keys, false) }}
          >
            {sectionFields.map(({ key, label }) => (
              <CheckChoice key={key} checked={ticked.has(key)} onChange={(on) => tick([key], on)}>
                {label}
              </CheckChoice>
            ))}
          </Choices>
        )
      })}
    </ExportForm>
  )
}
