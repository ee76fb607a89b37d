import { ScanSearch } from "lucide-react"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { DiscoveryList } from "./discovery-list.tsx"
import { type Connection, EXAMPLE_URL, type ServerChoice } from "./use-server-choice.ts"

export function ClientPanel({ server }: { server: ServerChoice }) {
  const { serverUrl, connection, discovery, canTest } = server
  const isTesting = connection.status === "testing"
  const isDiscovering = discovery === "searching"
  return (
    <section className="grid gap-3">
      <Field label="URL del servidor">
        <div className="flex gap-2">
          <Input
            className="min-w-0 flex-1"
            spellCheck={false}
            placeholder={EXAMPLE_URL}
            value={serverUrl}
            onChange={(event) => server.editUrl(event.target.value)}
            onKeyDown={server.handleUrlKey}
          />
          <Button variant="outline" disabled={!canTest} onClick={() => server.handleTestConnection()}>
            {isTesting ? "Verificando..." : "Verificar"}
          </Button>
          <Button
            variant="outline"
            busy={isDiscovering}
            busyLabel="Buscando..."
            onClick={server.handleDiscoverServers}
          >
            <ScanSearch aria-hidden />
            Buscar en red
          </Button>
        </div>
      </Field>
      <DiscoveryList
        discovery={discovery}
        searching="Buscando servidores Tendalix en la red..."
        none="No se encontraron servidores Tendalix en la red. Ingresa la URL manualmente."
        onSelect={server.handleSelectDiscoveredServer}
      />
      <ConnectionBadge connection={connection} />
    </section>
  )
}

function ConnectionBadge({ connection }: { connection: Connection }) {
  if (connection.status === "ok") {
    const { latencyMs } = connection
    return <Alert variant="success">{latencyMs == null ? "Conectado" : `Conectado (${latencyMs}ms)`}</Alert>
  }
  if (connection.status !== "error") return null
  return (
    <Alert variant="destructive">
      No disponible — verifica la URL y que el servidor esté encendido
      <p className="font-mono text-xs wrap-anywhere">{connection.error}</p>
    </Alert>
  )
}
