import { spawn, spawnSync } from "node:child_process"
import { once } from "node:events"
import { existsSync } from "node:fs"
import { join } from "node:path"
import { afterEach, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../tests/support/data-folder.ts"
import { releaseInstanceLock, requestInstanceLock } from "./single-instance.ts"
import { getDataFolder } from "./storage/data-folder.ts"

useFreshDataFolder()
afterEach(releaseInstanceLock)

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
  await once(previous.stdout, "data")
  expect(await requestInstanceLock([], vi.fn())).toBe(true)
})

test("the lock of a copy that was killed holds nobody back", async () => {
  const script = `const { requestInstanceLock } = await import("${import.meta.dirname}/single-instance.ts")
    await requestInstanceLock([], () => {})
    process.kill(process.pid, "SIGKILL")`
  spawnSync(process.execPath, ["--eval", script])
  expect(existsSync(join(getDataFolder(), "instance.sock"))).toBe(true)
  expect(await requestInstanceLock([], vi.fn())).toBe(true)
})
