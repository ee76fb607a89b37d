import { useQuery } from "@tanstack/react-query"
import { Database, Download, ShieldCheck } from "lucide-react"
import { useState } from "react"
import { format } from "../../../common/formats/date-time.ts"
import type { BackupLogEntry } from "../../../common/integrations/backups.ts"
import { bridge } from "../../shell/bridge.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"
import { SettingsCard } from "../settings-card.tsx"

const getBackupLogs = () => payloadOf(api.get<BackupLogEntry[]>("/backup"))

/** Saves an archive where the user chooses: the stored one with this id, or a new one. */
async function saveBackup(saved: string, failed: string, id?: number) {
  try {
    const reply = await bridge().backup.saveZip(id)
    if (reply.success) toast.fire({ icon: "success", title: saved })
    else if (reply.canceled) toast.fire({ icon: "info", title: "Operación cancelada" })
    else throw new Error(reply.error)
  } catch (failure) {
    toastFailure(failure, failed)
  }
}

const COLUMNS: DataColumn<BackupLogEntry>[] = [
  {
    id: "name",
    header: "Nombre",
    className: "whitespace-nowrap",
    cell: ({ name }) => <code className="text-sm">{name}</code>,
  },
  {
    id: "author",
    header: "Generado por",
    width: "fill",
    cell: ({ full_name }) => <Cut as="div" text={full_name || "—"} />,
  },
  {
    id: "date",
    header: "Fecha y hora",
    className: "whitespace-nowrap",
    cell: ({ created_at }) => format(created_at),
  },
]

/** Copies of the whole shop: each new one stays on the server too, from where it can be saved again. */
export function BackupTab() {
  const query = useQuery({
    queryKey: SETTINGS_QUERY_KEYS.backupLogs,
    queryFn: getBackupLogs,
    refetchOnMount: "always",
  })
  const [isCreating, runCreation] = useRunning()
  const [isDownloading, runDownload] = useRunning()
  const [chosen, setChosen] = useState<number>()

  const create = async () => {
    await saveBackup("Respaldo creado correctamente", "Error al crear el respaldo")
    // The server keeps it, wherever the copy went.
    refresh(SETTINGS_QUERY_KEYS.backupLogs)
  }
  const download = (id: number) => {
    setChosen(id)
    return saveBackup("Respaldo descargado correctamente", "Error al descargar el respaldo", id)
  }
  const table = (backups: BackupLogEntry[]) => (
    <DataTable
      columns={COLUMNS}
      rows={backups}
      rowId={({ id }) => id}
      isLoading={query.isLoading}
      empty={
        <ReportEmptyState
          title="Sin respaldos"
          hint="Aún no se ha generado ningún respaldo de la base de datos."
        />
      }
      actions={({ id }) => (
        <Button
          variant="outline"
          size="sm"
          busy={isDownloading && id === chosen}
          busyLabel="Descargando…"
          disabled={isDownloading}
          onClick={() => runDownload(() => download(id))}
        >
          <Download aria-hidden />
          Descargar
        </Button>
      )}
    />
  )

  return (
    <>
      <SettingsCard
        icon={ShieldCheck}
        title="Respaldos de base de datos"
        description="Genera un archivo .zip con un JSON por cada tabla del sistema. El archivo se guardará en la ubicación que selecciones y queda registrado abajo para fines de auditoría."
        control={
          <Button busy={isCreating} busyLabel="Generando…" onClick={() => runCreation(create)}>
            <Database aria-hidden />
            Crear respaldo
          </Button>
        }
      />
      <Loaded query={query} what="la lista de respaldos" tellsStale waiting={table([])}>
        {table}
      </Loaded>
    </>
  )
}
