/*
 * Checks the lock that lets one process work on a data folder: handing the command line to the
 * holder, waiting for one that quits, and taking over the socket of one that was killed. Holders
 * that must quit or die run as child processes. The others share this process and its module
 * state, so the lock is released after each test.
 */
import { spawn, spawnSync } from "node:child_process"
import { once } from "node:events"
import { existsSync, rmSync } from "node:fs"
import { connect, createConnection, createServer } from "node:net"
import { join } from "node:path"
import { afterEach, expect, onTestFinished, test, vi } from "vitest"
import { useFreshDataFolder } from "../tests/support/data-folder.ts"
import { releaseInstanceLock, requestInstanceLock } from "./single-instance.ts"
import { getDataFolder } from "./storage/data-folder.ts"

vi.mock("node:net", { spy: true })
useFreshDataFolder()
afterEach(releaseInstanceLock)

// The 120 extra characters push the socket path over 100 bytes, which moves it to the temporary
// folder outside Windows.
test.each([".", "x".repeat(120)])(
  "one copy at a time works on a data folder, and hears of the others",
  async (name) => {
    vi.stubEnv("TENDALIX_DATA_FOLDER", join(getDataFolder(), name))
    const heard = vi.fn()
    expect(await requestInstanceLock([], heard)).toBe(true)
    expect(await requestInstanceLock(["tendalix://ñ"], vi.fn())).toBe(false)
    await expect.poll(() => heard).toHaveBeenCalledExactlyOnceWith(["tendalix://ñ"])
    releaseInstanceLock()
    expect(await requestInstanceLock([], vi.fn())).toBe(true)
  },
)

test("a copy that is quitting is waited for", async () => {
  const script = `const { requestInstanceLock } = await import("${import.meta.dirname}/single-instance.ts")
    const { onQuit, quit } = await import("${import.meta.dirname}/lifecycle.ts")
    await requestInstanceLock([], () => {})
    onQuit(() => new Promise(() => console.log("quitting")))
    quit()`
  const previous = spawn(process.execPath, ["--eval", script], { stdio: ["ignore", "pipe", "inherit"] })
  // The word comes from the quit handler, so the request below starts once that copy is already
  // quitting.
  await once(previous.stdout, "data")
  expect(await requestInstanceLock([], vi.fn())).toBe(true)
})

/** The lock of a copy that was killed. */
function leaveLock(): string {
  const script = `const { requestInstanceLock } = await import("${import.meta.dirname}/single-instance.ts")
    await requestInstanceLock([], () => {})
    process.kill(process.pid, "SIGKILL")`
  // SIGKILL leaves no chance to clean up, so the socket file stays with nobody listening.
  spawnSync(process.execPath, ["--eval", script])
  const address = join(getDataFolder(), "instance.sock")
  expect(existsSync(address)).toBe(true)
  return address
}

test("the lock of a copy that was killed holds nobody back", async () => {
  leaveLock()
  expect(await requestInstanceLock([], vi.fn())).toBe(true)
})

test("of two that find such a lock, the slower one leaves it to the other", async () => {
  const address = leaveLock()
  const other = createServer((socket) => socket.resume().end("heard"))
  onTestFinished(() => void other.close())
  // Stages the race: the stale socket refuses, and this listener, attached before the caller's
  // own, swaps in a live one before the caller sees the error. The mock serves one call, so the
  // next attempt connects for real and is told "heard".
  vi.mocked(connect).mockImplementationOnce(() =>
    createConnection(address).once("error", () => {
      rmSync(address)
      other.listen(address)
    }),
  )
  expect(await requestInstanceLock([], vi.fn())).toBe(false)
})
