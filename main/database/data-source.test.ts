import { once } from "node:events"
import { mkdtempSync } from "node:fs"
import { type AddressInfo, connect, createServer, type Socket } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { sql } from "kysely"
import { expect, onTestFinished, test, vi } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { closeDataSource, getDataSource, openDataSource } from "./data-source.ts"
import { isDatabaseLost } from "./lost-database.ts"
import { inTransaction } from "./transaction.ts"

useTestDatabase()

test("the open data source stays until the address changes", async () => {
  const first = await openDataSource()
  expect(await openDataSource()).toBe(first)
  vi.stubEnv("DATABASE_URL", `${process.env.DATABASE_URL}?application_name=other`)
  const second = await openDataSource()
  expect(second).not.toBe(first)
  expect(getDataSource()).toBe(second)
  await expect(first.selectFrom("users").selectAll().execute()).rejects.toThrow()
  vi.unstubAllEnvs()
})

test("a connection that fails tells why, and the next address is tried", async () => {
  vi.stubEnv("DATABASE_URL", process.env.DATABASE_URL!.replace("tendalix:tendalix", "tendalix:wrong"))
  await expect(openDataSource()).rejects.toThrow("password authentication failed")
  vi.unstubAllEnvs()
  await openDataSource()
})

test("a connection that is cut in the middle of a transaction fails that transaction alone", async () => {
  const cut = inTransaction((tx) => sql`select pg_terminate_backend(pg_backend_pid())`.execute(tx))
  await expect(cut).rejects.toSatisfy(isDatabaseLost)
  await openDataSource()
})

test("a server elsewhere that went without a word is missed, a statement that takes long is not", async () => {
  const sound = new URL(process.env.DATABASE_URL!)
  const lines: Socket[][] = []
  const proxy = createServer((near) => {
    const far = connect(Number(sound.port), sound.hostname)
    lines.push([near, far])
    for (const socket of [near, far]) socket.on("error", () => {})
    near.pipe(far).pipe(near)
  })
  await once(proxy.listen(0, "127.0.0.2"), "listening")
  onTestFinished(async () => {
    vi.unstubAllEnvs()
    await openDataSource()
    for (const socket of lines.flat()) socket.destroy()
    proxy.close()
  })
  const elsewhere = Object.assign(new URL(sound), {
    host: `127.0.0.2:${(proxy.address() as AddressInfo).port}`,
  })
  vi.stubEnv("DATABASE_URL", elsewhere.href)
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] })
  await openDataSource()

  const slow = sql`select pg_sleep(0.5)`.execute(getDataSource())
  await vi.advanceTimersByTimeAsync(20_000)
  await slow
  const unheard = sql`select pg_sleep(0.2)`.execute(getDataSource())
  // Its power comes back, and it knows nothing of who was connected.
  const [near, far] = lines[0]!
  near!.unpipe()
  far!.unpipe()
  far!.destroy()
  let failure: unknown
  void unheard.catch((error) => {
    failure = error
  })
  // It is asked again and again: a busy one knows for a moment longer who was connected.
  const failureLater = async () => {
    await vi.advanceTimersByTimeAsync(20_000)
    return failure
  }
  await expect.poll(failureLater).toSatisfy(isDatabaseLost)
  vi.useRealTimers()
  await openDataSource()
})

test("without an address the message says what to do, as far as the data folder is known", async () => {
  await closeDataSource()
  vi.stubEnv("DATABASE_URL", "")
  const dataFolder = mkdtempSync(join(tmpdir(), "tendalix-test-"))
  vi.stubEnv("TENDALIX_DATA_FOLDER", dataFolder)
  await expect(openDataSource()).rejects.toThrow(`O crea manualmente el archivo:\n${dataFolder}/.env\n`)
  vi.stubEnv("TENDALIX_DATA_FOLDER", "/dev/null/tienda")
  await expect(openDataSource()).rejects.toThrow(/^DATABASE_URL no está configurado$/)
  vi.unstubAllEnvs()
})
