import { useEffect, useState } from "react"
import { bridge } from "../shell/bridge.ts"
import { Alert } from "../shell/kit/alert.tsx"
import { Awning } from "./awning.tsx"

/** Asks for the window that this installation begins with. */
export function StartWindow() {
  const [failure, setFailure] = useState("")
  useEffect(() => {
    bridge()
      .auth.initApp()
      .catch((error: Error) => setFailure(error.message))
  }, [])
  return (
    <div className="entry">
      <Awning />
      <main className="justify-center gap-6 pb-8">
        <h1>Tendalix</h1>
        {failure && <Alert variant="destructive">{failure}</Alert>}
      </main>
    </div>
  )
}
