/** How a line of the contract is built. */

/** The usual answer to an action. */
export interface ActionReply {
  success: boolean
  message?: string
  code?: string
}

export type Open<Message> = (message: Message) => ActionReply

// biome-ignore lint/suspicious/noExplicitAny: the widest function type; only `any` admits every parameter list
export type Call = (...values: any[]) => unknown

export type Kind = "request" | "message" | "event"

/** A method of the window: its channel and, where it sends other values than it is given, how it makes them. */
export interface Method<
  K extends Kind,
  Channel extends string,
  Carried extends Call,
  Given extends unknown[],
> {
  kind: K
  channel: Channel
  pack: ((...given: Given) => Parameters<Carried>) | undefined
  /** Exists for the type check only. */
  carried?: Carried
}

/** Names a type where a value is expected, so that the compiler can infer the channel beside it. */
export function takes<Carried extends Call>(_: Carried): void {}

/** The window awaits the handler's answer. */
export function request<
  Channel extends string,
  Carried extends Call,
  Given extends unknown[] = Parameters<Carried>,
>(
  channel: Channel,
  _takes: (carried: Carried) => void,
  pack?: (...given: Given) => [...Parameters<Carried>],
): Method<"request", Channel, Carried, Given> {
  return { kind: "request", channel, pack }
}

/** The window tells and goes on. */
export function message<Channel extends string, Carried extends Call>(
  channel: Channel,
  _takes: (carried: Carried) => void,
): Method<"message", Channel, Carried, Parameters<Carried>> {
  return { kind: "message", channel, pack: undefined }
}

/** The back end tells the windows that listen. */
export function event<Channel extends string, Carried extends Call>(
  channel: Channel,
  _takes: (carried: Carried) => void,
): Method<"event", Channel, Carried, Parameters<Carried>> {
  return { kind: "event", channel, pack: undefined }
}
