import { ReadableStream } from "node:stream/web"

/** Ends the connection in the middle of the answer. */
export const CUT = Symbol("cut")

/** A record is sent as one event, a text as it stands (half an event, say), and a promise is waited for. */
export type Frame = { event?: string; data: unknown } | string | Promise<unknown> | typeof CUT

/** What a route returns to answer with server-sent events. */
export function stream(frames: Iterable<Frame>): Response {
  async function* chunks() {
    for (const frame of frames) {
      if (frame === CUT) throw new Error("Cut")
      if (frame instanceof Promise) await frame
      else yield Buffer.from(typeof frame === "string" ? frame : textOf(frame))
    }
  }
  return new Response(ReadableStream.from(chunks()) as BodyInit, {
    headers: { "Content-Type": "text/event-stream" },
  })
}

const textOf = ({ event, data }: { event?: string; data: unknown }) =>
  `${event ? `event: ${event}\n` : ""}data: ${JSON.stringify(data)}\n\n`
