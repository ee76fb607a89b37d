import { type LucideIcon, Save } from "lucide-react"
import { type ReactNode, useEffect, useRef } from "react"
import { type DefaultValues, type FieldValues, FormProvider } from "react-hook-form"
import type { z } from "zod"
import { toastFailure } from "../shell/forms/alert-failure.ts"
import { useSchemaForm } from "../shell/forms/form-fields.tsx"
import { Button } from "../shell/kit/button.tsx"
import { joinClasses } from "../shell/kit/join-classes.ts"

/**
 * Fields with their own save button, which waits for a change. Give it values that were read after the tab
 * opened (`FreshRead`): it fills itself once.
 */
export function SettingsForm<Values extends FieldValues>({
  schema,
  startValues,
  save,
  failed = "No se pudo guardar la configuración",
  submitIcon: SubmitIcon = Save,
  submitLabel = "Guardar",
  savesUnchanged = false,
  actions,
  className,
  children,
}: {
  schema: z.ZodType<Values, Values>
  startValues: DefaultValues<Values>
  /** Answers the values as they are now saved. */
  save: (values: Values) => Promise<Values>
  /** What to say of a failure that brings no text. */
  failed?: string
  submitIcon?: LucideIcon
  submitLabel?: string
  savesUnchanged?: boolean
  /** Further buttons, or an `<em>` at the left, before the save button. */
  actions?: ReactNode
  className?: string
  children: ReactNode
}) {
  const form = useSchemaForm(schema, startValues)
  const { isSubmitting, isDirty } = form.formState
  const typedIn = useRef<Element>(null)
  useEffect(() => {
    // A field that is disabled while its form is saved loses the focus.
    if (!isSubmitting && document.activeElement === document.body)
      (typedIn.current as HTMLElement | null)?.focus()
  }, [isSubmitting])
  const submit = form.handleSubmit(async (values) => {
    typedIn.current = document.activeElement
    try {
      form.reset(await save(values))
    } catch (failure) {
      toastFailure(failure, failed)
    }
  })
  return (
    <FormProvider {...form}>
      <form noValidate onSubmit={submit} className="settings-form">
        <fieldset disabled={isSubmitting} className={joinClasses("fields", className)}>
          {children}
        </fieldset>
        <footer>
          {actions}
          <Button type="submit" busy={isSubmitting} disabled={!isDirty && !savesUnchanged}>
            <SubmitIcon aria-hidden />
            {submitLabel}
          </Button>
        </footer>
      </form>
    </FormProvider>
  )
}
