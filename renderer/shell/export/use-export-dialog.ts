import { useState } from "react"
import { alertFailure } from "../forms/alert-failure.ts"

/** The life of a dialog that writes a file: it stays while that lasts, and after a failure, with its choices. */
export function useExportDialog(fallback: string) {
  const [isOpen, setOpen] = useState(false)
  const [isExporting, setExporting] = useState(false)

  async function run(write: () => Promise<void>) {
    setExporting(true)
    try {
      await write()
      setOpen(false)
    } catch (failure) {
      void alertFailure(failure, fallback, "Error al exportar")
    } finally {
      setExporting(false)
    }
  }

  return { isOpen, isExporting, run, open: () => setOpen(true), close: () => setOpen(isExporting) }
}
