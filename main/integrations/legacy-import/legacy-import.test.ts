/*
 * Runs the import of an older shop's SQLite file through its bridge channel into the test
 * database, with files written for each case. The tests cover what a finished import leaves
 * behind, how the old shop returns after a failed one, at once or at the next start, and who may
 * ask for an import. Where nothing may change, `fingerprintShop` is compared before and after.
 * Each test begins with a signed-in owner, and relaunches are only recorded.
 */
import { randomUUID } from "node:crypto"
import { writeFileSync } from "node:fs"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import { sql } from "kysely"
import { beforeEach, expect, onTestFinished, test, vi } from "vitest"
import { scheduleRelaunch } from "../../../platform/lifecycle.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { fingerprintShop } from "../../../tests/support/archives.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import {
  type LegacyTables,
  legacyShop,
  writeLegacyFile,
} from "../../../tests/support/fixtures/legacy-shop.ts"
import { sell, viewOf } from "../../../tests/support/fixtures/sales.ts"
import { addProduct, addUser, item } from "../../../tests/support/fixtures/shop.ts"
import { hash } from "../../access/passwords.ts"
import { getDataSource } from "../../database/data-source.ts"
import { applySeeds } from "../../database/essential-seeds.ts"
import { holdEverything, isRestoreInProgress } from "../../database/restore-flag.ts"
import type { Database } from "../../database/tables.ts"
import {
  clearCurrentUser,
  getCurrentUser,
  hasCurrentUser,
  setCurrentUser,
} from "../../identity/acting-user.ts"
import { endOtherSessions } from "../../identity/ended-sessions.ts"
import { getToken } from "../../identity/stored-session.ts"
import { generateToken, isTokenValid } from "../../identity/tokens.ts"
import { getAppMode, setAppMode } from "../../service-access/machine/machine-settings.ts"
import { parseBackupZip } from "../backup/archive-reader.ts"
import { generateBackup, listBackups } from "../backup/backups.ts"
import { getImportNotice } from "./import-notice.ts"
import { registerImportDataController } from "./legacy-import.channels.ts"
import { undoCutImport, undoImport } from "./undo-import.ts"

// Without a factory the functions become empty mocks, so no relaunch is carried out.
vi.mock("../../../platform/lifecycle.ts")
// Spied, so that backups are really read back unless a test makes the reading fail.
vi.mock("../backup/archive-reader.ts", { spy: true })

useTestDatabase()
useFreshDataFolder()
const call = await startRestServer()
registerImportDataController()

beforeEach(async () => {
  // Forgets earlier calls, which the counts of `scheduleRelaunch` rely on. It leaves changed
  // implementations alone: a test that sets one has to reset it.
  vi.clearAllMocks()
  setCurrentUser(await addUser())
})

const newPath = () => join(getDataFolder(), `${randomUUID()}.db`)
/**
 * The cast lets tests send what is no text, such as 7 or `undefined`.
 */
const importPath = (sqlitePath: unknown) => ask("import:from-sqlite", { sqlitePath: sqlitePath as string })
/**
 * A table in `changes` replaces the whole table of the usual shop; the others stay.
 */
const importShop = (changes: LegacyTables = {}) =>
  importPath(writeLegacyFile(newPath(), { ...legacyShop(), ...changes }))
const withToken = (token: string | null) => ({ headers: { authorization: `Bearer ${token}` } })
const rowsOf = (table: keyof Database) =>
  getDataSource().selectFrom(table).selectAll().orderBy("id").execute()

