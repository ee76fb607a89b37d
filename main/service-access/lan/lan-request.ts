import { request as httpRequest, IncomingMessage } from "node:http"
import { request as httpsRequest } from "node:https"
import { text } from "node:stream/consumers"
import { RENEWED_TOKEN_HEADER, takeRenewed } from "../../identity/session-renewal.ts"

const PROBED_AFTER_MS = 45_000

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
  | {
      outcome: "reply"
      status: number
      body: string
      /** Absent when the body is no JSON record. */
      envelope?: ReplyEnvelope
      /** Whether a change had been done before; absent from a server that knows no keys. */
      isRepeat?: boolean
      /** A 500 that is a refusal, and no crash. */
      isRefused: boolean
    }

type Failed = Exclude<Exchange, { outcome: "reply" }>

const noReply = ({ code, message }: NodeJS.ErrnoException): Failed => ({
  outcome: "no-reply",
  detail: code ? `${code}: ${message}` : message,
  code,
})

/** One request on a connection of its own. It never fails: whatever happened is its result. */
export async function exchange(...request: Parameters<typeof openExchange>): Promise<Exchange> {
  const opened = await openExchange(...request)
  return opened instanceof IncomingMessage ? readReply(opened) : opened
}

export const readReply = (response: IncomingMessage): Promise<Exchange> =>
  text(response).then((body) => {
    const replayed = response.headers["idempotency-replayed"]
    const isRepeat = replayed === undefined ? undefined : replayed === "true"
    return {
      outcome: "reply",
      status: response.statusCode ?? 0,
      body,
      envelope: parse(body),
      isRepeat,
      isRefused: "refused" in response.headers,
    }
  }, noReply)

/** An exchange up to the head of its reply, for a body that is too large to hold. With `idleMs` 0 it waits for ever. */
export async function openExchange(
  { baseUrl, token }: Destination,
  method: HttpMethod,
  path: string,
  body: unknown,
  idleMs: number,
  key?: string,
  { accept = "application/json", signal }: { accept?: string; signal?: AbortSignal } = {},
): Promise<IncomingMessage | Failed> {
  const { type, content } = await encodeBody(method === "GET" ? undefined : body)
  const headers = {
    "Content-Type": type,
    Accept: accept,
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(key && { "Idempotency-Key": `"${key}"` }),
    ...(content && { "Content-Length": content.length }),
  }
  return new Promise<IncomingMessage | Failed>((resolve) => {
    const url = new URL(baseUrl.replace(/\/+$/, "") + path)
    const send = url.protocol === "https:" ? httpsRequest : httpRequest
    const request = send(url, { method, headers, family: 4, agent: false, timeout: idleMs, signal })
    // As a browser does: a connection whose other end is gone may keep silent for ever.
    request.setSocketKeepAlive(true, PROBED_AFTER_MS)
    let response: IncomingMessage | undefined
    request.on("response", (begun) => {
      response = begun
      const renewed = begun.headers[RENEWED_TOKEN_HEADER.toLowerCase()]
      if (typeof renewed === "string" && token) takeRenewed(token, renewed)
      resolve(begun)
    })
    request.on("error", (error) => resolve(noReply(error)))
    request.on("timeout", () => (response ?? request).destroy(new Error(`timeout (${idleMs}ms)`)))
    request.end(content)
  }).catch((error: Error) => ({ outcome: "invalid-address", detail: `URL inválida: ${error.message}` }))
}

/** A form travels as multipart, everything else as JSON. */
async function encodeBody(body: unknown): Promise<{ type: string; content?: Uint8Array }> {
  if (body instanceof FormData) {
    const encoded = new Response(body)
    return { type: encoded.headers.get("content-type")!, content: await encoded.bytes() }
  }
  return {
    type: "application/json",
    content: body === undefined ? undefined : Buffer.from(JSON.stringify(body)),
  }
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
