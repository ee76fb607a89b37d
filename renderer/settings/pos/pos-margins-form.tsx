/*
 * Edits up to three margin thresholds behind one switch. The stored record is flattened into form
 * fields by toFormValues, checked by posMarginsSchema and sent back as the payload that toPayload
 * builds. The fields watch the form while it is being typed in, so their state and hints follow
 * input that is not saved yet.
 */
import { Percent } from "lucide-react"
import { useWatch } from "react-hook-form"
import { NumberField, SwitchField } from "../../shell/forms/form-fields.tsx"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { posMargins } from "../../shell/settings/app-settings.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { OffNote } from "./off-note.tsx"
import {
  MARGIN_FIELDS,
  type PosMarginsValues,
  posMarginsSchema,
  toFormValues,
  toPayload,
} from "./pos-margins.ts"

/**
 * Hands back what the update returns, not the typed values. A rejected update skips the toast and
 * reaches the caller.
 */
async function save(values: PosMarginsValues) {
  const saved = await posMargins.update(toPayload(values))
  toast.fire({ icon: "success", title: "Configuración guardada correctamente" })
  return saved
}

export const POSMarginsForm = () => (
  <SettingsCard
    icon={Percent}
    eyebrow="Punto de venta"
    title="Validación de márgenes"
    description="Hasta 3 umbrales ascendentes para clasificar el margen de cada venta y bloquear las que caigan por debajo del mínimo."
  >
    <RecordRead read={posMargins.get} what="la configuración de márgenes">
      {(record) => (
        <SettingsForm
          record={record}
          schema={posMarginsSchema}
          toValues={toFormValues}
          save={save}
          busyLabel="Guardando"
          actions={<OffNote>El POS funciona sin restricciones de margen</OffNote>}
        >
          <SwitchField name="enabled" title="Activar validación de márgenes" />
          <MarginFields />
        </SettingsForm>
      )}
    </RecordRead>
  </SettingsCard>
)

function MarginFields() {
  const { enabled: isOn, ...margins } = useWatch<PosMarginsValues>()
  // The first filled field in order, or false while the switch is off. With only margin2 filled,
  // at 15, the payload is [15], so that value becomes the lowest threshold and its hint says that
  // it blocks the sale. The typeof test passes over null as well as a field that has no value yet.
  const lowest = isOn && MARGIN_FIELDS.find((field) => typeof margins[field] === "number")
  const hintOf = (field: string) =>
    field === lowest
      ? "Sin margen mínimo, este bloquea la venta."
      : "Para tu referencia: no cambia nada en el P.O.S"
  const percent = { decimalScale: 2, suffix: " %", placeholder: "0.00" }
  return (
    <fieldset disabled={!isOn} className="three-columns">
      <NumberField name="margin1" label="Margen mínimo" hint="Por debajo, la venta se bloquea" {...percent} />
      <NumberField name="margin2" label="Margen medio (opcional)" hint={hintOf("margin2")} {...percent} />
      <NumberField name="margin3" label="Margen ideal (opcional)" hint={hintOf("margin3")} {...percent} />
      <p>Orden ascendente estricto · ej. 10 &lt; 20 &lt; 40</p>
    </fieldset>
  )
}