test("an older shop arrives beside no ticket that was sold here, and goes on selling as a server", async () => {
  const { id: lastTicket } = await sell([item(await addProduct())])
  const oldToken = await generateToken(OWNER)
  // Each row of the file has to be counted as migrated, whatever its table.
  const totalMigrated = Object.values(legacyShop()).flat().length
  expect(await importShop()).toEqual({ success: true, summary: { totalMigrated, integrityIssues: [] } })

  const created_at = new Date("2023-05-01T15:00:00Z")
  // Arrays have to match in length too, so this also shows that the user who ran the import is
  // gone.
  expect(await rowsOf("users")).toMatchObject([{ id: 4, balance: 0 }])
  expect(await rowsOf("companies")).toMatchObject([{ balance: 0, phone_number: "3001234567" }])
  expect(await rowsOf("employees")).toMatchObject([
    { login_enabled: true, role_id: null, can_view_cash: false },
  ])
  // In order of id, the presentation comes before its base, product 8: the rows cannot simply be
  // inserted in that order.
  expect(await rowsOf("products")).toMatchObject([
    { parent_id: 8, stock: 10.5 },
    { cost: 600 },
    { product_type: "SIMPLE" },
  ])
  // Only the ticket of type `SALE` counts as sold, at the time it was created.
  expect(await rowsOf("sale_invoices")).toMatchObject([
    { created_at, sold_at: created_at },
    { sold_at: null },
  ])
  expect(await rowsOf("sale_payments")).toMatchObject(
    Array(2).fill({ uuid: null, offline_created_at: null, amount_paid: 500 }),
  )
  expect(await rowsOf("sale_credits")).toMatchObject([{ due_date: "2023-06-01" }])
  expect(await rowsOf("cash_register")).toMatchObject([{ id: 5 }])
  // The users are others now, so the old token has to fail and nobody may stay signed in.
  expect([getAppMode(), await isTokenValid(oldToken), hasCurrentUser()]).toEqual(["server", false, false])
  expect(scheduleRelaunch).toHaveBeenCalledOnce()

  // Does what is needed before selling again: seeds and a user. The numbering goes on after the
  // imported `V-7`.
  await applySeeds()
  setCurrentUser(await addUser())
  expect(await sell([item(8)])).toMatchObject({ number: "V-8" })
  // The imported ticket lies above the ids given out here, and the id of the ticket sold before
  // finds nothing, not somebody else's sale.
  expect(await viewOf(lastTicket + 20)).toMatchObject({ saleNumber: "V-7" })
  expect(await viewOf(lastTicket)).toBeNull()
})

test("a machine without an owner imports for anybody; tables that the file lacks are empty, and a register is made", async () => {
  // Turns the only owner into a manager; with no owner left, the import asks for no sign-in.
  await getDataSource().updateTable("users").set({ type: "manager" }).execute()
  clearCurrentUser()
  const logged = await listBackups()
  // More than one batch, each the presentation of a later one.
  const products = Array.from({ length: 1100 }, (_, index) => ({
    ...{ id: index + 1, name: `Producto ${index}`, created_by: "Rosa" },
    parent_id: index < 1099 ? 1100 : null,
  }))
  const reply = await importPath(
    writeLegacyFile(newPath(), { users: legacyShop().users!, products, banks: [] }),
  )
  // One user and 1100 products. The register that is made for user 4 is not part of the total.
  expect(reply).toMatchObject({ success: true, summary: { totalMigrated: 1101 } })
  expect(await rowsOf("cash_register")).toMatchObject([{ user_id: 4, balance: 0 }])
  // With no owner here, the import leaves no backup in the list, unlike the failing run in the
  // next test.
  expect(await listBackups()).toEqual(logged)
})

test("rows that fail are counted, and the old shop is back at once, with its owner in it", async () => {
  setAppMode("server")
  await applySeeds()
  await sell([item(await addProduct())])
  await generateBackup(getCurrentUser())
  const [before, logged, owner] = [await fingerprintShop(), await listBackups(), getCurrentUser()]
  const rosa = legacyShop().users![0]!
  // Carries the id that the file's owner has, and dates from before the import: it must open
  // nothing afterwards.
  const managersToken = await generateToken({ user_id: rosa.id as number, type: "manager" })
  const log = vi.spyOn(console, "log")
  onTestFinished(() => log.mockRestore())
  const { products, expenses } = legacyShop()

  // Two of the three products share bar code `770`, so one of them fails. The expense fails by its
  // date.
  const reply = await importShop({
    products: products!.map((product) => ({ ...product, bar_code: product.id === 3 ? "" : "770" })),
    expenses: [{ ...expenses![0], created_at: "ayer" }],
  })
  // Rows that fail do not stop the run: all 22 tables of `ALL_DOMAINS` are reported, products at
  // index 9. The error names the first table that failed, although expenses failed too.
  expect(reply).toMatchObject({
    error: 'Falló la migración en la tabla "products" (1 registros con error de 3 encontrados).',
    details: { length: 22, 9: { table: "products", found: 3, migrated: 2, failed: 1 } },
  })
  expect(log).toHaveBeenCalledWith("[import]   ERROR expenses id=1: Fecha no válida: ayer")
  // The old shop came back within this process, so no new start is needed.
  expect(scheduleRelaunch).not.toHaveBeenCalled()

  expect(await fingerprintShop()).toEqual(before)
  // The extra first entry is the backup that the import made; the older ones are still listed.
  expect((await listBackups()).slice(1)).toEqual(logged)
  expect(getCurrentUser()).toMatchObject(owner)
  // The owner got a fresh token that the server accepts, while the one issued before the import is
  // refused below.
  expect((await call("GET /users/me", withToken(getToken()))).reply.payload).toMatchObject({
    id: owner.user_id,
  })
  expect((await call("GET /users/me", withToken(managersToken))).status).toBe(401)
  // The session goes on like any other: a new password of its own does not end it.
  endOtherSessions(owner.user_id)
  expect(await isTokenValid(getToken()!)).toBe(true)
  // The undoing is done, and a later call must not repeat it.
  expect(await undoImport()).toBe(false)
})

