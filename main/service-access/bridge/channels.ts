import type { Events, Messages, Requests } from "../../../bridge/contract.ts"
import type { Call } from "../../../bridge/lines.ts"
import { type Answer, type Sent, type Told, windowScript } from "../../../bridge/window-script.ts"
import { decode, encode } from "../../../bridge/wire.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { type AppWindow, getWindows, type WindowBridge } from "../../../platform/windows/window.ts"
import { type Right, requireRight } from "../../identity/rights.ts"
import { isRemoteMode } from "../machine/machine-settings.ts"
import { describeFailure } from "../rest/failure-reply.ts"

/** What answers a channel. One that does not say who may call it does not compile. */
export interface Handler<Carried extends Call = Call> {
  /** "by-route": the handler runs a REST route, here or on the server, and answers its refusal as a reply. */
  access: "public" | "by-route" | Right | ((values: Parameters<Carried>) => Right | Promise<Right>)
  /** Gets what the window sent, and the window that sent it; what it throws reaches that window as text. */
  run: (
    values: Parameters<Carried>,
    window: AppWindow,
  ) => ReturnType<Carried> | Promise<Awaited<ReturnType<Carried>>>
}

const handlers = new Map<string, Handler>()
const listeners = new Map<string, Set<Handler>>()

/** Answers the requests on a channel, from now on. */
export function handle<Channel extends keyof Requests>(
  channel: Channel,
  handler: Handler<Requests[Channel]>,
) {
  if (handlers.has(channel)) throw new Error(`The channel "${channel}" has a handler already`)
  handlers.set(channel, handler as Handler)
}

/** Hears the one-way messages on a channel until the returned function is called. */
export function listen<Channel extends keyof Messages>(
  channel: Channel,
  handler: Handler<Messages[Channel]>,
) {
  const group = listeners.get(channel) ?? new Set()
  // An entry of its own, so that a handler that listens twice can stop once.
  const entry = { ...handler } as Handler
  listeners.set(channel, group.add(entry))
  return () => {
    group.delete(entry)
  }
}

async function call(handler: Handler, values: unknown[], window: AppWindow): Promise<unknown> {
  const right = typeof handler.access === "function" ? await handler.access(values) : handler.access
  // A till of another server knows no staff of its own: that server checks what the handler sends on.
  if (right !== "public" && right !== "by-route" && !isRemoteMode()) await requireRight(right)
  return handler.run(values, window)
}

async function answerRequest({ channel, values }: Sent, window: AppWindow): Promise<string> {
  try {
    const handler = handlers.get(channel)
    if (!handler) throw new Error(`El canal "${channel}" no existe`)
    return encode({ value: await call(handler, values, window) } satisfies Answer)
  } catch (error) {
    if (!(error instanceof BusinessError)) console.error(`[bridge] ${channel}:`, error)
    return encode({ error: describeFailure(error).reply.error } satisfies Answer)
  }
}

/** A request resolves to its answer; a message has none. */
function receiveFromWindow(window: AppWindow, text: string): Promise<string> | undefined {
  const sent = decode(text) as Sent
  if (sent.kind === "request") return answerRequest(sent, window)
  for (const listener of [...(listeners.get(sent.channel) ?? [])]) {
    call(listener, sent.values, window).catch((error) => console.error(`[bridge] ${sent.channel}:`, error))
  }
}

/** What a window is opened with so that its page can reach the channels. */
export const windowBridge: WindowBridge = {
  script: windowScript("host"),
  onMessage: receiveFromWindow,
}

/** Tells one window; lost there when its page does not listen. */
export function sendTo<Event extends keyof Events>(
  window: AppWindow,
  event: Event,
  ...values: Parameters<Events[Event]>
) {
  window
    .post(encode({ event, values } satisfies Told))
    .catch((error) => console.error(`[bridge] ${event}:`, error))
}

/** Tells every open window. */
export function broadcast<Event extends keyof Events>(event: Event, ...values: Parameters<Events[Event]>) {
  for (const window of getWindows()) sendTo(window, event, ...values)
}
