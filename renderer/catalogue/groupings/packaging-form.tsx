import { z } from "zod"
import { roundMoney } from "../../../common/amounts.ts"
import type { PackagingPayload } from "../../../common/catalogue/product-requests.ts"
import type { PackagingRow } from "../../../common/catalogue/products.ts"
import { toPackageStock } from "../../../common/catalogue/units.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { AmountField, TextField } from "../../shell/forms/form-fields.tsx"
import { usePackagingFormStore } from "../form-stores.ts"
import { GroupingForm, groupingName } from "./grouping-form.tsx"
import { packagingService, usePackagingMutation } from "./packaging-service.ts"

const packagingSchema = z.object({
  name: groupingName,
  // Stored with two decimals: anything smaller would become 0.
  value: z
    .number()
    .min(0.01, "El valor debe ser al menos 0,01.")
    .max(99_999_999_999, "El valor es demasiado grande."),
})

const toValues = (stored?: PackagingRow) => ({ name: stored?.name ?? "", value: stored?.value ?? 0 })

/** Each product that has the packaging is counted anew, at the cost and the price that it had. */
async function agreesToValue({ value }: PackagingPayload, stored: PackagingRow): Promise<boolean> {
  if (value === stored.value) return true
  const products = await packagingService.readProducts(stored.id)
  if (products.length === 0) return true
  const worth = (value: number) =>
    products
      .filter(({ parent_id, stock }) => parent_id === null && stock > 0)
      .reduce((total, { stock, cost }) => total + toPackageStock(stock, value) * cost, 0)
  const [before, after] = [stored.value, value].map((value) => formatCurrency(roundMoney(worth(value))))
  const hasPresentations = products.some(({ parent_id }) => parent_id !== null)
  const parts = [
    `${formatCount(products.length, "producto usa", "productos usan")} este empaque. Su costo y su precio no cambian${before === after ? "." : `, y su inventario pasa de ${before} a ${after}.`}`,
    ...(hasPresentations
      ? ["Abre después cada presentación y guárdala, para que su costo se calcule de nuevo."]
      : []),
    "Si solo uno viene distinto, crea otro empaque. ¿Deseas cambiar el valor?",
  ]
  return bridge().dialog.confirm(parts.join("\n\n"), "Cambiar el valor del empaque")
}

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
      agrees={agreesToValue}
      failed="Error al guardar el empaque"
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: LIBRA x250g" />
      <AmountField
        name="value"
        label="Valor"
        hint="Cuántas unidades de tu inventario trae: una docena, 12; la décima parte de un frasco, 0,1."
        placeholder="Ej: 250"
        decimalScale={8}
      />
    </GroupingForm>
  )
}
