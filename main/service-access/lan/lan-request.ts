import { request as httpRequest } from "node:http"
import { request as httpsRequest } from "node:https"
import { text } from "node:stream/consumers"

export type HttpMethod = "GET" | "POST" | "PUT" | "PATCH" | "DELETE"

/** Which server is asked, and in whose name. */
export interface Destination {
  baseUrl: string
  token: string | null
}

/** A reply of the LAN server or the cloud service; peers differ in which fields they fill. */
export interface ReplyEnvelope {
  success?: boolean
  payload?: unknown
  error?: string
  message?: string
  code?: string
}

export type Exchange =
  | { outcome: "invalid-address"; detail: string }
  /** A time-out has no code. */
  | { outcome: "no-reply"; detail: string; code?: string }
  /** The envelope is absent when the body is no JSON record. */
  | { outcome: "reply"; status: number; body: string; envelope?: ReplyEnvelope }

/** One request on a connection of its own. It never fails: whatever happened is its result. */
export function exchange(
  { baseUrl, token }: Destination,
  method: HttpMethod,
  path: string,
  body: unknown,
  idleMs: number,
): Promise<Exchange> {
  const content = method === "GET" || body === undefined ? undefined : Buffer.from(JSON.stringify(body))
  const headers = {
    "Content-Type": "application/json",
    Accept: "application/json",
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(content && { "Content-Length": content.length }),
  }
  return new Promise<Exchange>((resolve) => {
    const fail = ({ code, message }: NodeJS.ErrnoException) =>
      resolve({ outcome: "no-reply", detail: code ? `${code}: ${message}` : message, code })
    const url = new URL(baseUrl.replace(/\/+$/, "") + path)
    const send = url.protocol === "https:" ? httpsRequest : httpRequest
    const request = send(url, { method, headers, family: 4, agent: false, timeout: idleMs }, (response) =>
      text(response).then(
        (body) =>
          resolve({ outcome: "reply", status: response.statusCode ?? 0, body, envelope: parse(body) }),
        fail,
      ),
    )
    request.on("error", fail)
    request.on("timeout", () => {
      fail(new Error(`timeout (${idleMs}ms)`))
      request.destroy()
    })
    request.end(content)
  }).catch((error: Error) => ({ outcome: "invalid-address", detail: `URL inválida: ${error.message}` }))
}

function parse(body: string): ReplyEnvelope | undefined {
  try {
    const value = JSON.parse(body)
    if (!value || typeof value !== "object") return undefined
    // Others answer JSON too, and what stands here is shown as a text.
    for (const field of ["error", "message", "code"])
      if (typeof value[field] !== "string") delete value[field]
    return value
  } catch {
    return undefined
  }
}
