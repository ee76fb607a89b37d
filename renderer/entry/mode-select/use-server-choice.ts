import { type KeyboardEvent, useRef, useState } from "react"
import type { ConnectionTestResult, DiscoveredServer } from "../../../common/machine/connection.ts"
import { normalizeUrl } from "../../../common/machine/server-address.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"

export const EXAMPLE_URL = "http://192.168.1.100:3800"

type Reached = Omit<Extract<ConnectionTestResult, { success: true }>, "success">

export type Connection =
  { status: "idle" | "testing" } | ({ status: "ok" } & Partial<Reached>) | { status: "error"; error: string }

async function testConnection(url: string): Promise<Connection> {
  if (!url) return { status: "error", error: "Ingresa una IP o URL válida" }
  try {
    const result = await bridge().config.testConnection(url)
    if (result?.success) return { status: "ok", latencyMs: result.latencyMs, serverInfo: result.serverInfo }
    return { status: "error", error: result?.error || "Error desconocido" }
  } catch (failure) {
    return { status: "error", error: failureText(failure, "Error inesperado") }
  }
}

export type ServerChoice = ReturnType<typeof useServerChoice>

/** The server of a client till: typed or found on the network, and proven to answer. */
export function useServerChoice(startUrl = EXAMPLE_URL) {
  const [serverUrl, setServerUrl] = useState(startUrl)
  const [connection, setConnection] = useState<Connection>({ status: "idle" })
  const [discovery, setDiscovery] = useState<"searching" | DiscoveredServer[]>()
  // An answer counts only while nothing has happened since its test began.
  const turn = useRef(0)

  const forgetTest = () => {
    turn.current++
    setConnection({ status: "idle" })
  }
  const handleTestConnection = async (url = serverUrl) => {
    const ownTurn = ++turn.current
    setConnection({ status: "testing" })
    const result = await testConnection(normalizeUrl(url))
    if (turn.current === ownTurn) setConnection(result)
  }

  const canTest = connection.status !== "testing" && serverUrl.trim() !== ""

  return {
    serverUrl,
    /** What is tested, and what to apply after a test that succeeded. */
    address: normalizeUrl(serverUrl),
    connection,
    discovery,
    canTest,
    forgetTest,
    handleTestConnection,
    /** Enter tests the address; once that has answered, Enter sends the form. */
    handleUrlKey(event: KeyboardEvent) {
      if (event.key === "Enter" && canTest && connection.status !== "ok") void handleTestConnection()
    },
    editUrl(url: string) {
      setServerUrl(url)
      forgetTest()
    },
    async handleDiscoverServers() {
      setDiscovery("searching")
      const { config } = bridge()
      setDiscovery(await config.discoverServers().catch(() => []))
    },
    handleSelectDiscoveredServer(url: string) {
      setServerUrl(url)
      return handleTestConnection(url)
    },
  }
}
