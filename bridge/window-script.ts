import { type BridgeApi, contract, type RawChannels } from "./contract.ts"
import type { Kind } from "./lines.ts"
import { decode, encode } from "./wire.ts"

/** How a page and the back end reach each other; the platform's windows provide it. */
export interface Link {
  /** Resolves to the back end's answer. */
  ask(text: string): Promise<string>
  /** Called with every text that the back end posts to this window. */
  receive(listener: (text: string) => void): void
}

/** What a window sends: a request awaits an answer, a message does not. */
export interface Sent {
  kind: "request" | "message"
  channel: string
  values: unknown[]
}
export type Answer = { value: unknown } | { error: string }
/** What the back end tells a window. */
export interface Told {
  event: string
  values: unknown[]
}

interface Line {
  kind: Kind
  channel: string
  // biome-ignore lint/suspicious/noExplicitAny: every method has values of its own
  pack: ((...given: any[]) => unknown[]) | undefined
}
interface Table {
  [name: string]: Line | Table
}

/**
 * Puts `api` and `rawChannels` into a window. It runs there as source text, before any script of the page:
 * everything it needs comes in as an argument.
 */
function offerBridge(link: Link, table: Table, write: typeof encode, read: typeof decode) {
  type Listener = (...values: unknown[]) => void
  const listeners = new Map<string, Set<Listener>>()

  link.receive((text) => {
    const { event, values } = read(text) as Told
    for (const listener of [...(listeners.get(event) ?? [])]) {
      // One failing listener must not keep the others from hearing; the page reports it like any other error.
      try {
        listener(...values)
      } catch (error) {
        reportError(error)
      }
    }
  })

  const invoke = async (channel: string, ...values: unknown[]) => {
    const answer = read(await link.ask(write({ kind: "request", channel, values } satisfies Sent))) as Answer
    if ("error" in answer) throw new Error(answer.error)
    return answer.value
  }
  const send = (channel: string, ...values: unknown[]) => {
    link.ask(write({ kind: "message", channel, values } satisfies Sent))
  }
  const listen = (channel: string, callback: Listener) => {
    // A listener of its own for every call: who subscribes twice hears twice, until both are ended.
    const listener: Listener = (...values) => callback(...values)
    const group = listeners.get(channel) ?? new Set()
    listeners.set(channel, group.add(listener))
    return () => {
      group.delete(listener)
    }
  }

  const offer = (lines: Table): object =>
    Object.fromEntries(
      Object.entries(lines).map(([name, line]) => {
        if (typeof line.channel !== "string") return [name, offer(line as Table)]
        const { kind, channel, pack = (...given: unknown[]) => given } = line as Line
        if (kind === "event") return [name, (callback: Listener) => listen(channel, callback)]
        const tell = kind === "request" ? invoke : send
        return [name, (...given: unknown[]) => tell(channel, ...pack(...given))]
      }),
    )

  window.api = offer(table) as BridgeApi
  window.rawChannels = { invoke, send } as RawChannels
}

/** The table as source text: JSON has no functions, and the methods that build a record are functions. */
const sourceOf = (table: Table): string =>
  `{${Object.entries(table).map(([name, line]) =>
    typeof line.channel === "string"
      ? `${name}:{kind:"${line.kind}",channel:"${line.channel}",pack:${line.pack}}`
      : `${name}:${sourceOf(line as Table)}`,
  )}}`

/** The script that offers the bridge in a window; `link` is the expression by which it finds its `Link` there. */
export const windowScript = (link: string): string =>
  `(${offerBridge})(${link},${sourceOf(contract)},${encode},${decode})`
