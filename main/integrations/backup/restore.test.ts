/*
 * Drives backups and restores through the REST server and a test database, and compares
 * fingerprints of the whole shop before and after. The shop is filled once and shared, so the
 * tests build on whatever the earlier ones left and take their own starting fingerprint where they
 * need one. Each test begins in server mode with a cleared sign-out spy, and must end with the
 * restore flag down. The later tests hold a transaction open to fix the order in which sales,
 * other writers and a restore meet.
 */
import { randomUUID } from "node:crypto"
import { readdirSync, readFileSync } from "node:fs"
import { sql } from "kysely"
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { DRAFT } from "../../../platform/storage/atomic-file.ts"
import { fingerprintShop, unzip, zip } from "../../../tests/support/archives.ts"
import { auditBooks } from "../../../tests/support/books.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { sell } from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { registerCustomerController } from "../../access/customers/customers.channels.ts"
import { getDataSource } from "../../database/data-source.ts"
import { isRestoreInProgress, MAINTENANCE_TEXT } from "../../database/restore-flag.ts"
import {
  type CurrentUser,
  hasCurrentUser,
  runWithHttpUser,
  setCurrentUser,
} from "../../identity/acting-user.ts"
import { generateToken, isTokenValid } from "../../identity/tokens.ts"
import { registerTicketChangeChannels } from "../../sales/channels/ticket-changes.channels.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import type { BackupManifest } from "./archive-format.ts"
import { onRestored } from "./backup.routes.ts"
import { generateBackup, listBackups } from "./backups.ts"
import { archivePath, getBackupsDir } from "./backups-folder.ts"

useTestDatabase()
useFreshDataFolder()
const call = await startRestServer()
const db = getDataSource
/**
 * The spy returns whether a user is in context when it is called, so its recorded result shows in
 * whose name the listener ran.
 */
const signOut = vi.fn(hasCurrentUser)
onRestored(signOut)
registerTicketChangeChannels()
registerCustomerController()

let ana: CurrentUser
let rice: number

beforeAll(async () => {
  await fillShop({ products: 30, customers: 5, tickets: 40, today: 10 })
  ana = await addUser()
  // A presentation that is older than its base, under a name that is hard to carry.
  const pound = await addProduct({ name: '\uFEFFLibra "ñ" \\ 🍚\n', cost: 9999999999999.99, stock: 0.0001 })
  rice = await addProduct({ stock: 100_000 })
  // The child now has a lower id than its parent, so a restore that checked the reference row by
  // row in id order would fail on it.
  await db().updateTable("products").set({ parent_id: rice }).where("id", "=", pound).execute()
})
beforeEach(() => {
  setAppMode("server")
  signOut.mockClear()
})
afterEach(() => {
  // Checked after failed restores too: a flag left up would keep turning the tills away.
  expect(isRestoreInProgress()).toBe(false)
})

const backUp = async () => readFileSync((await generateBackup(ana)).filePath)
const upload = (route: "restore" | "restore/preview", body: Uint8Array) =>
  call(`POST /backup/${route}`, { as: OWNER, body, headers: { "content-type": "application/zip" } })
const rowsOf = (entries: Record<string, string>, table: string) => JSON.parse(entries[`data/${table}.json`]!)

type Entries = Record<string, string>
/**
 * Works on the unpacked texts and returns a new set, so one archive's entries can be spoiled in
 * several ways.
 */
const withManifest = (entries: Entries, change: (manifest: BackupManifest) => object) => ({
  ...entries,
  "manifest.json": JSON.stringify(change(JSON.parse(entries["manifest.json"]!))),
})
/**
 * The change may return anything, even a number. A property set to undefined vanishes in
 * JSON.stringify, which is how a test drops a column from the archive.
 */
const withRows = (entries: Entries, table: string, change: (row: object) => unknown) => ({
  ...entries,
  [`data/${table}.json`]: JSON.stringify(rowsOf(entries, table).map(change)),
})

