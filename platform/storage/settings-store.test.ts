/*
 * Checks the settings store against real files in a temporary folder made for each test. The store
 * looks up TENDALIX_DATA_FOLDER at each call, so setting it before a test is enough although the
 * module loads once. It keeps no settings in memory, which lets a test change the file between two
 * calls.
 */
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { afterEach, beforeEach, expect, test, vi } from "vitest"
import { getSetting, getTextSetting, removeSetting, setSetting } from "./settings-store.ts"

let folder: string
const file = () => join(folder, "settings.json")

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "tendalix-settings-"))
  vi.stubEnv("TENDALIX_DATA_FOLDER", folder)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

test("values of any JSON shape survive, in a file that only its owner reads", () => {
  setSetting("printer", { type: "tcp", port: 9100 })
  setSetting("token", "abc")
  // Assigning this name on a plain object would not create a key. The Map and Object.fromEntries
  // treat it as any other.
  setSetting("__proto__", "plain key")
  expect(getSetting("printer")).toEqual({ type: "tcp", port: 9100 })
  expect(getTextSetting("printer")).toBeUndefined()
  expect(getTextSetting("token")).toBe("abc")
  expect(getSetting("__proto__")).toBe("plain key")
  expect(getSetting("toString")).toBeUndefined()
  expect(statSync(file()).mode & 0o777).toBe(0o600)
  removeSetting("token")
  expect(getSetting("token")).toBeUndefined()
  expect(readdirSync(folder)).toEqual(["settings.json"])
})

test("a write tightens a file that others could read, and each read sees what another process wrote", () => {
  writeFileSync(file(), '{"app_mode":"client"}')
  chmodSync(file(), 0o644)
  expect(getSetting("app_mode")).toBe("client")
  setSetting("color_mode", "dark")
  // The write renames a new file with mode 0600 into place; writing into the old one would have
  // kept 0644.
  expect(statSync(file()).mode & 0o777).toBe(0o600)
  writeFileSync(file(), '{"app_mode":"server"}')
  expect(getSetting("app_mode")).toBe("server")
})

// The first two fail to parse; the last two are valid JSON but not records.
test.each(['{"token":"abc', "", "[1]", "null"])(
  "a damaged file (%j) is kept aside and the store goes on",
  (damaged) => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {})
    writeFileSync(file(), damaged)
    expect(getSetting("token")).toBeUndefined()
    setSetting("token", "new")
    expect(getSetting("token")).toBe("new")
    const aside = readdirSync(folder).find((name) => name.startsWith("settings.damaged-"))
    expect(readFileSync(join(folder, aside!), "utf8")).toBe(damaged)
    // The first read moves the damaged file away, so the later ones find no file or the new one.
    expect(log).toHaveBeenCalledOnce()
    log.mockRestore()
  },
)

test("a file that cannot be read is an error, not an empty store that the next write would make final", () => {
  // A folder in the file's place fails to read for every user, root included.
  mkdirSync(file())
  // The error is neither a missing file nor bad JSON, so it is thrown before anything is written
  // or set aside.
  expect(() => setSetting("token", "new")).toThrow()
  expect(readdirSync(folder)).toEqual(["settings.json"])
})
