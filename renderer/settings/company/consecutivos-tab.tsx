import { useQuery } from "@tanstack/react-query"
import {
  Check,
  ClipboardList,
  FileMinus,
  FilePlus,
  HandCoins,
  Hash,
  type LucideIcon,
  Pencil,
  Receipt,
  ShoppingCart,
  X,
} from "lucide-react"
import { useState } from "react"
import { z } from "zod"
import { prefixSchema, type TicketSeries } from "../../../common/access/numbering.ts"
import type { TicketSettingType } from "../../../common/enumerations.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import { useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { api, payloadOf } from "../../shell/http/api.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"
import { SettingsCard } from "../settings-card.tsx"

const SERIES: Record<TicketSettingType, { label: string; icon: LucideIcon }> = {
  ORDER: { label: "Pedidos", icon: ClipboardList },
  SALE: { label: "Ventas", icon: Receipt },
  CREDIT_NOTE: { label: "Notas crédito", icon: FileMinus },
  DEBIT_NOTE: { label: "Notas débito", icon: FilePlus },
  PURCHASE: { label: "Compras", icon: ShoppingCart },
  PURCHASE_PAYMENT: { label: "Abonos a compras", icon: HandCoins },
}

const prefixFormSchema = z.object({ prefix: prefixSchema })

const getTicketSettings = () => payloadOf(api.get<TicketSeries[]>("/ticket-settings"))

async function updatePrefix(id: number, prefix: string) {
  await api.put(`/ticket-settings/${id}`, { prefix })
  await refresh(SETTINGS_QUERY_KEYS.ticketSettings)
}

export function ConsecutivosTab() {
  const query = useQuery({
    queryKey: SETTINGS_QUERY_KEYS.ticketSettings,
    queryFn: getTicketSettings,
    refetchOnMount: "always",
  })
  return (
    <SettingsCard
      icon={Hash}
      title="Consecutivos"
      description="El prefijo con el que empieza el número de cada documento."
    >
      <Alert variant="warning">
        Cambiar el prefijo solo afecta a los próximos consecutivos. Los documentos ya emitidos conservan su
        número original.
      </Alert>
      <Loaded query={query} what="los consecutivos" tellsStale>
        {(series) => (
          <ul className="series-list">
            {series.map((each) => (
              <ConsecutivoRow key={each.id} series={each} />
            ))}
            {series.length === 0 && <li className="quiet">No hay consecutivos configurados todavía.</li>}
          </ul>
        )}
      </Loaded>
    </SettingsCard>
  )
}

function ConsecutivoRow({ series }: { series: TicketSeries }) {
  const [isEditing, setEditing] = useState<boolean>()
  const { label, icon: Icon } = SERIES[series.ticket_type]
  return (
    <li>
      <i className="tile" aria-hidden>
        <Icon />
      </i>
      <div>
        <strong>{label}</strong>
        <small>
          Último emitido: <code>{series.current_number}</code> | Próximo: <code>{series.next_preview}</code>
        </small>
      </div>
      {isEditing ? (
        <PrefixEditor series={series} label={label} onClose={() => setEditing(false)} />
      ) : (
        <>
          <code className="pill">{series.prefix}</code>
          <IconButton
            variant="outline"
            label={`Editar prefijo de ${label}`}
            icon={Pencil}
            // Back from its editor.
            autoFocus={isEditing === false}
            onClick={() => setEditing(true)}
          />
        </>
      )}
    </li>
  )
}

/** Stays open, with what was typed, until the new prefix is saved. */
function PrefixEditor({
  series,
  label,
  onClose,
}: {
  series: TicketSeries
  label: string
  onClose: () => void
}) {
  const form = useSchemaForm(prefixFormSchema, { prefix: series.prefix })
  const { isSubmitting, isValid, errors } = form.formState
  const save = form.handleSubmit(async ({ prefix }) => {
    if (prefix === series.prefix) return onClose()
    try {
      await updatePrefix(series.id, prefix)
    } catch (failure) {
      return failureAlert("No se pudo actualizar el prefijo. Inténtalo de nuevo.")(failure)
    }
    onClose()
    bridge().dialog.alert("El prefijo se actualizó correctamente.", "info", "Consecutivo actualizado")
  })
  return (
    <form noValidate onSubmit={save}>
      <Field label={`Prefijo para ${label}`} hideLabel error={errors.prefix?.message}>
        <Input
          autoFocus
          spellCheck={false}
          className="font-mono uppercase"
          readOnly={isSubmitting}
          {...form.register("prefix")}
        />
      </Field>
      <Button
        type="submit"
        size="icon"
        aria-label="Guardar prefijo"
        title="Guardar prefijo"
        busy={isSubmitting}
        disabled={!isValid}
      >
        <Check aria-hidden />
      </Button>
      <IconButton
        variant="outline"
        label="Cancelar edición"
        icon={X}
        disabled={isSubmitting}
        onClick={onClose}
      />
    </form>
  )
}