test("what a till remembers names nobody else's ticket after a restore, and what was taken back is not done", async () => {
  // Taken before the order and the category, so restoring it undoes both.
  const archive = await backUp()
  const as = { ...OWNER, user_id: ana.user_id }
  const order = async () => {
    const body = { ...cart([item(rice)]), ticket_type: "ORDER" }
    return (await call("POST /sales", { as, body })).reply.payload.invoice_id
  }
  const addCategory = () =>
    call("POST /categories", {
      as,
      headers: { "Idempotency-Key": '"categoria-de-la-tarde"' },
      body: { name: "Granos de la tarde" },
    })
  const lost = await order()
  expect((await addCategory()).status).toBe(201)

  // As on a new machine, which knows nothing of the tickets that were lost.
  await sql`alter sequence sale_invoices_id_seq restart`.execute(db())
  await upload("restore", archive)
  // The sequence was set back to its start, so the restore itself has to move it on. Moving it
  // just past the archived rows could hand out the lost ticket's id again.
  expect(await order()).toBeGreaterThan(lost)
  const payment = { payment_method: "CASH", amount_paid: 1000, change_amount: 0 }
  const body = { invoice_id: lost, amount_due: 1000, payments: [payment], client_operation_id: randomUUID() }
  // The till still remembers the lost id. Its payment has to find no ticket, and not somebody
  // else's.
  expect(refusalOf(await call("POST /payments", { as, body }))).toMatch(/Factura no encontrada/)
  // The category went with the restore, so the same key must first do the work again and only the
  // second time replay the stored answer.
  for (const replayed of ["false", "true"])
    expect((await addCategory()).headers.get("Idempotency-Replayed")).toBe(replayed)
  // The listener is put off with setImmediate, so it can come after the reply.
  await expect.poll(() => signOut).toHaveBeenCalledOnce()
})

test("a stored backup comes back to the last row, ends every session, and its snapshot undoes it", async () => {
  const before = await fingerprintShop()
  // parseInt stops at the first character that is not a digit, and so takes the row count with
  // which a fingerprint begins.
  const sold = Number.parseInt(before.sale_invoices!, 10)
  const { name } = await generateBackup(ana)
  const { id } = (await listBackups())[0]!
  // Gives the sale its seller, and the later check on hasCurrentUser a user who must be gone.
  setCurrentUser(ana)
  const sale = await sell([item(rice)])
  const after = await fingerprintShop()
  const oldToken = await generateToken(OWNER)

  const preview = (await call(`POST /backup/${id}/restore/preview`, { as: OWNER })).reply.payload
  expect(preview).toMatchObject({ source: { type: "log", id, name }, manifest: { name }, warnings: [] })
  const tickets = { table: "sale_invoices", entity: "SaleInvoice", status: "will_restore" }
  // One ticket was sold after the backup, so the shop now has one row more than the archive.
  expect(preview.plan).toContainEqual({ ...tickets, rowsInBackup: sold, rowsCurrent: sold + 1 })

  const { snapshot, summary, requireReauth } = (await call(`POST /backup/${id}/restore`, { as: OWNER })).reply
    .payload
  expect(await fingerprintShop()).toEqual(before)
  expect(summary.perTable).toContainEqual({ table: "sale_invoices", inserted: sold })
  expect(summary.totalRows).toBe(
    Object.values(before).reduce((total, sum) => total + Number.parseInt(sum, 10), 0),
  )
  // The token was made before the restore and must no longer be accepted, and the user set above
  // has been signed out.
  expect([requireReauth, await isTokenValid(oldToken), hasCurrentUser()]).toEqual([true, false, false])
  // False means that the listener ran without a user, although an owner's request set it off.
  await expect.poll(() => signOut.mock.results).toEqual([{ type: "return", value: false }])
  const { number, id: next } = await runWithHttpUser(ana, () => sell([item(rice)]))
  // The undone sale's ticket number is given out again, but its id is not, because a till may
  // still remember that.
  expect(number).toBe(sale.number)
  expect(next).toBeGreaterThan(sale.id)

  // The snapshot is the newest entry although the archive is older: the log outlives the restore.
  const [logged] = await listBackups()
  expect([logged!.name, snapshot]).toEqual([snapshot, expect.stringMatching(/^pre-restore-/)])
  // The snapshot was taken before anything was replaced, so restoring it must bring back the sale
  // that the first restore undid.
  await call(`POST /backup/${logged!.id}/restore`, { as: OWNER })
  expect(await fingerprintShop()).toEqual(after)
})