test("an old shop that can't come back at once does so at the next start, which follows by itself and says it", async () => {
  await applySeeds()
  const before = await fingerprintShop()
  // With the backup unreadable, the old shop cannot return right after the failure. This lasts
  // until the reset below.
  vi.mocked(parseBackupZip).mockRejectedValue(new Error("ENOSPC"))
  // The table has no `id` column, so reading it in order of id fails.
  const failing = { banks: [{ name: "Sin id" }] }
  // The second attempt starts from a half-imported shop and must not take that for the one to
  // bring back: the fingerprint compared below is from before the first.
  for (const _ of ["a first", "a second"])
    expect(await importShop(failing)).toMatchObject({ error: expect.stringContaining('"banks"') })
  expect(scheduleRelaunch).toHaveBeenCalledTimes(2)
  // A start that cannot undo the import either leaves no notice, and the work stays due for the
  // next one.
  await expect(undoCutImport()).rejects.toThrow("ENOSPC")
  expect(getImportNotice()).toBeUndefined()
  vi.mocked(parseBackupZip).mockReset()

  expect(await undoCutImport()).toBe(true)
  expect(await fingerprintShop()).toEqual(before)
  expect(getImportNotice()).toContain("no llegó a terminar")
  // Nobody is signed in after such a start, and nothing is left to undo.
  expect([getToken(), await undoCutImport()]).toEqual([null, false])
})

// The file has two owners, Rosa with id 4 and Leo with id 5. Leo's address matches the present
// owner's in the first case, so he keeps the password; the second address matches neither, and it
// goes to the first owner.
test.each([
  ["leo@tienda.example", 5],
  ["otra@tienda.example", 4],
])(
  "where no password of the file can be verified, %s keeps the present one for owner %d",
  async (email, id) => {
    const password = await hash("la de aquí")
    const users = () => getDataSource().updateTable("users")
    await users().set({ email: sql`id || '@antes.example'` }).execute()
    await users().set({ email, password }).where("id", "=", getCurrentUser().user_id).execute()
    // Both owners carry a password in bcrypt's form, which cannot be verified here.
    const [rosa] = legacyShop("$2b$10$bcrypt").users!
    const leo = { ...rosa!, id: 5, email: "leo@tienda.example" }
    expect(await importShop({ users: [rosa!, leo] })).toMatchObject({ success: true })
    // `rowsOf` may return rows of any table, so the check with `in` is needed before `password`
    // can be read.
    const kept = (await rowsOf("users")).filter((user) => "password" in user && user.password === password)
    expect(kept).toMatchObject([{ id }])
    expect(getImportNotice()).toContain("con la contraseña que ya tenías")
  },
)

test("two rows with one id show in the count, and a table that cannot be read stops the run", async () => {
  const [marta] = legacyShop().customers!
  // Neither row is reported as failed; only the comparison of totals, 2 against 1, shows that a
  // customer is missing.
  expect(await importShop({ customers: [marta!, { ...marta, name: "Marta Gil" }] })).toMatchObject({
    error: "Discrepancias de integridad detectadas: customers: SQLite=2 pero PostgreSQL=1",
  })
  // Unlike a failing row, an unreadable table ends the run: banks is the fifth table, and the
  // report stops there. No row was found, yet one error is counted.
  expect(await importShop({ banks: [{ name: "Sin id" }] })).toMatchObject({
    error: 'Falló la migración en la tabla "banks" (1 registros con error de 0 encontrados).',
    details: { length: 5 },
  })
  // A failed import must not make this machine a server.
  expect(getAppMode()).toBeNull()
})

