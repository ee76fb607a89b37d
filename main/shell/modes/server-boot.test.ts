import { once } from "node:events"
import { type AddressInfo, createServer } from "node:net"
import { setTimeout as wait } from "node:timers/promises"
import { sql } from "kysely"
import { afterEach, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { closeAll, openRoutes } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { closeDataSource, getDataSource } from "../../database/data-source.ts"
import { bootServer } from "./server-boot.ts"

vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
// The spy keeps the real timers but lets one call be replaced, so a test can take the patience
// limit out of the race in bootServer.
vi.mock("node:timers/promises", { spy: true })
useTestDatabase()
useFreshDataFolder()
afterEach(() => vi.unstubAllEnvs())

/** Ends the boot that has opened its window. */
async function seesBoot(outcome: Promise<string>) {
  // The boot looks at the database before it opens a window, so the route has to be polled;
  // closing too early would close nothing and leave the outcome pending.
  await expect.poll(openRoutes).toEqual(["/boot"])
  await closeAll()
  expect(await outcome).toBe("aborted")
}

test("a database that stands as it was left is opened without a window", async () => {
  // However busy the machine is.
  vi.mocked(wait).mockReturnValueOnce(new Promise(() => {}))
  expect(await bootServer()).toBe("ok")
  expect(openRoutes()).toEqual([])
})

test("one that fails at the last moment gets the window that offers another try", async () => {
  // A renamed table leaves the record of applied migrations as it was. The quick look therefore
  // finds nothing pending, and the failure comes only afterwards, in the part of bootServer that
  // falls back to the window.
  const rename = (from: string, to: string) =>
    sql`alter table ${sql.table(from)} rename to ${sql.table(to)}`.execute(getDataSource())
  await rename("alert_configs", "away")
  await seesBoot(bootServer())
  await rename("away", "alert_configs")
})

test("one that is to change, is silent or is not there yet gets the window with its steps", async () => {
  const address = process.env.DATABASE_URL
  // Without an address the quick look answers false at once. The value is kept above because the
  // next step needs the real database again.
  vi.stubEnv("DATABASE_URL", undefined)
  await seesBoot(bootServer())
  vi.stubEnv("DATABASE_URL", address)

  // Forgetting the newest migration makes it count as pending, although its changes are still in
  // the schema.
  await sql`delete from schema_migrations where name = (select max(name) from schema_migrations)`.execute(
    getDataSource(),
  )
  await seesBoot(bootServer())
  await closeDataSource()

  // Accepts connections and says nothing. It drops them only after 2000 ms, later than the 1500 ms
  // of patience, so the time limit decides the race and not a connection error.
  await using silent = createServer((socket) => setTimeout(() => socket.destroy(), 2000)).listen(
    0,
    "127.0.0.1",
  )
  await once(silent, "listening")
  const { port } = silent.address() as AddressInfo
  vi.stubEnv("DATABASE_URL", `postgresql://tendalix@127.0.0.1:${port}/shop`)
  await seesBoot(bootServer())
})
