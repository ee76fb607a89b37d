import { execFile } from "node:child_process"
import { rmSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { beforeAll, expect, test } from "vitest"
import { hash } from "../../../main/access/passwords.ts"
import { generateBackup } from "../../../main/integrations/backup/backups.ts"
import { getImportNotice } from "../../../main/integrations/legacy-import/import-notice.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { fingerprintShop } from "../../support/archives.ts"
import { useFreshDataFolder } from "../../support/data-folder.ts"
import { useTestDatabase } from "../../support/database.ts"
import { Application } from "../../support/drivers/application.ts"
import { legacyShop, writeLegacyFile } from "../../support/fixtures/legacy-shop.ts"
import { addCustomer, addUser } from "../../support/fixtures/shop.ts"
import { addShopPeople, PASSWORD } from "../../support/fixtures/shop-people.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import uploads from "../../support/stand-ins/cloud/features/uploads.ts"

// After each cut the next start finds the old shop or the new one, whole, and its owner gets in.

const STAND_INS = join(import.meta.dirname, "../../support/stand-ins")
const NODE_OPTIONS = `--import ${join(STAND_INS, "power-cut.ts")}`

useTestDatabase()
useFreshDataFolder()
beforeAll(addShopPeople)

const nameMoment = (folder: string, steps: string[]) => writeFileSync(join(folder, "cut"), steps.join("\n"))

/** Starts a server, which is cut off at the last of the steps. Answers the shop that its owner found. */
async function live(task = "nothing", file = "", steps: string[] = []): Promise<object | undefined> {
  const folder = getDataFolder()
  rmSync(join(folder, "cut"), { force: true })
  if (steps.length > 0) nameMoment(folder, task === "nothing" ? steps : [FOUND, ...steps])
  const env = {
    ...process.env,
    NODE_OPTIONS,
    NODE_COMPILE_CACHE: join(import.meta.dirname, "../../../node_modules/.cache/compiled"),
    TENDALIX_EXTERNAL_DATABASE: "1",
  }
  const { signal, output } = await new Promise<{ signal: unknown; output: string }>((resolve) =>
    execFile(
      process.execPath,
      [join(STAND_INS, "server-without-windows.ts"), task, file],
      { env },
      (error, stdout, stderr) => resolve({ signal: error?.signal ?? error?.code, output: stdout + stderr }),
    ),
  )
  expect(signal, output).toBe(steps.length > 0 ? "SIGKILL" : undefined)
  const [, found] = /^found (.*)$/m.exec(output) ?? []
  return found && JSON.parse(found)
}

/** In the statement that reads the shop which a start has found: a task begins after it. */
const FOUND = "hashtextextended"
/** The last statement before an import or a restore is final. */
const END = "drop table if exists unfinished_import"

test("a server that is cut off during a restore or an import", async () => {
  const archive = (await generateBackup(await addUser())).filePath
  const archived = await fingerprintShop()
  await addCustomer()
  const present = await fingerprintShop()
  const older = writeLegacyFile(join(getDataFolder(), "antigua.db"), legacyShop(await hash(PASSWORD)))

  expect(await live("import", older, ["drop schema"])).toEqual(present)
  expect(await live("import", older, ["drop schema", "schema_migrations"])).toEqual(present)
  expect(await live("import", older, ['insert into "products"'])).toEqual(present)
  expect(getImportNotice()).toContain("Tu negocio está como antes")
  // Cut off again, while the old shop is on its way back.
  expect(await live("nothing", "", ["truncate", 'insert into "employees"'])).toBeUndefined()
  expect(await live("import", older, [END])).toEqual(present)

  expect(await live("restore", archive, ["truncate"])).toEqual(present)
  expect(await live("restore", archive, [END, "commit"])).toEqual(present)
  expect(await live("restore", archive, [END, "analyze"])).toEqual(present)
  expect(await live()).toEqual(archived)
})

test("a move to the cloud that is cut off, before its mode is stored and right after, leaves no sale behind", async () => {
  const cloud = await startCloud()
  await using shop = new Application({ cloud, mode: "server", env: { NODE_OPTIONS } })
  await shop.start()
  const account = { name: "Marcela", lastname: "Ríos", email: "m@nube.example", company_name: "El Laurel" }
  /** Answers the mode in which the next start finds itself. */
  const moveUntil = async (step: string) => {
    nameMoment(shop.folder, [step])
    const moving = shop.ask("config:migrate-to-cloud", { ...account, password: PASSWORD })
    await Promise.all([shop.ended(), moving.catch(() => {})])
    rmSync(join(shop.folder, "cut"))
    await shop.start()
    return shop.ask("config:get-mode")
  }

  expect(await moveUntil('"app_mode": "cloud"')).toBe("server")
  expect(await moveUntil('"cloud_migrated_at"')).toBe("cloud")
  await expect.poll(() => cloud.heard.map(({ what }) => what)).toContain("GET /auth/profile")
  expect(cloud.feature(uploads).received).toHaveLength(2)
})