test("what is no shop, or is not asked for by an owner, touches nothing", async () => {
  const file = (content: string) => {
    const path = newPath()
    writeFileSync(path, content)
    return path
  }
  const cashier = await addUser("manager")
  const before = await fingerprintShop()
  const otherDatabase = writeLegacyFile(newPath(), { songs: [{ id: 1 }] })
  const noOwner = "El archivo no tiene un propietario que pueda entrar después. No se cambió nada."
  const [rosa] = legacyShop().users!
  // No users at all, a manager only, an owner without an address, and a `users` table of another
  // program.
  for (const users of [
    [],
    [{ ...rosa!, type: "manager" }],
    [{ ...rosa!, email: null }],
    [{ id: 1, user: "root" }],
  ])
    expect(await importShop({ users })).toEqual({ success: false, error: noOwner })
  expect(await importPath(writeLegacyFile(newPath(), legacyShop("$2b$10$bcrypt")))).toMatchObject({
    error: expect.stringContaining("La contraseña de rosa@tienda.example es de una versión"),
  })
  // No path, no text, an empty file, one that is not SQLite, a sound database without `users`, and
  // a folder: all get the same answer.
  for (const path of ["", 7, undefined, file(""), file("JFIF".repeat(999)), otherDatabase, getDataFolder()]) {
    expect(await importPath(path)).toEqual({ success: false, error: "Ruta del archivo SQLite no válida." })
  }
  expect(await importPath("/no/existe.db")).toMatchObject({
    error: "El archivo no existe en la ruta indicada: /no/existe.db",
  })

  // The right is asked for on a till as well: first a manager is refused, then nobody at all.
  setAppMode("client")
  setCurrentUser(cashier)
  expect(await importShop()).toEqual({ success: false, error: "Sin permisos" })
  clearCurrentUser()
  expect(await importShop()).toEqual({ success: false, error: "No autorizado" })
  // One comparison covers all the refusals above, so it has to stay at the end.
  expect(await fingerprintShop()).toEqual(before)
})

test("a till without a database says so, and a second import is refused while one runs", async () => {
  const address = process.env.DATABASE_URL
  vi.stubEnv("DATABASE_URL", "")
  expect(await importShop()).toMatchObject({
    error: "No se pudo conectar con PostgreSQL.",
    details: expect.stringContaining("DATABASE_URL"),
  })
  // Puts the address back, because the imports below need the database.
  vi.stubEnv("DATABASE_URL", address)

  const replies = await Promise.all([importShop(), importShop()])
  // Either import may win, so the replies are sorted; as text, the capital `Y` comes before
  // `true`.
  expect(replies.map((reply) => reply.success || reply.error).sort()).toEqual([
    "Ya hay una restauración en curso. Espera a que termine antes de intentar otra.",
    true,
  ])
  expect(isRestoreInProgress()).toBe(false)
})

test("no other restore takes the tables away while an import looks who asks for it", async () => {
  const renameUsers = (from: string, to: string) =>
    sql`alter table ${sql.table(from)} rename to ${sql.table(to)}`.execute(getDataSource())

  const [importing, restoring] = await getDataSource()
    .transaction()
    .execute(async (tx) => {
      // Holds up the import where it looks for an owner, and `untilBlocked` waits until it stands
      // there.
      await sql`lock table users`.execute(tx)
      const importing = importShop()
      await untilBlocked(1)
      // A rename stands in for another restore: it would take the table from under the import.
      const restoring = holdEverything(() => renameUsers("users", "away"))
      // Long enough for a restore that doesn't wait to stand in line for the table.
      await wait(100)
      // The promises are wrapped in an array on purpose: returned bare, one would be awaited
      // before the commit, and the lock that it waits for ends only with the commit.
      return [importing, restoring] as const
    })
  // The import had not taken the hold yet, so it is the one refused, and with this message, not
  // one about a lost table.
  expect(await importing).toEqual({
    success: false,
    error: "Ya hay una restauración en curso. Espera a que termine antes de intentar otra.",
  })
  await restoring
  await renameUsers("away", "users")
})
