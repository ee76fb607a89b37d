import { useState } from "react"
import { alertFailure } from "../forms/alert-failure.ts"
import { useRunning } from "../forms/use-running.ts"

/** The life of a dialog that writes a file: it stays while that lasts, and after a failure, with its choices. */
export function useExportDialog(fallback: string) {
  const [isOpen, setOpen] = useState(false)
  const [isExporting, runOnce] = useRunning()

  const run = (write: () => Promise<void>) =>
    runOnce(async () => {
      try {
        await write()
        setOpen(false)
      } catch (failure) {
        void alertFailure(failure, fallback, "Error al exportar")
      }
    })

  return { isOpen, isExporting, run, open: () => setOpen(true), close: () => setOpen(isExporting) }
}
