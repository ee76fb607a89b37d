import { useEffect, useRef } from "react"
import { useNavigate } from "react-router"
import { bridge } from "../shell/bridge.ts"
import { initApiUrl } from "../shell/http/base-url.ts"

async function askWhereToGo(): Promise<string> {
  try {
    await initApiUrl()
    return (await bridge().auth.initApp())?.redirect ?? "login"
  } catch {
    return "login"
  }
}

/** The back end decides where this installation begins, and as a rule has closed this window before it answers. */
export function AppInitializer() {
  const navigate = useNavigate()
  // Development runs effects twice; the windows must be swapped once.
  const asked = useRef<Promise<string>>(null)

  useEffect(() => {
    let mounted = true
    asked.current ??= askWhereToGo()
    asked.current.then((redirect) => mounted && navigate(`/${redirect}`, { replace: true }))
    return () => {
      mounted = false
    }
  }, [navigate])

  // Until then index.html shows that the application is starting.
  return null
}
