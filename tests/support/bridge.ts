import type { Requests } from "../../bridge/contract.ts"
import { decode, encode } from "../../bridge/wire.ts"
import { receiveFromWindow } from "../../main/service-access/channels.ts"

/** Asks on a channel as a window does; a refusal is thrown with its text. */
export async function ask<Channel extends keyof Requests>(
  channel: Channel,
  ...values: Parameters<Requests[Channel]>
) {
  const answer = await receiveFromWindow({ post: () => {} }, encode({ kind: "request", channel, values }))
  const { value, error } = decode(answer!) as { value: ReturnType<Requests[Channel]>; error?: string }
  if (error !== undefined) throw new Error(error)
  return value
}
