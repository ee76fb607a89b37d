/*
 * Gives the shared grouping dialog the two fields of a packaging, its name and the number of
 * inventory units it holds. The schema checks both before the packaging mutation gets them.
 */
import { useFormState } from "react-hook-form"
import { z } from "zod"
import { roundMoney } from "../../../common/amounts.ts"
import type { PackagingRow } from "../../../common/catalogue/products.ts"
import { AmountField, TextField } from "../../shell/forms/form-fields.tsx"
import { usePackagingFormStore } from "../form-stores.ts"
import { GroupingForm, groupingName } from "./grouping-form.tsx"
import { packagingService, usePackagingMutation } from "./packaging-service.ts"

/**
 * Both bounds are included, so 0.01 passes and 0.005 does not. A value of 0.125 is within the
 * bounds but fails the last check, because rounding it to two decimals changes it.
 */
const packagingSchema = z.object({
  name: groupingName,
  // Stored with two decimals.
  value: z
    .number()
    .min(0.01, "El valor debe ser al menos 0,01.")
    .max(99_999_999_999, "El valor es demasiado grande.")
    .refine((value) => value === roundMoney(value), "El valor admite hasta 2 decimales."),
})

/**
 * A new packaging starts at 0, which is below the minimum, so it cannot be saved before a value is
 * entered.
 */
const toValues = (stored?: PackagingRow) => ({ name: stored?.name ?? "", value: stored?.value ?? 0 })

const MEASURE = "Cuántas unidades de tu inventario trae: una docena, 12; la décima parte de un frasco, 0,1."
const SHARED =
  "Vale para todos los productos que lo usan: si solo uno viene distinto, crea otro empaque. Después revisa su stock, costo y precios, y guarda de nuevo sus presentaciones y combos con la cantidad correcta."

export function PackagingForm() {
  const store = usePackagingFormStore()
  return (
    <GroupingForm
      store={store}
      title={store.editId ? "Editar Empaque" : "Nuevo Empaque"}
      read={packagingService.read}
      unread={{ title: "Editar Empaque", text: "No se pudo cargar el empaque." }}
      schema={packagingSchema}
      toValues={toValues}
      mutate={usePackagingMutation().mutateAsync}
      failed="Error al guardar el empaque"
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: LIBRA x250g" />
      <ValueField isStored={store.mode === "edit"} />
    </GroupingForm>
  )
}

/**
 * Separate from PackagingForm because useFormState finds the form through React context, which
 * exists only inside the dialog.
 */
function ValueField({ isStored }: { isStored: boolean }) {
  // A field is dirty when it differs from the value the form started with. If 10 is stored, typing
  // 12 brings up the SHARED warning, and typing 10 again brings back MEASURE.
  const { dirtyFields } = useFormState<ReturnType<typeof toValues>>({ name: "value" })
  return (
    <AmountField
      name="value"
      label="Valor"
      hint={isStored && dirtyFields.value ? SHARED : MEASURE}
      separator=" "
      placeholder="Ej: 250"
      decimalScale={8}
    />
  )
}
