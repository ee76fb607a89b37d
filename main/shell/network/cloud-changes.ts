/*
 * Relays a window's change to the cloud service and returns the status and body of the reply, or
 * null when the exchange fails. While a change is under way its abort controller is held under its
 * id, which is how it can be stopped from outside. A reply wanted in pieces is passed to the
 * window as it comes in; any other is read to its end first.
 */
import { IncomingMessage } from "node:http"
import { invalidInput } from "../../../common/business-error.ts"
import type { CloudChange } from "../../../common/machine/cloud-change.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { sendTo } from "../../service-access/bridge/channels.ts"
import { currentDestination } from "../../service-access/lan/lan-client.ts"
import { openExchange, readReply } from "../../service-access/lan/lan-request.ts"
import { getAppMode } from "../../service-access/machine/machine-settings.ts"

const CHANGES = new Set<unknown>(["POST", "PUT", "PATCH", "DELETE"])
const NO_TIME_LIMIT = 0

const underWay = new Map<string, AbortController>()

/**
 * An id that is unknown or already finished is ignored.
 */
export const stopChange = (id: string) => underWay.get(id)?.abort()

/**
 * Sends a window's change to the cloud service, once, in the name of the person who is signed in here. It goes on when
 * the window closes: the person has pressed the button, and means it.
 */
export async function changeInCloud(change: CloudChange, window: AppWindow) {
  const { id, method, path } = change
  // This stands before the try, so a refused request rejects with its reason, whereas a failed
  // exchange gives null.
  if (getAppMode() !== "cloud" || !CHANGES.has(method) || !String(path).startsWith("/"))
    throw invalidInput("Solicitud no válida")
  const stop = new AbortController()
  underWay.set(id, stop)
  try {
    return await carry(change, window, stop.signal)
  } catch (error) {
    console.error(`[cloud:change] ${method} ${path} → ${(error as Error).message}`)
    return null
  } finally {
    underWay.delete(id)
  }
}

async function carry(
  { id, method, path, body, inPieces }: CloudChange,
  window: AppWindow,
  signal: AbortSignal,
) {
  const accept = inPieces ? "text/event-stream" : undefined
  const options = { accept, signal }
  const reply = await openExchange(
    currentDestination(),
    method,
    path,
    body,
    NO_TIME_LIMIT,
    undefined,
    options,
  )
  // Whatever is not a response carries the reason in `detail`; thrown here, it is logged by
  // changeInCloud.
  if (!(reply instanceof IncomingMessage)) throw new Error(reply.detail)
  const status = reply.statusCode!
  // A refusal is read whole even when pieces were asked for: a 422, for example, skips this branch
  // and returns its body with the status.
  if (inPieces && status < 300) {
    // Decoding in the stream keeps a character whole when its bytes are split between two chunks.
    for await (const piece of reply.setEncoding("utf8")) sendTo(window, "cloud:piece", id, piece)
    return { status, body: "" }
  }
  const whole = await readReply(reply)
  if (whole.outcome !== "reply") throw new Error(whole.detail)
  return { status, body: whole.body }
}
