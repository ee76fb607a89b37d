import { useQuery } from "@tanstack/react-query"
import { CalendarClock, Mail } from "lucide-react"
import type { EmailAlertSettings } from "../../../common/access/app-settings.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { api, payloadOf } from "../../shell/http/api.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { CLOUD_ONLY, useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"
import { SwitchCard } from "../switch-card.tsx"

const ALERT_TYPE_CREDIT_DUE_TODAY = "CREDIT_DUE_TODAY"

const getEmailAlerts = () => payloadOf(api.get<EmailAlertSettings>("/email-alerts"))

async function setEmailAlert(type: string, enabled: boolean) {
  const saved = await payloadOf(api.put<{ enabled: boolean }>(`/email-alerts/${type}`, { enabled }))
  // The screen shows this even if the next read fails.
  queryClient.setQueryData<EmailAlertSettings>(
    SETTINGS_QUERY_KEYS.emailAlerts,
    (known) =>
      known && {
        ...known,
        alerts: known.alerts.map((alert) => (alert.type === type ? { ...alert, ...saved } : alert)),
      },
  )
  await refresh(SETTINGS_QUERY_KEYS.emailAlerts)
  return saved.enabled ? "Alerta activada" : "Alerta desactivada"
}

/** The e-mails that the cloud service sends to the administrator by itself. */
export function AlertsSettings() {
  const isCloud = useIsCloudMode()
  const { data, isFetching, error, refetch } = useQuery({
    queryKey: SETTINGS_QUERY_KEYS.emailAlerts,
    queryFn: getEmailAlerts,
    enabled: isCloud,
    refetchOnMount: "always",
  })
  const creditAlert = data?.alerts.find(({ type }) => type === ALERT_TYPE_CREDIT_DUE_TODAY)
  const isMissing = isCloud && data !== undefined && !creditAlert
  const isUnread = data === undefined && error !== null
  return (
    <>
      <header>
        <h2 className="font-semibold text-lg">Alertas por correo</h2>
        <p className="text-muted-foreground text-sm">
          Activa los avisos que Tendalix enviará automáticamente al correo del administrador.
        </p>
      </header>
      {isCloud && !isUnread && (
        <p className="notice info">
          <Mail aria-hidden />
          <span>
            <small className="block text-xs">Las alertas llegan a</small>
            <strong>
              {data ? data.recipientEmail || "No se encontró el correo del administrador." : "Cargando…"}
            </strong>
          </span>
        </p>
      )}
      {isUnread || isMissing ? (
        <LoadFailure text="No se pudieron cargar las alertas." error={error} onRetry={refetch} />
      ) : (
        <SwitchCard
          icon={CalendarClock}
          eyebrow="Cartera"
          title="Créditos que vencen hoy"
          whenOn="Activa: cada día, si hay créditos que vencen hoy, se envía un correo con el detalle en PDF. Si no vence ninguno, no se envía nada."
          whenOff="Inactiva: no se envía el aviso diario de créditos que vencen hoy."
          isOn={isCloud && creditAlert?.enabled === true}
          isBusy={isFetching}
          unavailable={isCloud ? undefined : CLOUD_ONLY}
          save={(isOn) => setEmailAlert(ALERT_TYPE_CREDIT_DUE_TODAY, isOn)}
        />
      )}
    </>
  )
}
