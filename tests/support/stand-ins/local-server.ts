import { once } from "node:events"
import { createServer, type RequestListener } from "node:http"
import type { AddressInfo } from "node:net"
import { onTestFinished } from "vitest"

/** Answers on this machine, as the test likes and until it ends; gives its address. */
export async function serveLocally(answer: RequestListener, { host = "127.0.0.1", port = 0 } = {}) {
  const server = createServer(answer).listen(port, host)
  await once(server, "listening")
  onTestFinished(() => server.close().closeAllConnections())
  return `http://${host}:${(server.address() as AddressInfo).port}`
}
