/**
 * Everything that a window can ask of this machine, and everything that this machine tells its windows.
 * Most raw channels and some methods have no caller in `renderer/`, which asks the REST server: they stand for callers
 * from outside, such as scripts and a window's console.
 * The lines stand in `subjects/`. One binds a method of `window.api` to its channel; `takes<...>` says what the
 * channel carries and answers. Narrow a type there and the window's object, the handler and the event's sender follow.
 */

import type { Call, Kind, Method } from "./lines.ts"
import { accessMethods, accessRawChannels } from "./subjects/access.ts"
import { catalogueMethods, catalogueRawChannels } from "./subjects/catalogue.ts"
import { entryMethods, entryRawChannels } from "./subjects/entry.ts"
import { integrationsMethods } from "./subjects/integrations.ts"
import { machineMethods, machineRawChannels } from "./subjects/machine.ts"
import { printingMethods } from "./subjects/printing.ts"
import { purchasingMethods } from "./subjects/purchasing.ts"
import { reportsMethods, reportsRawChannels } from "./subjects/reports.ts"
import { salesMethods, salesRawChannels } from "./subjects/sales.ts"
import { treasuryMethods, treasuryRawChannels } from "./subjects/treasury.ts"

export const contract = {
  ...entryMethods,
  ...machineMethods,
  ...salesMethods,
  ...treasuryMethods,
  ...catalogueMethods,
  ...purchasingMethods,
  ...accessMethods,
  ...reportsMethods,
  ...printingMethods,
  ...integrationsMethods,
}

/** Channels without a method of `window.api`: a window reaches them by name through `window.rawChannels`. */
export const rawContract = [
  ...entryRawChannels,
  ...machineRawChannels,
  ...salesRawChannels,
  ...treasuryRawChannels,
  ...catalogueRawChannels,
  ...accessRawChannels,
  ...reportsRawChannels,
]

type Answer<Carried extends Call> = Promise<Awaited<ReturnType<Carried>>>

type Offered<Line> =
  Line extends Method<infer K, string, infer Carried, infer Given>
    ? K extends "request"
      ? (...given: Given) => Answer<Carried>
      : K extends "message"
        ? (...given: Given) => void
        : (listener: Carried) => () => void
    : { [Name in keyof Line]: Offered<Line[Name]> }

/** `window.api` */
export type BridgeApi = Offered<typeof contract>

type Lines<Table> = Table extends { channel: string }
  ? Table
  : { [Name in keyof Table]: Lines<Table[Name]> }[keyof Table]
type Line = Lines<typeof contract> | (typeof rawContract)[number]
type Carried<K extends Kind> = {
  [L in Extract<Line, { kind: K }> as L["channel"]]: NonNullable<L["carried"]>
}

/** What each channel carries, by its name. */
export type Requests = Carried<"request">
export type Messages = Carried<"message">
export type Events = Carried<"event">

/** `window.rawChannels` */
export interface RawChannels {
  invoke<Channel extends keyof Requests>(
    channel: Channel,
    ...values: Parameters<Requests[Channel]>
  ): Answer<Requests[Channel]>
  send<Channel extends keyof Messages>(channel: Channel, ...values: Parameters<Messages[Channel]>): void
}

declare global {
  interface Window {
    /** Absent in a page that was opened outside the application. */
    api?: BridgeApi
    rawChannels?: RawChannels
  }
}
