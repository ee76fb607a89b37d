/*
 * Runs the real updater against a local server that plays the update feed, with a key pair made
 * for the run. Starting programs, quitting and the window channels are replaced by mocks, so the
 * tests drive the updater through its registered handlers and read its progress from the
 * broadcasts. A launch is imitated by loading the module afresh while the stored settings and the
 * downloaded file stay, which is how the tests follow an update across restarts.
 */
import { createHash, generateKeyPairSync, sign } from "node:crypto"
import { appendFileSync, readFileSync } from "node:fs"
import { join } from "node:path"
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest"
import packageFile from "../../../package.json" with { type: "json" }
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { getPendingUpdateVersion, setPendingUpdateVersion } from "./pending-update.ts"

/**
 * Vitest moves vi.mock above the imports, so the object that the factories share has to be hoisted
 * with them. One object stands in for several modules, each using the functions it needs.
 */
const system = vi.hoisted(() => ({
  startProgram: vi.fn(),
  quit: vi.fn(),
  handle: vi.fn(),
  broadcast: vi.fn(),
}))
vi.mock("../../../platform/system/child-process.ts", () => system)
vi.mock("../../service-access/bridge/channels.ts", () => system)
// Only quit is replaced; the rest of the module stays real, so the development check still answers
// from the real code.
vi.mock("../../../platform/lifecycle.ts", async (original) => ({ ...(await original()), quit: system.quit }))
useFreshDataFolder()

const NEXT = "99.10.0"
const INSTALLER = "MZ instalador"
const { publicKey, privateKey } = generateKeyPairSync("ed25519")

function release(version = NEXT, key = privateKey) {
  // The text is plain ASCII, so its length of 13 characters is also its size in bytes.
  const [size, sha256] = [INSTALLER.length, createHash("sha256").update(INSTALLER).digest("hex")]
  // The signature covers name, version, size and digest, joined by line breaks in this order;
  // changing one of them afterwards makes it invalid. Ed25519 takes no separate digest algorithm,
  // hence the null.
  const signature = sign(null, Buffer.from(`Tendalix\n${version}\n${size}\n${sha256}`), key).toString(
    "base64",
  )
  return { version, file: "setup.exe", size, sha256, signature }
}

/** Without a release the feed stays silent. */
let feed: { release?: object; installer: string }
/**
 * Kept before a test changes it, so that afterEach can put the real platform back.
 */
const { platform } = process
const runOn = (value: string) => Object.defineProperty(process, "platform", { value })

beforeEach(async () => {
  feed = { release: release(), installer: INSTALLER }
  const address = await serveLocally(({ url }, response) => {
    // With no release the request is never answered, which leaves a check hanging instead of
    // failing.
    if (feed.release) response.end(url === "/setup.exe" ? feed.installer : JSON.stringify(feed.release))
  })
  vi.stubEnv("TENDALIX_UPDATE_URL", address)
  vi.stubEnv("TENDALIX_UPDATE_KEY", publicKey.export({ format: "der", type: "spki" }).toString("base64"))
  runOn("win32")
})
afterEach(() => {
  runOn(platform)
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

/** The updater of a process that has just started. */
async function launch() {
  // A fresh import gives the updater new module state, such as its last status and its registered
  // flag. Clearing the mocks also drops the handlers and broadcasts of the launch before, so ask
  // finds those of the newest one.
  vi.resetModules()
  vi.clearAllMocks()
  system.startProgram.mockResolvedValue(true)
  const updater = await import("./updater.ts")
  updater.registerUpdater()
  return updater
}
const ask = (action: string) =>
  system.handle.mock.calls.find(([name]) => name === `updater:${action}`)![1].run()
const reaches = (status: object) => expect.poll(() => ask("get-state"), { interval: 5 }).toMatchObject(status)
const told = () => system.broadcast.mock.calls.map(([, { status }]) => status)

async function download() {
  await launch()
  ask("check-now")
  await reaches({ status: "available", version: NEXT })
  ask("download")
}

async function haveDownloaded() {
  await download()
  await reaches({ status: "downloaded" })
}

// In development only the exact value 1 enables the updater, so the text true leaves it off. Other
// platforms stay off whatever the settings are.
test.each([
  ["linux", {}, false],
  ["win32", {}, true],
  ["win32", { TENDALIX_DEVELOPMENT: "1", TENDALIX_TEST_UPDATER: "true" }, false],
  ["win32", { TENDALIX_DEVELOPMENT: "1", TENDALIX_TEST_UPDATER: "1" }, true],
])("on %s with %j it is enabled: %s", async (system, settings, enabled) => {
  runOn(system)
  for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value as string)
  await launch()
  expect(ask("is-supported")).toBe(enabled)
  ask("check-now")
  await reaches({ status: enabled ? "available" : "not-available" })
})

test("who asks by hand decides about the download and the installation", async () => {
  await haveDownloaded()
  expect(told()).toEqual(["checking", "available", "downloading", "downloaded"])
  expect(system.broadcast.mock.calls[2]![1]).toMatchObject({ percent: 100, transferred: 13, total: 13 })
  expect(system.startProgram).not.toHaveBeenCalled()
  ask("quit-and-install")
  await expect.poll(() => system.quit).toHaveBeenCalledOnce()
  expect(readFileSync(system.startProgram.mock.lastCall![0], "utf8")).toBe(INSTALLER)
})

// The clock stops at 7,999 ms and then at 21,607,999 ms: the first check fires at 8,000 and the
// recurring one at 21,600,000. Without the stop another would come at 43,200,000, inside the last
// step. Scheduling twice must not add checks, so the count is 2.
test("the timed checks come after 8 s and every 6 h, download what they find, and stop", async () => {
  const updater = await launch()
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] })
  const checks = () => told().filter((status) => status === "checking").length
  for (const schedule of [updater.scheduleInitialCheck, updater.scheduleRecurringCheck]) {
    schedule()
    schedule()
  }
  vi.advanceTimersByTime(7999)
  expect(checks()).toBe(0)
  vi.advanceTimersByTime(6 * 3_600_000)
  updater.stopUpdater()
  vi.advanceTimersByTime(6 * 3_600_000)
  expect(checks()).toBe(2)
  vi.useRealTimers()
  await reaches({ status: "downloaded", version: NEXT })
  expect(getPendingUpdateVersion()).toBe(NEXT)
})