test("backups taken while several tills sell restore with clean books", async () => {
  const cashiers = [await addUser(), await addUser(), await addUser()]
  let isOpen = true
  const tills = cashiers.map((cashier) =>
    runWithHttpUser(cashier, async () => {
      // Each till sells without a pause until the flag drops, so that the backups fall between and
      // into its sales.
      while (isOpen) await sell([item(rice, 2)])
    }),
  )
  // The elements are evaluated in order, so the second backup starts when the first has ended,
  // with the tills still selling.
  const archives = [await backUp(), await backUp()]
  isOpen = false
  // The sales under way must end first, or the restore below would turn them away and fail the
  // tills.
  await Promise.all(tills)

  for (const archive of archives) {
    expect((await upload("restore", archive)).reply.payload.source).toEqual({ type: "upload" })
    expect(await auditBooks()).toEqual({})
  }
})

test("an archive of another version of the schema is taken as far as it fits", async () => {
  await addCustomer({ points: 5, email: "marta@correo.example" })
  await db().insertInto("delivery_companies").values({ name: "Rápido", created_by: "Ana" }).execute()
  // Plays an older schema: two columns are absent, an amount is a text, and one property is no
  // column at all and has to be ignored.
  const older = withRows(await unzip(await backUp()), "customers", (row) => ({
    ...row,
    ...{ points: undefined, email: undefined, balance: "12.50", 'x"); drop table users; --': 1 },
  }))
  // Only the manifest names this table; no entry holds rows for it. Its count of 3 shows up in the
  // plan because the preview takes the manifest at its word.
  const unknown = { name: "users; drop table users", entity: "Later", count: 3 }
  const archive = await zip(
    withManifest(older, (manifest) => ({
      ...manifest,
      tables: [
        unknown,
        ...manifest.tables.filter(({ name }) => !["delivery_companies", "alert_configs"].includes(name)),
      ],
    })),
  )

  // The unknown table stands first because it leads the manifest, and absent tables follow after
  // all that the manifest names.
  const { plan, warnings } = (await upload("restore/preview", archive)).reply.payload
  expect([plan[0], plan.at(-1)]).toEqual([
    { table: unknown.name, entity: "Later", rowsInBackup: 3, rowsCurrent: 0, status: "extra_in_backup" },
    {
      table: "delivery_companies",
      entity: "DeliveryCompany",
      rowsInBackup: 0,
      rowsCurrent: 1,
      status: "missing_in_backup",
    },
  ])
  expect(warnings).toEqual([
    `Tabla "${unknown.name}" existe en el respaldo pero no en el esquema actual. Se omitirá.`,
    'Tabla "alert_configs" no existe en el respaldo. Se VACIARÁ al restaurar (1 filas actuales).',
    'Tabla "delivery_companies" no existe en el respaldo. Se VACIARÁ al restaurar (1 filas actuales).',
  ])

  // The restore builds its preview again before it writes, so it must repeat the same warnings.
  expect((await upload("restore", archive)).reply.payload.warnings).toEqual(warnings)
  const customers = await db()
    .selectFrom("customers")
    .select(["points", "email", "balance"])
    .distinct()
    .execute()
  // With distinct, a single row proves it for all customers: points fell back to 0, email to null,
  // and the text 12.50 became 12.5.
  expect(customers).toEqual([{ points: 0, email: null, balance: 12.5 }])
  expect(await db().selectFrom("delivery_companies").select("id").execute()).toEqual([])
  // Seeded again.
  expect(await db().selectFrom("alert_configs").select("id").execute()).toHaveLength(1)
})

