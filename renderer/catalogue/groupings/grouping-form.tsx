import type { ReactNode } from "react"
import type { FieldValues, UseFormReturn } from "react-hook-form"
import { z } from "zod"
import { DialogForm } from "../../shell/forms/form-dialog.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"

export const groupingName = z.string().regex(/\S/, "El nombre es requerido.")

/** The inside of the packaging and the category dialog. Whoever opened it to create gets the new record. */
export function GroupingForm<Values extends FieldValues, Row>({
  store,
  form,
  mutate,
  failed,
  children,
}: {
  store: FormStore<Row>
  form: UseFormReturn<Values>
  mutate: (change: { id: number | null; payload: NoInfer<Values> }) => Promise<Row>
  /** For a failure that has no text of its own. */
  failed: string
  children: ReactNode
}) {
  const save = (payload: Values) =>
    store.save(async () => {
      const record = await mutate({ id: store.editId, payload })
      store.onCreated?.(record)
    }, failed)

  return (
    <DialogForm store={store} form={form} onSubmit={save} submitLabel={store.editId ? "Guardar" : "Crear"}>
      {children}
    </DialogForm>
  )
}
