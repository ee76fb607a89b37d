/*
 * Draws a till dialog around the fields it is given, with the heading, the error and the footer.
 * The caller's form object decides whether it shows and receives both the closing and the
 * submitting.
 */
import type { ReactNode } from "react"
import { Alert } from "../shell/kit/alert.tsx"
import { Button } from "../shell/kit/button.tsx"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../shell/kit/dialog.tsx"
import { TillDialog } from "../shell/kit/till-dialog.tsx"

/** The frame of a form that `useDialogForm` runs; `submit` is its submit button. */
export function FormDialog({
  title,
  description,
  form,
  submit,
  children,
}: {
  title: string
  description?: string
  form: { isOpen: boolean; isLoading: boolean; error?: string; closeForm(): void; handleSubmit(): unknown }
  submit: ReactNode
  children: ReactNode
}) {
  // Nothing is rendered while closed, so state held inside the dialog's own elements does not
  // survive to the next opening.
  if (!form.isOpen) return null
  return (
    <TillDialog className="w-[440px]" onClose={form.closeForm}>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        {description && <DialogDescription>{description}</DialogDescription>}
      </DialogHeader>
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault()
          form.handleSubmit()
        }}
      >
        {children}
        {form.error && <Alert variant="destructive">{form.error}</Alert>}
        <DialogFooter>
          <Button variant="outline" disabled={form.isLoading} onClick={form.closeForm}>
            Cancelar
          </Button>
          {submit}
        </DialogFooter>
      </form>
    </TillDialog>
  )
}
