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
  const [isSaving, setSaving] = useState(false)
  const { label, icon: Icon } = SERIES[series.ticket_type]
  const close = () => setEditing(false)
  const save = async (prefix: string) => {
    close()
    if (prefix === series.prefix) return
    setSaving(true)
    try {
      await updatePrefix(series.id, prefix)
      bridge().dialog.alert("El prefijo se actualizó correctamente.", "info", "Consecutivo actualizado")
    } catch (failure) {
      failureAlert("No se pudo actualizar el prefijo. Inténtalo de nuevo.")(failure)
    } finally {
      setSaving(false)
    }
  }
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
        <PrefixEditor
          stored={series.prefix}
          label={label}
          isSaving={isSaving}
          onSubmit={save}
          onCancel={close}
        />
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

function PrefixEditor({
  stored,
  label,
  isSaving,
  onSubmit,
  onCancel,
}: {
  stored: string
  label: string
  /** The prefix that was typed before this one is on its way. */
  isSaving: boolean
  onSubmit: (prefix: string) => void
  onCancel: () => void
}) {
  const form = useSchemaForm(prefixFormSchema, { prefix: stored })
  const { isValid, errors } = form.formState
  return (
    <form noValidate onSubmit={form.handleSubmit(({ prefix }) => onSubmit(prefix))}>
      <Field label={`Prefijo para ${label}`} hideLabel error={errors.prefix?.message}>
        <Input
          autoFocus
          spellCheck={false}
          className="font-mono uppercase"
          readOnly={isSaving}
          {...form.register("prefix")}
        />
      </Field>
      <Button
        type="submit"
        size="icon"
        aria-label="Guardar prefijo"
        title="Guardar prefijo"
        busy={isSaving}
        disabled={!isValid}
      >
        <Check aria-hidden />
      </Button>
      <IconButton
        variant="outline"
        label="Cancelar edición"
        icon={X}
        disabled={isSaving}
        onClick={onCancel}
      />
    </form>
  )
}
