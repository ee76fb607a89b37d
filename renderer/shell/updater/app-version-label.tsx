/*
 * Asks the desktop bridge once for the application's version and renders nothing unless it
 * answers.
 */
import { useEffect, useState } from "react"

export function AppVersionLabel() {
  const [version, setVersion] = useState("")
  useEffect(() => {
    window.api?.updater
      .getAppVersion()
      .then(setVersion)
      .catch(() => {})
  }, [])
  return version ? <span>Tendalix v{version}</span> : null
}
