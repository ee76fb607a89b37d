import { once } from "node:events"
import { createServer, type ServerResponse } from "node:http"
import { text } from "node:stream/consumers"
import { onTestFinished } from "vitest"
import { findFreePort } from "./free-port.ts"

interface Heard {
  /** "POST /sales" */
  what: string
  body: Record<string, unknown> | undefined
  token: string | undefined
}

/** A status with its body (a record travels as JSON), or what a bad network does to a request that did arrive. */
export type LanAnswer =
  [status: number, body?: unknown, headers?: Record<string, string>] | "reset" | "silence"

/** Another machine's server, made of answers, until the test ends. */
export async function startLanServer(answer: (request: Heard) => LanAnswer | Promise<LanAnswer>) {
  const heard: Heard[] = []
  const server = createServer(async (request, response) => {
    const content = await text(request)
    const token = request.headers.authorization?.replace("Bearer ", "")
    heard.push({
      what: `${request.method} ${request.url}`,
      body: content ? JSON.parse(content) : undefined,
      token,
    })
    reply(response, await lan.answer(heard.at(-1)!))
  })
  const port = await findFreePort()
  const comeBack = async () => void (await once(server.listen(port, "127.0.0.1"), "listening"))
  const goAway = () => new Promise((resolve) => server.close(resolve).closeAllConnections())
  await comeBack()
  onTestFinished(async () => void (await goAway()))
  const lan = { url: `http://127.0.0.1:${port}`, heard, answer, goAway, comeBack }
  return lan
}

function reply(response: ServerResponse, answer: LanAnswer) {
  if (answer === "silence") return
  if (answer === "reset") return void response.socket?.resetAndDestroy()
  const [status, body = "", headers] = answer
  response.writeHead(status, headers).end(typeof body === "string" ? body : JSON.stringify(body))
}
