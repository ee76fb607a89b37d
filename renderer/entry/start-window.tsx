import { useCallback, useEffect, useState } from "react"
import logo from "../../resources/logo.svg"
import { bridge } from "../shell/bridge.ts"
import { Alert, AlertDescription, AlertTitle } from "../shell/kit/alert.tsx"
import { Button } from "../shell/kit/button.tsx"
import { Spinner } from "../shell/kit/spinner.tsx"
import { Awning } from "./awning.tsx"

type DatabaseState = "asking" | { success: boolean; message?: string }

/** What this installation is and whether its database answers. */
export function StartWindow() {
  const [version, setVersion] = useState("")
  const [database, setDatabase] = useState<DatabaseState>("asking")

  const askDatabase = useCallback(async () => {
    setDatabase("asking")
    setDatabase(
      await bridge()
        .boot.start()
        .catch((failure: Error) => ({ success: false, message: failure.message })),
    )
  }, [])

  useEffect(() => {
    bridge().updater.getAppVersion().then(setVersion, console.error)
    askDatabase()
  }, [askDatabase])

  return (
    <div className="entry">
      <Awning />
      <main className="justify-center gap-6 pb-8">
        <header className="flex items-center gap-4">
          <img src={logo} alt="" width={56} height={56} />
          <div>
            <h1>Tendalix</h1>
            <p className="quiet">{version && `Versión ${version}`}&nbsp;</p>
          </div>
        </header>
        <DatabaseNotice state={database} onRetry={askDatabase} />
      </main>
      <footer>Sistema de Punto de Venta Profesional</footer>
    </div>
  )
}

function DatabaseNotice({ state, onRetry }: { state: DatabaseState; onRetry: () => void }) {
  if (state === "asking") {
    return (
      <p className="flex items-center gap-2" role="status">
        <Spinner /> Conectando con la base de datos…
      </p>
    )
  }
  if (state.success) return <Alert variant="success">Base de datos lista · {state.message}</Alert>
  return (
    <Alert variant="destructive">
      <AlertTitle>La base de datos no está lista</AlertTitle>
      <AlertDescription className="max-h-24 overflow-y-auto whitespace-pre-line wrap-anywhere">
        {state.message}
      </AlertDescription>
      <Button variant="outline" size="sm" className="mt-2" onClick={onRetry}>
        Reintentar
      </Button>
    </Alert>
  )
}
