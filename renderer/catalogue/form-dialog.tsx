/*
 * Wraps a catalogue form in a dialog, checks it on submit and gives it its buttons. The form store
 * drives both the dialog and the buttons, while validation state comes from react-hook-form.
 */
import { type ReactNode, useEffect, useMemo, useRef } from "react"
import { type FieldValues, FormProvider, type UseFormReturn } from "react-hook-form"
import { Button } from "../shell/kit/button.tsx"
import { Dialog, DialogContent } from "../shell/kit/dialog.tsx"
import type { FormStore } from "./form-stores.ts"

/** The dialog of a form store. When it closes, the keyboard is back where it was opened from. */
export function FormDialog({
  store: { isOpen, opening, close },
  className,
  children,
}: {
  store: FormStore
  className?: string
  children: ReactNode
}) {
  // Read during render, before the new dialog content can mount and take the focus. It changes
  // just with `opening`, so later renders don't replace it with a field inside the dialog.
  const opener = useMemo(() => (opening ? (document.activeElement as HTMLElement) : null), [opening])
  return (
    <Dialog open={isOpen} onOpenChange={close}>
      <DialogContent
        key={opening}
        className={className}
        onCloseAutoFocus={() => document.activeElement === document.body && opener?.focus()}
      >
        {children}
      </DialogContent>
    </Dialog>
  )
}

/** Submits what the schema accepts; otherwise the keyboard goes to the first field to mend. */
export function CheckedForm<Values extends FieldValues>({
  form,
  onSubmit,
  children,
}: {
  form: UseFormReturn<Values>
  onSubmit: (values: Values) => unknown
  children: ReactNode
}) {
  const element = useRef<HTMLFormElement>(null)
  const { submitCount } = form.formState
  // Depends on the submit count and not on the errors, so the focus jumps once per attempt and not
  // while somebody is mending a field. The check for zero leaves the focus alone on mount.
  useEffect(() => {
    if (submitCount > 0) element.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus()
  }, [submitCount])
  return (
    <FormProvider {...form}>
      <form ref={element} noValidate onSubmit={form.handleSubmit(onSubmit)}>
        {children}
      </form>
    </FormProvider>
  )
}

/**
 * The submit button has no handler, so it has to stand inside the form element.
 */
export const FormButtons = ({
  store: { isSaving, close },
  submitLabel,
  canSubmit = true,
}: {
  store: FormStore
  submitLabel: string
  canSubmit?: boolean
}) => (
  <>
    <Button variant="outline" disabled={isSaving} onClick={close}>
      Cancelar
    </Button>
    <Button type="submit" busy={isSaving} disabled={!canSubmit}>
      {submitLabel}
    </Button>
  </>
)
