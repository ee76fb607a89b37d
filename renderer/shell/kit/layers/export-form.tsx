/*
 * Lays out an export dialog and keeps one piece of state, the chosen format. The caller's own
 * choices come in as `children` and stay with the caller, which tells through `canExport` whether
 * they suffice. Pressing export passes the format to `onSubmit`. It has to stand inside a dialog,
 * because its title is Radix's.
 */
import { Download, type LucideIcon } from "lucide-react"
import { type ReactNode, useState } from "react"
import { Alert } from "../alert.tsx"
import { Button } from "../button.tsx"
import { Choices } from "../fields/choices.tsx"
import { DialogFooter, DialogHeader, DialogTitle } from "./dialog.tsx"

interface FormatOption<Format> {
  format: Format
  icon: LucideIcon
  name: string
  mark?: ReactNode
  /** What it is good for, under its name. */
  use: string
}

/** What every export dialog holds around its own choices: title, note, the file's format and the two buttons. */
export function ExportForm<Format extends string>({
  title,
  note,
  formatLegend,
  formats,
  canExport,
  isSubmitting,
  onSubmit,
  onClose,
  children,
}: {
  title: string
  note: ReactNode
  formatLegend: string
  /** The first is chosen at the start. */
  formats: readonly FormatOption<Format>[]
  /**
   * Blocks the export button only; cancelling stays possible.
   */
  canExport: boolean
  /**
   * Disables the cancel button and shows the export button as busy.
   */
  isSubmitting: boolean
  onSubmit: (format: Format) => void
  onClose: () => void
  children: ReactNode
}) {
  // `formats` needs at least one entry, as the first is read without a check. It counts on mount
  // only: a list that changes later does not move the choice.
  const [chosen, setChosen] = useState(formats[0]!.format)
  return (
    <>
      <DialogHeader>
        <DialogTitle icon={Download}>{title}</DialogTitle>
      </DialogHeader>
      <Alert>{note}</Alert>
      {children}
      <Choices legend={formatLegend}>
        {formats.map(({ format, icon: Icon, name, mark, use }) => (
          <label key={format} className="choice card">
            <input
              type="radio"
              name="export-format"
              className="radio"
              checked={format === chosen}
              onChange={() => setChosen(format)}
            />
            <Icon aria-hidden />
            <span>
              <strong>{name}</strong> {mark}
              <small>{use}</small>
            </span>
          </label>
        ))}
      </Choices>
      <DialogFooter>
        <Button variant="outline" disabled={isSubmitting} onClick={onClose}>
          Cancelar
        </Button>
        <Button busy={isSubmitting} disabled={!canExport} onClick={() => onSubmit(chosen)}>
          <Download aria-hidden />
          Exportar
        </Button>
      </DialogFooter>
    </>
  )
}
