/*
 * Edits how many points customers earn for the money they spend. RecordRead fetches the stored
 * settings, SettingsForm turns them into a form checked by the schema, and `save` writes them
 * back. The amounts can be edited only while the system is switched on, and a sentence below them
 * spells out the rule as it is being typed.
 */
import { Gift } from "lucide-react"
import { useWatch } from "react-hook-form"
import { z } from "zod"
import type { CustomerPointsConfig } from "../../../common/access/customers.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { AmountField, SwitchField } from "../../shell/forms/form-fields.tsx"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { customerPoints } from "../../shell/settings/app-settings.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { OffNote } from "./off-note.tsx"

/**
 * Both amounts are checked even when the system is off. A base of 0.5 passes but 0 does not; the
 * points must be whole, so 1 passes while 0 and 1.5 are refused.
 */
const customerPointsSchema = z.object({
  enabled: z.boolean(),
  pesoBase: z.number("Debe ser un número válido").positive("Debe ser mayor que 0"),
  perBase: z
    .number("Debe ser un número válido")
    .int("Debe ser un número entero")
    .min(1, "Debe ser al menos 1"),
})

/**
 * The message comes after the update has gone through. If that fails, no success is announced and
 * the failure goes on to the caller. The stored settings are returned, not the values that were
 * typed.
 */
async function save(values: CustomerPointsConfig) {
  const saved = await customerPoints.update(values)
  toast.fire({ icon: "success", title: "Configuración guardada" })
  return saved
}

export const CustomerPointsCard = () => (
  <SettingsCard
    icon={Gift}
    eyebrow="Punto de venta"
    title="Sistema de puntos"
    description="Recompensa a tus clientes con puntos por cada compra según el monto gastado."
  >
    <RecordRead read={customerPoints.get} what="la configuración de puntos">
      {(record) => (
        <SettingsForm
          record={record}
          schema={customerPointsSchema}
          toValues={(stored) => stored}
          save={save}
          busyLabel="Guardando"
          actions={<OffNote>Los clientes no acumularán puntos</OffNote>}
        >
          <SwitchField name="enabled" title="Activar sistema de puntos" />
          <PointFields />
        </SettingsForm>
      )}
    </RecordRead>
  </SettingsCard>
)

/**
 * A component of its own because useWatch finds the form through its context, and so must run
 * below SettingsForm.
 */
function PointFields() {
  // The values arrive in the order of the names. With perBase at 1 the sentence reads "se otorga 1
  // punto", with 2 "se otorgan 2 puntos". Switching the system off disables the fieldset, and with
  // it the inputs inside, without hiding them.
  const [isOn, pesoBase, perBase] = useWatch({ name: ["enabled", "pesoBase", "perBase"] })
  return (
    <fieldset disabled={!isOn} className="two-columns">
      <AmountField
        name="pesoBase"
        label="Pesos por punto"
        hint="Monto base para otorgar puntos"
        prefix="$ "
        placeholder="$ 1.000"
      />
      <AmountField
        name="perBase"
        label="Puntos otorgados"
        hint="Puntos ganados por monto base"
        decimalScale={0}
        placeholder="1"
      />
      <p>
        Por cada <b>{formatCurrency(pesoBase)}</b> {perBase === 1 ? "se otorga" : "se otorgan"}{" "}
        <b>{formatNumber(perBase)}</b> {perBase === 1 ? "punto" : "puntos"}
      </p>
    </fieldset>
  )
}
