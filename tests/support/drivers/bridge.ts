import { EventEmitter } from "node:events"
import type { Requests } from "../../../bridge/contract.ts"
import { decode, encode } from "../../../bridge/wire.ts"
import { windowBridge } from "../../../main/service-access/bridge/channels.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"

/** Asks on a channel as a window does; a refusal is thrown with its text. */
export const ask = <Channel extends keyof Requests>(
  channel: Channel,
  ...values: Parameters<Requests[Channel]>
) => askFrom(new EventEmitter(), channel, ...values)

/** The same where it matters which window asks. */
export async function askFrom<Channel extends keyof Requests>(
  window: object,
  channel: Channel,
  ...values: Parameters<Requests[Channel]>
) {
  const answer = await windowBridge.onMessage(
    window as AppWindow,
    encode({ kind: "request", channel, values }),
  )
  const { value, error } = decode(answer!) as { value: ReturnType<Requests[Channel]>; error?: string }
  if (error !== undefined) throw new Error(error)
  return value
}
