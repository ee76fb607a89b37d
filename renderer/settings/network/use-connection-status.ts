/*
 * Tests a server at once and then at a fixed interval, and keeps the outcome as a snapshot for the
 * views. Successes and failures both pass through `note`, which counts the failures in a row and
 * derives the state from them.
 */
import { useEffect, useRef, useState } from "react"
import type { ConnectionTestResult } from "../../../common/machine/connection.ts"
import { bridge } from "../../shell/bridge.ts"
import type { ConnectionState } from "../../shell/kit/connection-status-badge.tsx"

const PING_INTERVAL_MS = 5000

type Reached = Extract<ConnectionTestResult, { success: true }>

interface ConnectionSnapshot {
  state: ConnectionState
  latencyMs?: number
  /** What the server last told of itself; a failed test does not forget it. */
  serverInfo?: Reached["serverInfo"]
  error?: string
  lastCheckAt?: Date
}

/** Follows how well a server answers; one failure may be chance, two in a row are not. */
export function useConnectionStatus(url: string): ConnectionSnapshot {
  const [snapshot, setSnapshot] = useState<ConnectionSnapshot>({ state: "connecting" })
  const failures = useRef(0)

  useEffect(() => {
    // With no URL there is nothing to test, and the state stays "connecting".
    if (!url) return
    let isShown = true
    const note = (result: ConnectionTestResult) => {
      if (!isShown) return
      // Success, failure, failure counts 0, 1, 2 and gives "stable", "unstable", "down". The
      // counting stands outside the state updater because React may run an updater twice.
      failures.current = result.success ? 0 : failures.current + 1
      const lastCheckAt = new Date()
      // A failure carries over only serverInfo. The latency is left out, since the old figure no
      // longer holds.
      setSnapshot(({ serverInfo }) =>
        result.success
          ? { state: "stable", latencyMs: result.latencyMs, serverInfo: result.serverInfo, lastCheckAt }
          : {
              state: failures.current > 1 ? "down" : "unstable",
              serverInfo,
              error: result.error || "Sin respuesta del servidor",
              lastCheckAt,
            },
      )
    }
    const ping = () =>
      bridge()
        .config.testConnection(url)
        .then(note, () => {})
    void ping()
    const timer = setInterval(ping, PING_INTERVAL_MS)
    // An answer may still be on its way when the URL changes or the view goes. Clearing the timer
    // does not stop it, so the flag keeps it from being noted.
    return () => {
      isShown = false
      clearInterval(timer)
    }
  }, [url])
  return snapshot
}
