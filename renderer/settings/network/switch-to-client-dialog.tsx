/*
 * Lets this machine become a client of another server on the local network. An address is typed or
 * picked from the discovered servers and tested through useServerChoice, and only a good test
 * opens the way to apply it through useModeSwitch. The switch state lives in the outer dialog,
 * which needs it to refuse closing, while the choice lives in the form inside. Warnings about what
 * stays behind stand between the test outcome and the buttons.
 */
import { ScanSearch } from "lucide-react"
import { DiscoveryList } from "../../entry/mode-select/discovery-list.tsx"
import { type Connection, useServerChoice } from "../../entry/mode-select/use-server-choice.ts"
import { bridge } from "../../shell/bridge.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { useAppMode } from "../../shell/profile/app-mode.ts"
import { UnsentSales } from "./unsent-sales.tsx"
import { type SwitchDialogProps, useModeSwitch } from "./use-mode-switch.ts"

export function SwitchToClientDialog({ open, onClose }: SwitchDialogProps) {
  // modeSwitch.close takes the place of a plain onClose: it does nothing while a switch is being
  // applied, and otherwise clears the last error before it closes. The error is kept here, outside
  // the content, and would still be there at the next opening without that.
  const modeSwitch = useModeSwitch(onClose)
  return (
    <Dialog open={open} onOpenChange={modeSwitch.close}>
      <DialogContent className="w-160" hideClose={modeSwitch.isApplying}>
        <DialogHeader>
          <DialogTitle>Cambiar a modo Cliente</DialogTitle>
          <DialogDescription>
            Selecciona o ingresa la dirección de un servidor Tendalix disponible en la red local. La conexión
            se validará antes de aplicar el cambio.
          </DialogDescription>
        </DialogHeader>
        <ServerForm {...modeSwitch} />
      </DialogContent>
    </Dialog>
  )
}

/** Made anew at each opening, so that nothing of the last choice is left. */
function ServerForm({ isApplying, error, close, apply }: ReturnType<typeof useModeSwitch>) {
  // serverUrl is the text in the input, and `address` is what gets applied and marked in the
  // discovery list. The handlers stay together in `choice`.
  const { serverUrl, address, connection, discovery, ...choice } = useServerChoice("")
  const isTesting = connection.status === "testing"
  const isDiscovering = discovery === "searching"
  // Only a machine that is a server now has other tills depending on it, so only there is the
  // warning about them shown.
  const isServer = useAppMode() === "server"
  // Stands for a test that has ended well. The submit button is disabled in every other state, a
  // running test included.
  const isProven = connection.status === "ok"
  // Checks isProven itself, so a submit that arrives without a good test changes nothing. The
  // bridge call is wrapped in a function because apply must first see that no other switch is
  // running.
  const connect = () =>
    isProven && apply(() => bridge().config.applyClientMode(address), "No se pudo activar el modo cliente")
  return (
    <form
      noValidate
      className="contents"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew, losing the
        // dialog.
        event.preventDefault()
        // Nobody waits for the result: apply catches failures and turns them into the error text
        // shown below.
        void connect()
      }}
    >
      <Field label="Dirección del servidor">
        <div className="flex gap-2">
          <Input
            autoFocus
            className="min-w-0 flex-1 font-mono"
            spellCheck={false}
            placeholder="192.168.1.50 o http://192.168.1.50:3800"
            value={serverUrl}
            disabled={isApplying}
            onChange={(event) => choice.editUrl(event.target.value)}
            onKeyDown={choice.handleUrlKey}
          />
          <Button
            variant="outline"
            disabled={!choice.canTest || isApplying}
            onClick={() => choice.handleTestConnection()}
          >
            {isTesting ? "Verificando…" : "Verificar"}
          </Button>
          <Button
            variant="outline"
            busy={isDiscovering}
            disabled={isApplying}
            onClick={choice.handleDiscoverServers}
          >
            <ScanSearch aria-hidden />
            Buscar
          </Button>
        </div>
      </Field>
      <DiscoveryList
        discovery={discovery}
        selectedUrl={address}
        searching="Buscando servidores en la red…"
        none="No se encontraron servidores. Ingresa la IP manualmente."
        onSelect={(url) => !isApplying && void choice.handleSelectDiscoveredServer(url)}
      />
      <TestOutcome connection={connection} />
      {isServer && (
        <Alert variant="warning">
          Las demás cajas dejarán de funcionar hasta conectarlas al otro servidor. Lo registrado aquí no pasa
          allá: si ese servidor es nuevo, haz antes un respaldo y restáuralo en él.
        </Alert>
      )}
      <UnsentSales />
      {error && <Alert variant="destructive">{error}</Alert>}
      <DialogFooter>
        <Button variant="outline" disabled={isApplying} onClick={close}>
          Cancelar
        </Button>
        <Button type="submit" busy={isApplying} busyLabel="Aplicando…" disabled={!isProven}>
          Conectar como cliente
        </Button>
      </DialogFooter>
    </form>
  )
}

/**
 * Shows something only for a test that has ended. Before a test and while one runs it draws
 * nothing.
 */
function TestOutcome({ connection }: { connection: Connection }) {
  if (connection.status === "ok") {
    // A latency of 4 gives "Conectado (4ms)", and a missing one just "Conectado". Empty parts are
    // dropped before joining, so a server with the name "caja" and no address reads "caja",
    // without a loose separator.
    const { latencyMs, serverInfo } = connection
    return (
      <Alert variant="success">
        <AlertTitle>{latencyMs === undefined ? "Conectado" : `Conectado (${latencyMs}ms)`}</AlertTitle>
        {serverInfo && [serverInfo.hostname, serverInfo.ipv4].filter(Boolean).join(" · ")}
      </Alert>
    )
  }
  // Past this line TypeScript knows the connection as a failed one, which is what makes
  // connection.error available.
  if (connection.status !== "error") return null
  return (
    <Alert variant="destructive">
      <AlertTitle>No fue posible conectar</AlertTitle>
      <span className="font-mono text-xs wrap-anywhere">{connection.error}</span>
    </Alert>
  )
}
