/*
 * Runs a mode change for the switch dialogs and holds its busy flag and error text. Closing and
 * applying are both refused while a change is running.
 */
import { useState } from "react"
import { failureText } from "../../shell/http/api-error.ts"

export interface SwitchDialogProps {
  open: boolean
  onClose: () => void
}

/** A switch that succeeds ends this window, so its dialog stays busy until then. */
export function useModeSwitch(onClose: () => void) {
  const [isApplying, setApplying] = useState(false)
  const [error, setError] = useState("")
  return {
    isApplying,
    error,
    close: () => {
      if (isApplying) return
      setError("")
      onClose()
    },
    // Takes a function, not a promise, so that a second call is turned away before its change has
    // begun.
    apply: async (change: () => Promise<{ success: boolean; message?: string }>, fallback: string) => {
      if (isApplying) return
      setError("")
      setApplying(true)
      try {
        const { success, message } = await change()
        // Leaves without resetting isApplying; only a refusal or a thrown failure frees the dialog
        // for another try.
        if (success) return
        setError(message || fallback)
      } catch (failure) {
        setError(failureText(failure, "Error inesperado"))
      }
      setApplying(false)
    },
  }
}
