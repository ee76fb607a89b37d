/*
 * Reads how this machine is connected and shows the view of its present mode, followed by the card
 * for changing it. All values come from one read, so the views start with everything they need.
 * When no mode is set, nothing is drawn.
 */
import { bridge } from "../../shell/bridge.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { ChangeModeCard } from "./change-mode-card.tsx"
import { ClientModeView, CloudModeView, ServerModeView } from "./mode-views.tsx"

async function readModeInfo() {
  const { app, config } = bridge()
  // The names on the left follow the order of the calls, so both must be changed together. One
  // call that rejects makes the whole read fail.
  const [mode, serverUrl, lanIp, localSystem, cloudUrl] = await Promise.all([
    config.getMode(),
    config.getServerUrl(),
    config.getLanIp(),
    app.getSystemInfo(),
    config.getCloudApiUrl(),
  ])
  // A server URL may be missing, as when none was ever set; the views want a string.
  return { mode, serverUrl: serverUrl ?? "", lanIp, localSystem, cloudUrl }
}

/** Where this machine's data live, and the way to another mode. */
export const NetworkSettings = () => (
  <FreshRead read={readModeInfo} what="la configuración de red">
    {({ mode, serverUrl, lanIp, localSystem, cloudUrl }) =>
      mode && (
        <>
          {mode === "server" && <ServerModeView lanIp={lanIp} localSystem={localSystem} />}
          {mode === "client" && <ClientModeView serverUrl={serverUrl} />}
          {mode === "cloud" && <CloudModeView cloudUrl={cloudUrl} />}
          <ChangeModeCard currentMode={mode} hasCloud={cloudUrl !== ""} />
        </>
      )
    }
  </FreshRead>
)
