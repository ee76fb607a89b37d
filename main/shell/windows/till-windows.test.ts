/*
 * Follows a start of the workplace: openWorkplace opens the dashboard, with a till if this user
 * was last noted at one, and pos:arrive then says whether a till belongs there. The tests sign in
 * as two users to show that the note is personal. Both the note and the till mode carry over from
 * step to step, so the order of the calls within a test is part of what it checks.
 */
import { mkdirSync } from "node:fs"
import { join } from "node:path"
import { beforeEach, expect, test, vi } from "vitest"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { closeAll, getWindows, openOn, openRoutes } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { setToken } from "../../identity/stored-session.ts"
import { registerTillWindowChannels } from "./till-windows.channels.ts"
import { openWorkplace } from "./till-windows.ts"

vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
useFreshDataFolder()
registerTillWindowChannels()
beforeEach(closeAll)

/**
 * A token's exp counts seconds, whereas Date.now() counts milliseconds.
 */
const IN_AN_HOUR = Date.now() / 1000 + 3600
const signIn = (user_id: number, exp = IN_AN_HOUR) =>
  setToken(`e30.${btoa(JSON.stringify({ user_id, exp }))}.`)
const [CASHIER, OTHER] = [7, 8]

/** The windows of a start, before and after the dashboard knows who is there. */
async function start(beginsAtTill: boolean) {
  // Windows left by an earlier start are not cleared here, so a second call also shows that the
  // workplace replaces them.
  await openWorkplace()
  const early = openRoutes()
  await ask("pos:arrive", beginsAtTill)
  // Windows may still be opening or closing after the answer, so the expected number is waited
  // for: dashboard and till, or the dashboard alone.
  await vi.waitFor(() => expect(openRoutes()).toHaveLength(beginsAtTill ? 2 : 1))
  return [early, openRoutes()].map((routes) => routes.toSorted().join(" "))
}

test("whoever began at a till finds it beside the dashboard, and never two", async () => {
  signIn(CASHIER)
  expect(await start(true)).toEqual(["/dashboard", "/dashboard /pos"])
  expect(await start(true)).toEqual(["/dashboard /pos", "/dashboard /pos"])
  await Promise.all([openWorkplace(), openWorkplace()])
  expect(openRoutes().toSorted()).toEqual(["/dashboard", "/pos"])
  // The business has become a restaurant since.
  await ask("pos:set-mode", "restaurant")
  // The till first opens on the route noted earlier and is exchanged on arrival, so only the next
  // start begins with /pos-restaurant.
  expect(await start(true)).toEqual(["/dashboard /pos", "/dashboard /pos-restaurant"])
  expect(await start(true)).toEqual(["/dashboard /pos-restaurant", "/dashboard /pos-restaurant"])
})

test("no till opens for anybody else, after the session's end, or for long where the right has gone", async () => {
  signIn(CASHIER)
  // The mode is still "restaurant" from the test before, which is why the cashier's till below is
  // /pos-restaurant.
  await start(true)
  signIn(OTHER)
  expect(await start(false)).toEqual(["/dashboard", "/dashboard"])
  // An exp of 1 lies one second after the epoch, so this session has long ended.
  signIn(CASHIER, 1)
  await openWorkplace()
  expect(openRoutes()).toEqual(["/dashboard"])
  signIn(CASHIER)
  // The noted till opens early, and the arrival without a right to it closes it and drops the
  // note, as the next start shows.
  expect(await start(false)).toEqual(["/dashboard /pos-restaurant", "/dashboard"])
  expect(await start(false)).toEqual(["/dashboard", "/dashboard"])
})

test("a disk that takes no note of it keeps nobody from their till", async () => {
  signIn(OTHER)
  await ask("pos:set-mode", "retail")
  // In the way of the settings' next draft.
  mkdirSync(join(getDataFolder(), `settings.json.${process.pid}.tmp`))
  await openWorkplace()
  await ask("pos:arrive", true).catch(() => {})
  expect(openRoutes().toSorted()).toEqual(["/dashboard", "/pos"])
})

test("one till opens also where the way in is slow to close, the dashboard loads again, or its button is pressed", async () => {
  signIn(OTHER)
  await ask("pos:set-mode", "retail")
  const login = openOn("/login")
  const closing = Promise.withResolvers<void>()
  const close = login.close.bind(login)
  // Holds the login window open until closing resolves, so the arrival and the button press fall
  // in the middle of openWorkplace.
  login.close = () => closing.promise.then(close)
  const opening = openWorkplace()
  await ask("pos:arrive", true)
  const till = getWindows().find(({ route }) => route === "/pos")!
  // While the till loads, the press on the button means this one.
  till.isLoading = true
  await ask("pos:open-window", {})
  closing.resolve()
  await opening
  expect(openRoutes().toSorted()).toEqual(["/dashboard", "/pos"])
  till.isLoading = false
  await ask("pos:arrive", true)
  // With the start behind it, a repeated arrival neither adds a till nor takes away the open one,
  // whichever answer it brings.
  await ask("pos:arrive", false)
  expect(openRoutes().toSorted()).toEqual(["/dashboard", "/pos"])
  await ask("pos:open-window", {})
  expect(openRoutes().toSorted()).toEqual(["/dashboard", "/pos", "/pos"])
})

test("a double click opens one till, and a press once that is there another", async () => {
  await ask("pos:open-window", {})
  const [till] = getWindows()
  till!.isLoading = true
  await ask("pos:open-window", {})
  expect(openRoutes()).toEqual(["/pos"])
  // Another subject gets its own window even while the first till loads.
  await ask("pos:open-window", { editTicketId: 3 })
  till!.isLoading = false
  await ask("pos:open-window", {})
  expect(openRoutes().toSorted()).toEqual(["/pos", "/pos", "/pos?editTicket=3"])
})