describe("nothing is installed", () => {
  test.each([
    ["signed by somebody else", () => release(NEXT, generateKeyPairSync("ed25519").privateKey), "error"],
    ["that is an old one under a new number", () => ({ ...release("0.9.0"), version: NEXT }), "error"],
    ["without a signature", () => ({ ...release(), signature: undefined }), "error"],
    ["that is not newer", () => release("0.9.0"), "not-available"],
  ])("%s", async (_, make, status) => {
    feed.release = make()
    await launch()
    ask("check-now")
    await reaches({ status })
  })

  // The first text has 13 characters like the real installer, so only the digest can tell them
  // apart; the second begins with the right bytes but is too long.
  test.each(["MZ otra cosa!", `${INSTALLER} y más`])("that arrives as %j", async (installer) => {
    feed.installer = installer
    await download()
    await reaches({ status: "error", message: "La descarga no coincide con su firma" })
    expect(getPendingUpdateVersion()).toBeNull()
  })

  // The file was good when it was downloaded, so this passes only if it is checked again right
  // before the installation.
  test("that was changed on the disk", async () => {
    await haveDownloaded()
    appendFileSync(join(getDataFolder(), "updates", "installer.exe"), "!")
    ask("quit-and-install")
    await reaches({ status: "error" })
    expect(system.startProgram).not.toHaveBeenCalled()
  })
})

describe("at launch", () => {
  test("a downloaded update is tried twice; then its user decides", async () => {
    await haveDownloaded()
    // The stored count goes from 0 to 1 to 2 over the first two launches, and the third finds the
    // limit reached. Each launch clears the mocks, so quit is counted per launch.
    for (const installs of [true, true, false]) {
      expect(await (await launch()).runPendingLaunchInstall()).toBe(installs)
      expect(system.quit).toHaveBeenCalledTimes(installs ? 1 : 0)
    }
    expect(ask("get-state")).toEqual({ status: "downloaded", version: NEXT })
  })

  test("an update that runs by now, or was withdrawn, is forgotten", async () => {
    setPendingUpdateVersion(packageFile.version)
    expect((await launch()).hasPendingLaunchInstall()).toBe(false)
    expect(getPendingUpdateVersion()).toBeNull()
    setPendingUpdateVersion(NEXT)
    // The feed now offers the running version, which is not newer, so the pending one is dropped.
    feed.release = release(packageFile.version)
    expect(await (await launch()).runPendingLaunchInstall()).toBe(false)
    expect(getPendingUpdateVersion()).toBeNull()
  })

  // The pending version is not the one on offer, so the check starts a download. Its first
  // progress ends the wait at launch, and the finished download later replaces the stored version.
  test("the shop waits for no download, which goes on", async () => {
    setPendingUpdateVersion("99.9.0")
    expect(await (await launch()).runPendingLaunchInstall()).toBe(false)
    await reaches({ status: "downloaded", version: NEXT })
    expect(system.startProgram).not.toHaveBeenCalled()
  })

  test("an installer that does not start, or 30 s of silence, let the start go on", async () => {
    await haveDownloaded()
    const updater = await launch()
    system.startProgram.mockResolvedValue(false)
    expect(await updater.runPendingLaunchInstall()).toBe(false)

    // One attempt has been used, so the second call still gets as far as the check. The fake clock
    // must be in place before that call, because the timeout is set before its first await.
    feed.release = undefined
    vi.useFakeTimers({ toFake: ["setTimeout"] })
    const installing = updater.runPendingLaunchInstall()
    vi.advanceTimersByTime(30_000)
    expect(await installing).toBe(false)
    expect(system.quit).not.toHaveBeenCalled()
  })
})