const DAMAGED = "500 El respaldo está incompleto o dañado: sale_payments"
const PAYMENTS = "data/sale_payments.json"

/**
 * Changes the text after packing, so the list is still valid JSON with the right number of rows,
 * and only the entry's checksum can tell. This needs a zip helper that stores texts uncompressed,
 * since the key is sought in the packed bytes.
 */
async function withChangedDigit(entries: Entries) {
  const bytes = await zip(entries)
  const key = '"amount_paid": '
  const place = bytes.indexOf(key) + key.length
  // 0x31 is the digit 1, which becomes 2; whatever else stands there becomes 1. The byte therefore
  // changes in every case.
  return bytes.fill(bytes[place] === 0x31 ? "2" : "1", place, place + 1)
}

// Each case spoils one table and leaves the manifest alone, so the refusal has to name that table.
// The cases run from a missing entry to values that only the database can reject.
test.each<[string, (entries: Entries) => Promise<Buffer>, string]>([
  ["an absent entry", (entries) => zip({ ...entries, [PAYMENTS]: undefined }), DAMAGED],
  [
    "a row too few",
    (entries) => zip({ ...entries, [PAYMENTS]: JSON.stringify(rowsOf(entries, "sale_payments").slice(1)) }),
    DAMAGED,
  ],
  ["a changed digit", withChangedDigit, DAMAGED],
  [
    "a list that breaks off",
    (entries) => zip({ ...entries, [PAYMENTS]: entries[PAYMENTS]!.slice(0, -1) }),
    DAMAGED,
  ],
  ["numbers for rows", (entries) => zip(withRows(entries, "sale_payments", () => 7)), DAMAGED],
  [
    "a null where a default would do",
    (entries) => zip(withRows(entries, "customers", (row) => ({ ...row, points: null }))),
    "500 El respaldo está incompleto o dañado: customers",
  ],
  [
    "words for an amount",
    (entries) => zip(withRows(entries, "sale_payments", (row) => ({ ...row, amount_due: "mucho" }))),
    DAMAGED,
  ],
])("an archive with %s changes nothing, and its snapshot stays", async (_name, spoil, refusal) => {
  const archive = await spoil(await unzip(await backUp()))
  // The bank is not in the archive, so a restore that was only half undone would show in the
  // fingerprint.
  await addBank()
  const [before, logged, token] = [await fingerprintShop(), await listBackups(), await generateToken(OWNER)]

  expect(refusalOf(await upload("restore", archive))).toBe(refusal)
  expect(await fingerprintShop()).toEqual(before)
  // The one entry more is the snapshot, which was logged before the restore failed and is kept.
  expect(await listBackups()).toHaveLength(logged.length + 1)
  // Sessions end only with a restore that succeeds.
  expect(await isTokenValid(token)).toBe(true)
  // Neither the uploaded draft nor an unfinished archive may stay behind.
  expect(readdirSync(getBackupsDir()).filter((file) => !file.endsWith(".zip"))).toEqual([])
})

test.each([
  [undefined, "El archivo no contiene manifest.json — no es un respaldo válido"],
  ["{", "manifest.json está corrupto o no es JSON válido"],
  ['{"version":1}', "manifest.json está corrupto o no es JSON válido"],
  ['{"version":"1","tables":[]}', "Versión de respaldo no soportada: 1"],
  [
    '{"version":1,"tables":[],"last_migration":"AddColours2000000000000"}',
    "El respaldo es de una versión más nueva de Tendalix. Instala esa versión en este equipo y restáuralo con ella.",
  ],
])("an archive with the manifest %s is refused before anything is written", async (manifest, text) => {
  const archive = await zip({ "manifest.json": manifest, "data/users.json": "[]" })
  expect(refusalOf(await upload("restore/preview", archive))).toBe(`400 ${text}`)
  // The wording is the same on both routes; only the status differs, as each handler gives its own
  // to refuseWith.
  expect(refusalOf(await upload("restore", archive))).toBe(`500 ${text}`)
  // An empty folder shows that the refusal came before the snapshot, and that the draft was
  // removed.
  expect(readdirSync(getBackupsDir())).toEqual([])
})

