/*
 * Lets a restaurant switch order numbers on, set the highest number and restart the counter. The
 * switch and the maximum are form values saved together, while the counter is only displayed and
 * goes back to its start through a request of its own. Both requests answer with the full
 * settings, which replace the state behind the displayed figures, so these follow either path.
 */
import { RotateCcw, TicketCheck } from "lucide-react"
import { useState } from "react"
import { useFormContext, useWatch } from "react-hook-form"
import { z } from "zod"
import type { TurnSettings } from "../../../common/access/app-settings.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { NumberField, SwitchField } from "../../shell/forms/form-fields.tsx"
import { type OpenRecord, RecordRead } from "../../shell/forms/record-form.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { Button } from "../../shell/kit/button.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { turnos } from "../../shell/settings/app-settings.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"

const MOST_TURNS = 99

const turnosSchema = z.object({
  enabled: z.boolean(),
  max: z
    .number("Requerido")
    .min(1, "Mínimo 1")
    .max(MOST_TURNS, `Máximo ${MOST_TURNS}`)
    .int("Debe ser un número entero"),
})

/**
 * The later spread wins, so the defaults fill only keys that the answer lacks. A key that is
 * present with null would still override its default.
 */
const readTurnos = async (): Promise<TurnSettings> => ({
  ...{ enabled: false, max: MOST_TURNS, counter: 0 },
  ...(await turnos.get()),
})

const resetTurnosCounter = () => payloadOf(api.post<TurnSettings>("/app-settings/turnos/reset"))

/**
 * Wraps to 1 at the maximum: with max 99, counter 98 gives 99 and counter 99 gives 1. The >= also
 * covers a maximum lowered beneath the counter, such as counter 50 with max 20.
 */
const nextTurn = ({ counter, max }: TurnSettings) => (counter >= max ? 1 : counter + 1)

/** The numbers by which a restaurant calls its orders. */
export const TurnosCard = () => (
  <SettingsCard
    icon={TicketCheck}
    eyebrow="Punto de venta · Restaurante"
    title="Turnos de pedido"
    description="El número con el que se llama cada pedido."
  >
    <RecordRead read={readTurnos} what="la configuración de turnos">
      {(record) => <TurnosForm record={record} />}
    </RecordRead>
  </SettingsCard>
)

/**
 * The counter stays out of the form values, so saving does not send back the number that was
 * current when the form opened.
 */
const toValues = ({ enabled, max }: TurnSettings) => ({ enabled, max })

function TurnosForm({ record }: { record: OpenRecord<TurnSettings> }) {
  // Starts from the stored record and then changes only through setShown, since useState ignores
  // later initial values.
  const [shown, setShown] = useState(record.stored)
  return (
    <SettingsForm
      record={record}
      schema={turnosSchema}
      toValues={toValues}
      save={async (values) => {
        const saved = await turnos.update(values)
        // The figures take the saved answer, not the typed values, so a new maximum shows in the
        // cycle only after saving.
        setShown(saved)
        toast.fire({
          icon: "success",
          title: saved.enabled
            ? "Turnos activados: cada pedido imprimirá su ticket de turno"
            : "Turnos desactivados",
        })
        return saved
      }}
      failed="No se pudo guardar la configuración de turnos"
      actions={<ResetButton isAtStart={shown.counter === 0} onReset={setShown} />}
    >
      <TurnosSwitch />
      <StatStrip
        ariaLabel="Turnos"
        items={[
          { label: "Próximo turno", value: nextTurn(shown) },
          { label: "Último asignado", value: shown.counter },
          { label: "Ciclo", value: `1–${shown.max}` },
        ]}
      />
      <NumberField name="max" label="Cantidad máxima de turnos" hint={`Entre 1 y ${MOST_TURNS}.`} />
    </SettingsForm>
  )
}

/**
 * Watching needs the form context, which exists only beneath SettingsForm. TurnosForm renders that
 * form and so could not call useWatch this way itself.
 */
const TurnosSwitch = () => (
  <SwitchField
    name="enabled"
    title="Activar turnos de pedido"
    hint={
      useWatch({ name: "enabled" })
        ? "Activo: cada pedido enviado recibe un turno e imprime un 2º ticket con el número grande, la fecha y la hora. Al llegar al tope, el contador reinicia en 1."
        : "Inactivo: los pedidos no reciben turno ni imprimen el ticket de turno."
    }
  />
)

function ResetButton({ isAtStart, onReset }: { isAtStart: boolean; onReset: (turns: TurnSettings) => void }) {
  // No reset can be started while a save is running, whose answer also goes into the displayed
  // figures.
  const { isSubmitting } = useFormContext().formState
  const [isResetting, run] = useRunning()
  const reset = async () => {
    try {
      // Runs only after the request has succeeded; a failure leaves the old figures standing. A
      // returned counter of 0 then disables the button.
      onReset(await resetTurnosCounter())
      toast.fire({ icon: "success", title: "Contador de turnos reiniciado" })
    } catch (failure) {
      toastFailure(failure, "No se pudo reiniciar el contador")
    }
  }
  return (
    <Button
      variant="outline"
      busy={isResetting}
      disabled={isAtStart || isSubmitting}
      onClick={() => run(reset)}
    >
      <RotateCcw aria-hidden />
      Reiniciar contador
    </Button>
  )
}
