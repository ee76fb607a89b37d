import { useState } from "react"
import { useRunning } from "../shell/forms/use-running.ts"

/** A small form in a dialog: empty at every opening, one request at a time, and what was typed survives a failure. */
export function useDialogForm<Fields extends object>(empty: Fields) {
  const [isOpen, setIsOpen] = useState(false)
  const [formData, setFormData] = useState(empty)
  const [error, setError] = useState<string>()
  const [isLoading, send] = useRunning()

  const show = (open: boolean) => {
    setIsOpen(open)
    setFormData(empty)
    setError(undefined)
  }

  return {
    isOpen,
    isLoading,
    formData,
    error,
    setError,
    /** Its key pressed once more must not wipe what is typed. */
    openForm: () => void (isOpen || show(true)),
    closeForm: () => show(false),
    handleChangeField<Name extends keyof Fields>(name: Name, value: Fields[Name]) {
      setFormData((before) => ({ ...before, [name]: value }))
      setError(undefined)
    },
    send,
  }
}