test("a backup that was unpacked and packed again restores, under its folder's name too", async () => {
  const before = await fingerprintShop()
  const entries = Object.entries(await unzip(await backUp())).map(([name, text]) => [
    `Copia de ayer/${name}`,
    text,
  ])
  // The second entry is what macOS adds when it packs a folder. Its name also ends in
  // manifest.json, and it must not be taken for the manifest.
  const packed = { ...Object.fromEntries(entries), "__MACOSX/Copia de ayer/._manifest.json": "" }
  // Makes the shop differ from the archive, so that equal fingerprints prove a restore and not a
  // shop left alone.
  await addBank()
  expect((await upload("restore", await zip(packed))).status).toBe(200)
  expect(await fingerprintShop()).toEqual(before)
})

test.each([
  ["a password", 1, 8, "El .zip tiene contraseña. Descomprímelo y comprímelo de nuevo sin ella."],
  [
    "LZMA",
    0,
    14,
    "El .zip está comprimido con LZMA, que no se admite. Descomprímelo y comprímelo de nuevo con Deflate.",
  ],
])("an archive that was packed with %s says so", async (_name, flags, method, refusal) => {
  const archive = await zip({ "manifest.json": "{}" })
  // These four bytes open an entry's header in the ZIP central directory, where the flags stand at
  // offset 8 and the method at offset 10. Bit 0 of the flags marks encryption, and method 14 is
  // LZMA. The content itself stays as it was, so the reader has to go by the header.
  const entry = archive.lastIndexOf("PK\x01\x02")
  archive.writeUInt16LE(flags, entry + 8)
  archive.writeUInt16LE(method, entry + 10)
  expect(refusalOf(await upload("restore/preview", archive))).toBe(`400 ${refusal}`)
})

test("while an archive arrives, or stalls on its way, the tills go on selling", async () => {
  const archive = await backUp()
  // The test holds the writing end, so it decides when the body goes on.
  const arriving = new TransformStream<Uint8Array, Uint8Array>()
  const writer = arriving.writable.getWriter()
  const restoring = fetch(`${call.url}/backup/restore`, {
    method: "POST",
    body: arriving.readable,
    ...{ duplex: "half" },
    headers: { "content-type": "application/zip", authorization: `Bearer ${await generateToken(OWNER)}` },
  })
  await writer.write(archive.subarray(0, 2))
  // The draft appears once the server has begun to spool, so from here on the upload is known to
  // be stalled midway.
  await expect.poll(() => readdirSync(getBackupsDir()).some((name) => name.endsWith(DRAFT))).toBe(true)
  // The hold starts only when the archive is complete and open, which is why other requests are
  // still answered.
  expect(isRestoreInProgress()).toBe(false)
  expect((await call("GET /backup", { as: OWNER })).status).toBe(200)
  await writer.write(archive.subarray(2))
  await writer.close()
  expect((await restoring).status).toBe(200)
})

