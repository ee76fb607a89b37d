import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs"
import { homedir } from "node:os"
import { join } from "node:path"
import { sql } from "kysely"
import { beforeEach, expect, onTestFinished, test, vi } from "vitest"
import { showOpenDialog, showSaveDialog } from "../../../platform/file-dialogs.ts"
import { writeWhole } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { unzip } from "../../../tests/support/archives.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addCustomer, addUser } from "../../../tests/support/fixtures/shop.ts"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { getDataSource } from "../../database/data-source.ts"
import { migrations } from "../../database/migrations/index.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { setToken } from "../../identity/stored-session.ts"
import { generateToken } from "../../identity/tokens.ts"
import { createApp } from "../../service-access/rest/application.ts"
import { ARCHIVED_TABLES, buildBackupName } from "./archive-format.ts"
import { registerBackupController } from "./backup.channels.ts"
import { backups } from "./backup.routes.ts"
import { generateBackup, listBackups } from "./backups.ts"
import { archivePath, getBackupsDir } from "./backups-folder.ts"

vi.mock("../../../platform/file-dialogs.ts")
vi.mock("../../../platform/storage/atomic-file.ts", { spy: true })

useTestDatabase()
useFreshDataFolder()
const call = await startRestServer([backups])
const db = getDataSource
const ANA = { user_id: 1, full_name: "Ana Ruiz" }

let serverUrl: string
registerBackupController({ getApiUrl: () => serverUrl, signOut() {} })

beforeEach(async () => {
  await db().deleteFrom("backup_logs").execute()
  serverUrl = await serveLocally(createApp([backups]))
  setToken(await generateToken(OWNER))
})

test("every table is archived after those that it refers to", async () => {
  const { rows } = await sql<{ child: string; parent: string }>`
    select conrelid::regclass::text as child, confrelid::regclass::text as parent
    from pg_constraint where contype = 'f'`.execute(db())
  const place = (table: string) => (ARCHIVED_TABLES as string[]).indexOf(table)
  expect(rows.filter(({ child, parent }) => place(child) < place(parent))).toEqual([])
})

test("an archive is one indented list for each table, in UTC, and then its manifest", async () => {
  await addCustomer({ created_at: "2025-03-07T09:05:03.123456-05:00" })
  await sql`insert into customers (name, created_by) select 'Cliente ' || n, 'Ana' from generate_series(1, 4100) n`.execute(
    db(),
  )
  const { name, filePath } = await generateBackup(ANA)

  const entries = await unzip(readFileSync(filePath))
  expect(Object.keys(entries)).toEqual([
    ...ARCHIVED_TABLES.map((table) => `data/${table}.json`),
    "manifest.json",
  ])
  const customers = JSON.parse(entries["data/customers.json"]!)
  expect(entries["data/customers.json"]).toBe(JSON.stringify(customers, null, 2))
  expect(customers[0]).toMatchObject({
    balance: 0,
    email: null,
    created_at: "2025-03-07T14:05:03.123456+00:00",
  })
  expect(entries["data/banks.json"]).toBe("[]")
  const manifest = JSON.parse(entries["manifest.json"]!)
  expect(manifest).toMatchObject({
    version: 1,
    name,
    generated_by: { id: 1, full_name: "Ana Ruiz" },
    last_migration: Object.keys(migrations).at(-1),
  })
  expect(manifest.tables).toContainEqual({ name: "customers", entity: "Customer", count: 4101 })
  expect(buildBackupName(new Date(manifest.generated_at))).toBe(name)
  expect(buildBackupName(new Date(2025, 2, 7, 9, 5, 3))).toBe("backup-20250307-090503")
  expect(statSync(filePath).mode & 0o777).toBe(0o600)
  await db().deleteFrom("customers").execute()
})

test("backups asked for at once get a file each, and stay listed when it is gone", async () => {
  const replies = await Promise.all([1, 2].map(() => call("POST /backup", { as: OWNER })))
  const names = replies.map(({ headers }) => headers.get("x-backup-name")!).sort()
  expect(readdirSync(getBackupsDir())).toEqual(names.map((name) => `${name}.zip`))

  const [newest] = (await call("GET /backup", { as: OWNER })).reply.payload
  expect(newest).toEqual({
    id: expect.any(Number),
    name: names[1],
    full_name: "Ana Ruiz",
    created_at: expect.any(String),
  })
  const { headers } = await call(`GET /backup/${newest.id}/download`, { as: OWNER })
  expect(headers.get("content-type")).toBe("application/zip")
  expect(headers.get("content-disposition")).toBe(`attachment; filename="${newest.name}.zip"`)

  rmSync(archivePath(newest.name))
  expect(await listBackups()).toHaveLength(2)
  for (const [id, refusal] of [
    [newest.id, "404 Archivo de respaldo no encontrado en el servidor"],
    [999, "404 Respaldo no encontrado"],
    ["abc", "400 ID inválido"],
    [0, "400 ID inválido"],
  ]) {
    expect(refusalOf(await call(`GET /backup/${id}/download`, { as: OWNER }))).toBe(refusal)
  }
})

