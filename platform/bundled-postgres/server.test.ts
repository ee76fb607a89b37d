/*
 * Starts real PostgreSQL servers in temporary folders to check what a start does with data it
 * finds there: of another version, of another owner, or with the notes of a server that has ended.
 * The last test needs no server and asks `findServerUser` directly.
 */
import { execFileSync } from "node:child_process"
import { chownSync, existsSync, mkdirSync, mkdtempSync, readFileSync, statSync, writeFileSync } from "node:fs"
import { readFile, rm } from "node:fs/promises"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { expect, onTestFinished, test, vi } from "vitest"
import { startServer } from "./server.ts"
import { findServerUser } from "./server-user.ts"

// The real functions still run; the spies let one test replace `readFile`.
vi.mock("node:fs/promises", { spy: true })

const newFolder = () => mkdtempSync(join(tmpdir(), "tendalix-server-"))
const isRoot = process.getuid?.() === 0

test("data that this server can't read are named, and stay as they are", async () => {
  const folder = newFolder()
  // Shares the beginning `data.` with the drafts that the first start clears away, but not
  // `data.new`, so it must survive.
  const putAside = join(folder, "data.antes")
  mkdirSync(putAside)
  const versionFile = join(folder, "data/PG_VERSION")
  const first = await startServer(folder)
  await first.stop()
  expect(existsSync(putAside)).toBe(true)
  // The time shows later whether the port was written again, which an unchanged port must not
  // cause.
  const portWritten = statSync(join(folder, "port")).mtimeMs

  const version = readFileSync(versionFile, "utf8")
  writeFileSync(versionFile, "99\n")
  await expect(startServer(folder)).rejects.toThrow(
    `Los datos son de PostgreSQL 99 y este Tendalix trae el ${first.versionMajor}.`,
  )
  writeFileSync(versionFile, version)

  // As in a folder that came from another machine.
  if (isRoot) execFileSync("chown", ["-R", "54321:54321", folder])
  const second = await startServer(folder)
  await second.stop()
  expect(second.port).toBe(first.port)
  expect(statSync(join(folder, "port")).mtimeMs).toBe(portWritten)
})

test.each(["postmaster.pid", "cmdline"])(
  "a server that ends while somebody reads its %s is started again",
  async (name) => {
    const folder = newFolder()
    const first = await startServer(folder)
    const notes = join(folder, "data/postmaster.pid")
    const left = readFileSync(notes, "utf8")
    await first.stop()
    // A clean stop removes the notes; putting them back imitates a server that was killed.
    writeFileSync(notes, left)

    onTestFinished(() => void vi.mocked(readFile).mockReset())
    vi.mocked(readFile).mockImplementation(async (path, options) => {
      // Removes the notes just before the read. `postmaster.pid` itself is then missing, while
      // with `cmdline` the notes were read but are gone before the cleanup.
      if (String(path).endsWith(name)) await rm(notes, { force: true })
      return readFileSync(path as string, options as "utf8")
    })
    const second = await startServer(folder)
    await second.stop()
  },
)

test.runIf(isRoot)("root's server keeps the user who owns its data, whoever comes later", () => {
  const folder = newFolder()
  const usual = findServerUser(folder)
  expect(usual).not.toMatchObject({ uid: 1 })
  // The new folder belongs to root, whose uid 0 doesn't count as an owner, so the usual user
  // stays.
  mkdirSync(join(folder, "data"))
  expect(findServerUser(folder)).toEqual(usual)
  chownSync(join(folder, "data"), 1, 1)
  expect(findServerUser(folder)).toEqual({ uid: 1, gid: 1 })
})
