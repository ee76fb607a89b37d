/*
 * Asks which fields to export and in which format, then hands the answer to the caller. The outer
 * component ties the dialog to `isOpen`, and the inner form holds the ticks and the format.
 * Submitting doesn't close the dialog: the caller does that through `isOpen`, and shows progress
 * with `isSubmitting`.
 */
import { Download, FileSpreadsheet, FileText, Table2 } from "lucide-react"
import { useState } from "react"
import { Alert } from "./alert.tsx"
import { Badge } from "./badge.tsx"
import { Button } from "./button.tsx"
import { CheckChoice, Choices, RadioCard } from "./choices.tsx"
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from "./dialog.tsx"

export type ExportFormat = "xlsx" | "pdf" | "csv"

export interface ExportField {
  /**
   * Has to be unique among all sections, since a tick is stored by this key alone.
   */
  key: string
  label: string
  /** The heading that the field stands under. */
  section: string
  /** False leaves the field unticked when the dialog opens. */
  defaultSelected?: boolean
}

/**
 * The cards appear in this order. What is left of an entry without `format` is spread into its
 * `RadioCard`, so the names here must match the card's props.
 */
const FORMATS = [
  {
    format: "xlsx",
    icon: FileSpreadsheet,
    name: "Excel (.xlsx)",
    use: "Editable, fórmulas, ideal para trabajar los datos",
  },
  { format: "pdf", icon: FileText, name: "PDF (.pdf)", use: "Tabla lista para imprimir o compartir" },
  { format: "csv", icon: Table2, name: "CSV (.csv)", use: "Texto plano, máxima compatibilidad" },
] as const

interface ExportChoice {
  title: string
  description?: string
  recordCount: number
  fields: readonly ExportField[]
  /** Receives the ticked keys in the order of `fields`. */
  onSubmit: (choice: { format: ExportFormat; selectedKeys: string[] }) => void
  /**
   * Off unless set, which hides the CSV card.
   */
  allowCsv?: boolean
  isSubmitting?: boolean
}

/** Lets people choose the fields and the format of an export. */
export function ExportFieldsModal({
  isOpen,
  onClose,
  ...choice
}: ExportChoice & { isOpen: boolean; onClose: () => void }) {
  // The form's key joins all field keys, so another list of fields builds a new form with its own
  // default ticks. Without it, ticks from the former list would remain.
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="w-[680px]">
        <ExportForm key={choice.fields.map((field) => field.key).join()} onClose={onClose} {...choice} />
      </DialogContent>
    </Dialog>
  )
}

function ExportForm({
  title,
  description,
  recordCount,
  fields,
  onSubmit,
  allowCsv = false,
  isSubmitting = false,
  onClose,
}: ExportChoice & { onClose: () => void }) {
  const [format, setFormat] = useState<ExportFormat>("xlsx")
  // Fields that leave `defaultSelected` out start ticked. The function runs for the first render
  // of a form only, so a later change of the defaults alone moves no ticks.
  const [ticked, setTicked] = useState(
    () => new Set(fields.filter((field) => field.defaultSelected !== false).map((field) => field.key)),
  )
  // Sets several keys at once and leaves the others alone. With a and b ticked, turning on b and c
  // gives a, b, c; turning them off gives a. Both operations return a new set, which React needs
  // to notice the change.
  const tick = (keys: string[], on: boolean) => {
    const chosen = new Set(keys)
    setTicked((current) => (on ? current.union(chosen) : current.difference(chosen)))
  }
  // Starts from `fields`, not from the set, which keeps the order in which people ticked.
  const selectedKeys = fields.map((field) => field.key).filter((key) => ticked.has(key))
  // Sections stand in the order of their first field, and fields of one section needn't be
  // neighbours.
  const sections = Map.groupBy(fields, (field) => field.section)

  return (
    <>
      <DialogHeader>
        <DialogTitle className="flex items-center gap-2">
          <Download className="size-5" aria-hidden />
          {title}
        </DialogTitle>
      </DialogHeader>
      <Alert>
        Se exportarán <b>{recordCount}</b> {recordCount === 1 ? "registro" : "registros"}
        {description ? ` — ${description}` : "."}
      </Alert>
      {[...sections].map(([section, sectionFields]) => {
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
      <Choices legend="Formato de exportación">
        {FORMATS.filter((option) => allowCsv || option.format !== "csv").map(
          ({ format: option, ...card }) => (
            <RadioCard
              key={option}
              group="export-format"
              mark={option === "xlsx" && <Badge tone="good">Recomendado</Badge>}
              checked={format === option}
              onChoose={() => setFormat(option)}
              {...card}
            />
          ),
        )}
      </Choices>
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          Cancelar
        </Button>
        <Button
          busy={isSubmitting}
          disabled={recordCount <= 0 || selectedKeys.length === 0}
          onClick={() => onSubmit({ format, selectedKeys })}
        >
          <Download aria-hidden />
          Exportar
        </Button>
      </DialogFooter>
    </>
  )
}