test("a build that fails midway leaves no file and no row, and sweeps up after one that was killed", async () => {
  mkdirSync(getBackupsDir())
  writeFileSync(join(getBackupsDir(), "abandoned.draft"), "")
  await sql`alter table deliveries rename to lost`.execute(db())
  onTestFinished(async () => void (await sql`alter table lost rename to deliveries`.execute(db())))

  expect(refusalOf(await call("POST /backup", { as: OWNER }))).toMatch(/^500 .*deliveries/)
  expect(readdirSync(getBackupsDir())).toEqual([])
  expect(await listBackups()).toEqual([])
})

test("a cancelled save keeps the backup on the server, from where it can be saved and picked later", async () => {
  vi.mocked(showSaveDialog).mockResolvedValueOnce(null)
  expect(await ask("backup:save-zip", {})).toEqual({ success: false, canceled: true })
  const { id, name } = (await listBackups())[0]!
  expect(vi.mocked(showSaveDialog).mock.lastCall![0].defaultPath).toBe(
    join(homedir(), "Downloads", `${name}.zip`),
  )

  const filePath = join(getDataFolder(), "copia.zip")
  vi.mocked(showSaveDialog).mockResolvedValueOnce(filePath)
  expect(await ask("backup:save-zip", { id })).toEqual({ success: true, filePath })
  expect(await listBackups()).toHaveLength(1)

  setCurrentUser(await addUser())
  vi.mocked(showOpenDialog).mockResolvedValueOnce(filePath)
  const data = new Uint8Array(readFileSync(archivePath(name)))
  expect(await ask("backup:pick-zip")).toEqual({ success: true, fileName: "copia.zip", data })
})

test("a save tells the server's refusal in its words", async () => {
  expect(await ask("backup:save-zip", { id: 999 })).toEqual({
    success: false,
    error: "Respaldo no encontrado",
  })
  setToken(await generateToken({ user_id: 9, type: "manager" }))
  expect(await ask("backup:save-zip", {})).toEqual({ success: false, error: "Sin permisos" })
})

test.each(["while the dialog is open", "later"])(
  "a download that breaks %s leaves the older copy as it was",
  async (when) => {
    const filePath = join(getDataFolder(), "copia.zip")
    writeFileSync(filePath, "la copia de ayer")
    let cut: () => Promise<unknown>
    serverUrl = await serveLocally((_request, response) => {
      response.writeHead(200, { "X-Backup-Name": "../..\\.bashrc", "Content-Length": 1000 }).write("PK")
      cut = () => new Promise((closed) => response.socket!.end().once("close", closed))
    })
    vi.mocked(showSaveDialog).mockImplementationOnce(async ({ defaultPath }) => {
      expect(defaultPath).toBe(join(homedir(), "Downloads", ".bashrc.zip"))
      const closed = cut()
      if (when !== "later") await closed
      return filePath
    })
    expect(await ask("backup:save-zip", {})).toEqual({
      success: false,
      error: "La descarga del respaldo se interrumpió",
    })
    expect(readFileSync(filePath, "utf8")).toBe("la copia de ayer")
    expect(readdirSync(getDataFolder()).sort()).toEqual(["copia.zip", "settings.json"])
  },
)

test("a disk that is full and a folder that is gone are told, also when the whole archive has arrived", async () => {
  const connections: Promise<unknown>[] = []
  serverUrl = await serveLocally((_request, response) => {
    connections.push(new Promise((closed) => response.socket!.once("close", closed)))
    response.writeHead(200, { "X-Backup-Name": "copia", Connection: "close" }).end(Buffer.alloc(190_000))
  })
  const saveTo = (path: string) => {
    vi.mocked(showSaveDialog).mockImplementationOnce(() => Promise.all(connections).then(() => path))
    return ask("backup:save-zip", { id: 1 })
  }
  const error = "No se pudo guardar en esa carpeta."
  // Each time another part of the reply has still to be read.
  for (let attempt = 0; attempt < 20; attempt++)
    expect(await saveTo(join(getDataFolder(), "memoria", "copia.zip"))).toEqual({ success: false, error })
  vi.mocked(writeWhole).mockRejectedValueOnce(Object.assign(new Error("write"), { code: "ENOSPC" }))
  expect(await saveTo(join(getDataFolder(), "copia.zip"))).toEqual({
    success: false,
    error: "No hay espacio en el disco.",
  })
})
