import type { ReactNode } from "react"
import type { FieldValues, UseFormReturn } from "react-hook-form"
import { z } from "zod"
import { Alert } from "../../shell/kit/alert.tsx"
import { DialogFooter, DialogHeader, DialogTitle } from "../../shell/kit/dialog.tsx"
import { CheckedForm, FormButtons } from "../form-dialog.tsx"
import type { FormStore } from "../form-stores.ts"

export const groupingName = z.string().regex(/\S/, "El nombre es requerido.")

/** The inside of the packaging and the category dialog. Whoever opened it to create gets the new record. */
export function GroupingForm<Values extends FieldValues, Row>({
  store,
  form,
  mutate,
  title,
  failed,
  children,
}: {
  store: FormStore<Row>
  form: UseFormReturn<Values>
  mutate: (change: { id: number | null; payload: NoInfer<Values> }) => Promise<Row>
  title: string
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
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
      </DialogHeader>
      <CheckedForm form={form} onSubmit={save}>
        {store.error && <Alert variant="destructive">{store.error}</Alert>}
        {children}
        <DialogFooter>
          <FormButtons store={store} submitLabel={store.editId ? "Guardar" : "Crear"} />
        </DialogFooter>
      </CheckedForm>
    </>
  )
}
