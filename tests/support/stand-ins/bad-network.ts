import { once } from "node:events"
import { createServer, request } from "node:http"
import type { AddressInfo, Socket } from "node:net"
import { afterAll } from "vitest"

/**
 * What happens to a till's requests. With "cuts replies" the server does its work and the till never hears of it;
 * with "cuts replies to changes" the till may still read what has become of it. With "swallows changes" they reach
 * nobody, and their till hears nothing until the line is sound again.
 */
type NetworkState =
  "sound" | "cuts replies" | "cuts replies to changes" | "swallows changes" | "captive portal" | "down"

/** Stands between a till and its server until the file's tests end. */
export async function startBadNetwork(serverUrl: () => string) {
  const swallowed: Socket[] = []
  const proxy = createServer((asked, answer) => {
    const { state } = network
    if (state === "swallows changes" && !["GET", "OPTIONS"].includes(asked.method!)) {
      swallowed.push(asked.socket)
      return
    }
    if (state === "sound") for (const socket of swallowed.splice(0)) socket.destroy()
    if (state === "down") return void asked.socket.resetAndDestroy()
    if (state === "captive portal") return void answer.end("<html>Acepta las condiciones del Wi-Fi</html>")
    const onward = request(serverUrl() + asked.url, {
      method: asked.method,
      headers: asked.headers,
      agent: false,
    })
    onward.on("error", () => asked.socket.destroy())
    // A page whose leave to ask is cut never asks, and there would be no work to hear of.
    const isCut =
      asked.method !== "OPTIONS" &&
      (state === "cuts replies" || (state === "cuts replies to changes" && asked.method !== "GET"))
    onward.on("response", (reply) => {
      if (isCut) reply.resume().on("end", () => asked.socket.destroy())
      else reply.pipe(answer.writeHead(reply.statusCode!, reply.headers))
    })
    asked.pipe(onward)
  })
  await once(proxy.listen(0, "127.0.0.1"), "listening")
  afterAll(() => proxy.close().closeAllConnections())
  const network = {
    url: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    state: "sound" as NetworkState,
  }
  return network
}
