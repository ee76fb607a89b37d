import type { LucideIcon } from "lucide-react"
import { type FormEvent, type ReactNode, useEffect, useRef } from "react"
import { type FieldValues, FormProvider, type UseFormReturn } from "react-hook-form"
import { Alert } from "../kit/alert.tsx"
import { Button, type ButtonVariant } from "../kit/button.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../kit/layers/dialog.tsx"
import type { DialogState } from "./form-store.ts"
import { SentFields } from "./sent-fields.tsx"

/**
 * The dialog of a form store. What stands inside is made anew at each opening, so the form's state belongs
 * in a component of its own there.
 */
export function FormDialog({
  store: { isOpen, opening, close },
  icon,
  title,
  description,
  className,
  children,
}: {
  store: DialogState
  /** Before the title. */
  icon?: LucideIcon
  /** Left out by a form that draws its own head. */
  title?: ReactNode
  description?: ReactNode
  className?: string
  children: ReactNode
}) {
  return (
    <Dialog open={isOpen} onOpenChange={close}>
      <DialogContent key={opening} className={className}>
        {title && (
          <DialogHeader>
            <DialogTitle icon={icon}>{title}</DialogTitle>
            {description && <DialogDescription>{description}</DialogDescription>}
          </DialogHeader>
        )}
        {children}
      </DialogContent>
    </Dialog>
  )
}

/** The form under a dialog that was opened from it must not be sent along. */
const submitting = (submit: () => unknown) => (event: FormEvent) => {
  event.preventDefault()
  event.stopPropagation()
  submit()
}

/** The frame around a password or a search is marked too, and can't take the keyboard. */
const INVALID_CONTROL = ':is(input, textarea, button)[aria-invalid="true"]'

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
  const { submitCount, isDirty } = form.formState
  useEffect(() => {
    if (submitCount > 0) element.current?.querySelector<HTMLElement>(INVALID_CONTROL)?.focus()
  }, [submitCount])
  return (
    <FormProvider {...form}>
      <form
        ref={element}
        noValidate
        data-unsaved={isDirty || undefined}
        onSubmit={submitting(form.handleSubmit(onSubmit))}
      >
        {children}
      </form>
    </FormProvider>
  )
}

interface SubmitButton {
  submitLabel: string
  /** Stands beside the spinner while the form is sent; without it the spinner covers the label. */
  busyLabel?: string
  submitVariant?: ButtonVariant
  canSubmit?: boolean
  /** What is still to be filled in, such as "Elige el destino": it stands beside the button, which waits for it. */
  missing?: string | false
  /** For a dialog that only asks to confirm. */
  autoFocus?: boolean
}

export function FormButtons({
  store: { isSaving, close },
  submitLabel,
  busyLabel,
  submitVariant,
  canSubmit = true,
  missing,
  autoFocus,
}: SubmitButton & {
  /** A form that stands in a page has nothing to close. */
  store: Pick<DialogState, "isSaving"> & Partial<Pick<DialogState, "close">>
}) {
  return (
    <>
      {missing && <small className="quiet mr-auto self-center text-xs">{missing}</small>}
      {close && (
        <Button variant="outline" disabled={isSaving} onClick={close}>
          Cancelar
        </Button>
      )}
      <Button
        type="submit"
        autoFocus={autoFocus}
        variant={submitVariant}
        busy={isSaving}
        busyLabel={busyLabel}
        disabled={!canSubmit || Boolean(missing)}
      >
        {submitLabel}
      </Button>
    </>
  )
}

/** A long form was scrolled down to its buttons. */
const bringIntoView = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: "nearest" })

/** The inside of a `FormDialog`: why the last save failed, the fields, the buttons. */
export function DialogForm<Values extends FieldValues>({
  store,
  form,
  onSubmit,
  children,
  ...button
}: SubmitButton & { store: DialogState; children: ReactNode } & (
    | { form: UseFormReturn<Values>; onSubmit: (values: Values) => unknown }
    | { form?: undefined; onSubmit: () => unknown }
  )) {
  const content = (
    <>
      {store.error && (
        <Alert ref={bringIntoView} variant="destructive">
          {store.error}
        </Alert>
      )}
      <SentFields isSaving={store.isSaving}>{children}</SentFields>
      <DialogFooter>
        <FormButtons store={store} {...button} />
      </DialogFooter>
    </>
  )
  return form ? (
    <CheckedForm form={form} onSubmit={onSubmit}>
      {content}
    </CheckedForm>
  ) : (
    <form noValidate onSubmit={submitting(onSubmit as () => unknown)}>
      {content}
    </form>
  )
}