test("what names no archive is refused, and so is any machine but the server", async () => {
  const NO_FILE = "400 No se recibió ningún archivo .zip en el cuerpo de la solicitud"
  expect(refusalOf(await upload("restore", new Uint8Array()))).toBe(NO_FILE)
  // A JSON body is not an upload, so it gets the same answer as an empty one.
  expect(refusalOf(await call("POST /backup/restore", { as: OWNER, body: {} }))).toBe(NO_FILE)
  expect(refusalOf(await upload("restore/preview", Buffer.from("una foto")))).toBe(
    "400 El archivo no es un .zip, o está dañado",
  )
  expect(refusalOf(await call("POST /backup/x/restore", { as: OWNER }))).toBe("400 ID inválido")
  // An id that the log does not know gets the same refusal as a file that is gone; the download
  // route tells the two apart.
  expect(refusalOf(await call("POST /backup/999/restore", { as: OWNER }))).toBe(
    "400 Archivo de respaldo no encontrado en el servidor",
  )
  expect(refusalOf(await call("POST /backup/1/restore", { as: { user_id: 9, type: "manager" } }))).toBe(
    "403 Sin permisos",
  )
  // The next test is back in server mode through beforeEach.
  setAppMode("client")
  expect(refusalOf(await call("POST /backup/1/restore", { as: OWNER }))).toBe(
    "403 La restauración solo está permitida desde la PC servidor",
  )
})

test("a sale under way ends up in the snapshot, and later ones are turned away on both roads", async () => {
  const archive = await backUp()
  setCurrentUser(ana)
  const [selling, restoring] = await db()
    .transaction()
    .execute(async (tx) => {
      // The lock stops the sale in the middle of its transaction for as long as this one stays
      // open.
      await sql`select from ticket_settings for update`.execute(tx)
      const selling = ask("order:create", cart([item(rice)]))
      // The restore may start only when the sale is really waiting on the lock; otherwise the sale
      // could be turned away or already be done.
      await untilBlocked(1)
      const restoring = upload("restore", archive)
      await expect.poll(isRestoreInProgress).toBe(true)

      // The first sale was let in before the flag went up, and this one comes after it.
      expect(await ask("order:create", cart([item(rice)]))).toMatchObject({
        success: false,
        message: MAINTENANCE_TEXT,
      })
      // This channel rejects where the one above answers with a failure, so the two need different
      // checks.
      await expect(ask("offline:create-customer", { name: "Tardío" })).rejects.toThrow(MAINTENANCE_TEXT)
      expect(refusalOf(await call("POST /backup", { as: OWNER }))).toBe(`503 ${MAINTENANCE_TEXT}`)
      // A second restore gets its own 409, while the backup asked for above gets the general 503.
      expect(refusalOf(await call("POST /backup/1/restore", { as: OWNER }))).toBe(
        "409 Ya hay una restauración en curso. Espera a que termine antes de intentar otra.",
      )
      // The promises travel in an array so that the transaction does not wait for them. Returned
      // bare, a promise would be awaited before the commit, while the sale waits for the lock that
      // only the commit releases.
      return [selling, restoring] as const
    })

  const { ticket_number } = await selling
  const { snapshot } = (await restoring).reply.payload
  // The restored archive is older than this ticket, so the snapshot is where the sale has to be
  // found.
  expect(rowsOf(await unzip(readFileSync(archivePath(snapshot))), "sale_invoices")).toContainEqual(
    expect.objectContaining({ ticket_number }),
  )
})

test("what another program is writing then ends up in the snapshot too", async () => {
  const archive = await backUp()
  const { restoring } = await db()
    .transaction()
    .execute(async (tx) => {
      // Not committed yet, so the restore has to wait for this writer, which knows nothing of the
      // restore flag.
      await tx.insertInto("categories").values({ name: "De otro programa", created_by: "Ana" }).execute()
      const restoring = upload("restore", archive)
      await untilBlocked(1)
      // Wrapped in an object for the same reason as the array above: the commit must not wait for
      // the restore.
      return { restoring }
    })
  const { snapshot } = (await restoring).reply.payload
  // Finding the row proves that the snapshot was read after the other program's commit.
  expect(rowsOf(await unzip(readFileSync(archivePath(snapshot))), "categories")).toContainEqual(
    expect.objectContaining({ name: "De otro programa" }),
  )
})
