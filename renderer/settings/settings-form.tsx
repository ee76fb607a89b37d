import { type LucideIcon, Save } from "lucide-react"
import { type ReactNode, useState } from "react"
import { type FieldValues, FormProvider } from "react-hook-form"
import { toastFailure } from "../shell/forms/alert-failure.ts"
import { useKeptFocus } from "../shell/forms/kept-focus.ts"
import { type OpenRecord, type RecordShape, useRecordForm } from "../shell/forms/record-form.tsx"
import { failureText, mayClose } from "../shell/http/api-error.ts"
import { Alert } from "../shell/kit/alert.tsx"
import { Button } from "../shell/kit/button.tsx"
import { joinClasses } from "../shell/kit/join-classes.ts"

/**
 * Fields with their own save button, which waits for a change. Give it a record that was read after the tab opened
 * (`RecordRead`): it fills itself once.
 */
export function SettingsForm<Stored, Values extends FieldValues>({
  record,
  save: send,
  failed = "No se pudo guardar la configuración",
  failsInPlace = false,
  submitIcon: SubmitIcon = Save,
  submitLabel = "Guardar",
  busyLabel,
  savesUnchanged = false,
  disabled = false,
  actions,
  className,
  children,
  ...shape
}: RecordShape<Stored, Values> & {
  record: OpenRecord<Stored>
  /** Answers the record as it is now saved. */
  save: (values: Values, stored: Stored) => Promise<Stored>
  /** What to say of a failure that brings no text. */
  failed?: string
  /** Tells a failure above the fields, until the next save, instead of in a toast. */
  failsInPlace?: boolean
  submitIcon?: LucideIcon
  /** An empty one leaves the button out. */
  submitLabel?: string
  /** What the button says while it saves. */
  busyLabel?: string
  savesUnchanged?: boolean
  /** Nobody may change it, or other work on the same record is under way. */
  disabled?: boolean
  /** Further buttons, or an `<em>` at the left, before the save button. */
  actions?: ReactNode
  className?: string
  children: ReactNode
}) {
  const { form, save, fill } = useRecordForm(record, shape)
  const { isSubmitting, isDirty } = form.formState
  const [failure, setFailure] = useState<string>()
  const keepFocus = useKeptFocus()
  const submit = form.handleSubmit(async (values) => {
    setFailure(undefined)
    try {
      fill(await save(values, send))
    } catch (failure) {
      // The values are stored. If they can't be read, the form keeps its own, and may be saved again.
      if (mayClose(failure)) await record.read().then(fill, () => {})
      else if (failsInPlace) return setFailure(failureText(failure, failed))
      toastFailure(failure, failed)
    }
  })
  return (
    <FormProvider {...form}>
      <form
        noValidate
        onSubmit={(event) => {
          keepFocus()
          submit(event)
        }}
        className="settings-form"
      >
        {failure && <Alert variant="destructive">{failure}</Alert>}
        <fieldset disabled={isSubmitting || disabled} className={joinClasses("fields", className)}>
          {children}
        </fieldset>
        {submitLabel && (
          <footer>
            {actions}
            <Button
              type="submit"
              busy={isSubmitting}
              busyLabel={busyLabel}
              disabled={disabled || (!isDirty && !savesUnchanged)}
            >
              <SubmitIcon aria-hidden />
              {submitLabel}
            </Button>
          </footer>
        )}
      </form>
    </FormProvider>
  )
}
