/*
 * Holds the bridge contract against the handlers in two ways. A run-time test registers the
 * controllers, the updater and the boot channels and then looks for requests that nobody answers;
 * a type check looks for requests whose arguments or result are unknown. Both give the channel
 * names, so a failure says where to look.
 */
import { EventEmitter } from "node:events"
import { expect, expectTypeOf, test } from "vitest"
import { contract, type Requests, rawContract } from "../../bridge/contract.ts"
import type { Kind } from "../../bridge/lines.ts"
import type { AppWindow } from "../../platform/windows/window.ts"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { handle } from "../service-access/bridge/channels.ts"
import { runBoot } from "./boot/run-boot.ts"
import { registerAllControllers } from "./controllers.ts"
import { registerUpdater } from "./updates/updater.ts"

useFreshDataFolder()

interface Line {
  kind: Kind
  channel: keyof Requests
}

const linesOf = (table: object): Line[] =>
  Object.values(table).flatMap((entry) => ("channel" in entry ? entry : linesOf(entry)))

function isAnswered({ channel }: Line): boolean {
  try {
    // A second handler for a taken channel throws, and that throw is the answer; getting through
    // means that nobody had it.
    handle(channel, { access: "public", run: () => undefined as never })
    return false
  } catch {
    return true
  }
}

test("whatever a window can ask is answered", () => {
  registerAllControllers()
  registerUpdater()
  // The channels of the boot screen come with its first run.
  void runBoot(new EventEmitter() as AppWindow)
  const requests = [contract, rawContract].flatMap(linesOf).filter(({ kind }) => kind === "request")
  expect(requests.filter((line) => !isAnswered(line)).map(({ channel }) => channel)).toEqual([])
})

type Carried<Channel extends keyof Requests> =
  Parameters<Requests[Channel]>[number] | Awaited<ReturnType<Requests[Channel]>>
/**
 * Only unknown and any are extended by unknown, so one such argument spoils the union and the
 * channel's name stays in place of never.
 */
type Untyped = { [Channel in keyof Requests]: unknown extends Carried<Channel> ? Channel : never }

// The type check holds this one: it names each channel that does not say what it carries.
expectTypeOf<Untyped[keyof Requests]>().toBeNever()
