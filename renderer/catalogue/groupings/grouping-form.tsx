/*
 * Wraps the record dialog for groupings: a save first asks agrees, if there is one, and then hands
 * the payload to mutate with the store's id, or null for a new row.
 */
import type { ComponentProps } from "react"
import type { FieldValues } from "react-hook-form"
import { z } from "zod"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"

/**
 * One character that is not white space is enough: "   " is refused, while " Caja " passes and
 * keeps its spaces.
 */
export const groupingName = z.string().regex(/\S/, "El nombre es requerido.")

type DialogProps<Row, Values extends FieldValues> = ComponentProps<typeof RecordDialog<Row, Values, Row>>

/** The packaging and the category dialog. */
export const GroupingForm = <Row, Values extends FieldValues>({
  store,
  mutate,
  agrees,
  ...dialog
}: Omit<DialogProps<Row, Values>, "store" | "save" | "submitLabel"> & {
  store: FormStore<Row>
  mutate: (change: { id: number | null; payload: NoInfer<Values> }) => Promise<Row>
  /** Asks about what a change does to the products; "no" keeps the form open. */
  agrees?: (payload: NoInfer<Values>, stored: Row) => Promise<boolean>
}) => (
  <RecordDialog
    store={store}
    className="w-[26rem]"
    save={async (payload: Values, stored) => {
      // Only a change to a stored row is asked about. The question comes before mutate, so a "no"
      // sends nothing.
      if (stored && agrees && !(await agrees(payload, stored))) return false
      return mutate({ id: store.editId, payload })
    }}
    submitLabel={store.editId ? "Guardar" : "Crear"}
    {...dialog}
  />
)
