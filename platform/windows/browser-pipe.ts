import type { ChildProcess } from "node:child_process"
import type { Readable, Writable } from "node:stream"
import type { ConnectionTransport } from "puppeteer-core"

const END = "\0"

/** The line to a browser that was started with `--remote-debugging-pipe`: it hears on its fourth channel and speaks on its fifth. */
export function pipeTo({ stdio }: ChildProcess): ConnectionTransport {
  const [hears, speaks] = [stdio[3] as Writable, stdio[4] as Readable]
  const transport: ConnectionTransport = {
    send(message) {
      // It may have ended before anybody listened for that, and would be waited for in vain.
      if (speaks.destroyed) throw new Error("The browser has ended")
      hears.write(message + END)
    },
    close: () => void speaks.destroy(),
  }
  let begun = ""
  speaks
    .setEncoding("utf8")
    .on("data", (text: string) => {
      const messages = text.split(END)
      messages[0] = begun + messages[0]
      begun = messages.pop()!
      // Each in a turn of its own, so that whoever waited for one has acted on it before the next.
      for (const message of messages) setImmediate(() => transport.onmessage?.(message))
    })
    .on("close", () => transport.onclose?.())
  // One that has ended hears nothing more, which its closing tells.
  for (const channel of [hears, speaks]) channel.on("error", () => {})
  return transport
}
