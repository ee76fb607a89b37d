/*
 * Takes a whole shop through the changes that replace its data or its home: a restore cut off by a
 * power failure and then completed, a move to the cloud, and the import of an older installation.
 * Each test starts an `Application` of its own over the one test database and disposes of it at
 * the end. Fingerprints of the shop, compared before and after, show whether a restore changed
 * everything or nothing.
 */
import { readFileSync } from "node:fs"
import { join } from "node:path"
import { sql } from "kysely"
import { beforeAll, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { fingerprintShop } from "../../support/archives.ts"
import { untilBlocked, useTestDatabase } from "../../support/database.ts"
import { Application } from "../../support/drivers/application.ts"
import { dismissMessageBox } from "../../support/drivers/keyboard.ts"
import { legacyShop, writeLegacyFile } from "../../support/fixtures/legacy-shop.ts"
import { addCustomer } from "../../support/fixtures/shop.ts"
import { addShopPeople, PASSWORD } from "../../support/fixtures/shop-people.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import uploads from "../../support/stand-ins/cloud/features/uploads.ts"

useTestDatabase()
beforeAll(async () => {
  await addShopPeople()
  await fillShop({ products: 30, customers: 5, tickets: 40, today: 10 })
})

const settingsOf = ({ folder }: Application) =>
  JSON.parse(readFileSync(join(folder, "settings.json"), "utf8"))

/**
 * The token is read from the settings file on every call, so a request made after a restart uses
 * whatever the application has stored by then.
 */
const post = (shop: Application, path: string, body?: Uint8Array<ArrayBuffer>) =>
  fetch(shop.url + path, {
    method: "POST",
    headers: { authorization: `Bearer ${settingsOf(shop).access_token}`, "content-type": "application/zip" },
    body,
  })

test("a power cut in the middle of a restore leaves the old shop whole; a restore that ends asks for a sign-in", async () => {
  await using shop = new Application({})
  await shop.start()
  const archived = await fingerprintShop()
  const archive = await (await post(shop, "/backup")).bytes()
  // Makes the shop differ from its archive. Without this, a restore that was undone and one that
  // was completed would give the same fingerprint.
  await addCustomer()
  const before = await fingerprintShop()

  // The restore stops at the payments, with every table emptied and most of them filled again.
  await sql`
    create function wait_for_test() returns trigger language plpgsql
      as 'begin perform pg_advisory_xact_lock(1); return null; end';
    create trigger waits before insert on sale_payments execute function wait_for_test()`.execute(
    getDataSource(),
  )
  await getDataSource()
    .transaction()
    .execute(async (tx) => {
      // Taken before the restore is sent. The trigger asks for the same lock, so the restore stops
      // at its first insert into the payments for as long as this transaction lasts.
      await sql`select pg_advisory_xact_lock(1)`.execute(tx)
      // The expectation is attached at once and awaited later, so the request already has a
      // handler when the kill below makes it fail.
      const cut = expect(post(shop, "/backup/restore", archive)).rejects.toThrow()
      const waiting = sql`select from pg_stat_activity where datname = current_database() and wait_event = 'advisory'`
      // The kill must wait until one session is seen waiting for the lock; any sooner, and the
      // restore might not have emptied anything yet.
      await expect.poll(async () => (await waiting.execute(getDataSource())).rows).toHaveLength(1)
      await shop.kill()
      await cut
    })
  // The lock went with the transaction above, but the database may need a moment to finish with
  // the dead application's session. The fingerprint is taken once nothing is blocked.
  await untilBlocked(0)
  expect(await fingerprintShop()).toEqual(before)

  await shop.start()
  // Nobody holds the lock now, so the trigger no longer stops the insert and the same archive goes
  // in whole.
  expect((await post(shop, "/backup/restore", archive)).status).toBe(200)
  await expect.poll(shop.routes).toEqual(["/login"])
  // The customer added after the backup is gone again.
  expect(await fingerprintShop()).toEqual(archived)
})

test("a shop moves to the cloud: one new window works there, and the old server answers no till", async () => {
  const cloud = await startCloud()
  await using shop = new Application({ cloud, mode: "server" })
  await shop.start()
  const old = await shop.window("/dashboard")
  await shop.ask("pos:open-window", {})
  await shop.window("/pos")

  const account = {
    name: "Marcela",
    lastname: "Ríos",
    email: "m@nube.example",
    password: PASSWORD,
    company_name: "El Laurel",
  }
  await shop.ask("config:migrate-to-cloud", account)
  // The new window asking the cloud for its profile marks the end of the move, so the checks below
  // wait for it.
  await expect.poll(() => cloud.heard.map(({ what }) => what)).toContain("GET /auth/profile")
  // The old dashboard is closed and yet a dashboard is the one route left, so it must be a new
  // window; the till's window has gone too.
  expect([old.isClosed(), shop.routes(), await shop.ask("config:get-mode")]).toEqual([
    true,
    ["/dashboard"],
    "cloud",
  ])
  expect(cloud.feature(uploads).received).toHaveLength(1)
  // The shop's own address must refuse the connection altogether, not merely answer with an error.
  await expect(fetch(`${shop.url}/health`)).rejects.toThrow()
})

test("an older installation is imported, and the application starts again for its owner to sign in", async () => {
  await using shop = new Application({})
  await shop.start()
  const sqlitePath = writeLegacyFile(join(shop.folder, "antigua.db"), legacyShop("$2b$10$de-otra-versión"))
  await shop.relaunch(async () => {
    // Only a refusal is sure to be read: success closes the window, and a busy one goes before its answer.
    expect(await shop.ask("import:from-sqlite", { sqlitePath })).not.toEqual(
      expect.objectContaining({ success: false }),
    )
  })
  const page = await shop.window("/login")
  expect(await dismissMessageBox(page)).toContain("Entra como rosa@tienda.example con la contraseña que ya")
  // The notice is for one showing: it has to leave the settings file once the sign-in page has
  // presented it, which may take a moment.
  await expect.poll(() => settingsOf(shop).import_notice).toBeUndefined()
  const credentials = { username: "rosa@tienda.example", password: PASSWORD }
  expect(await shop.ask("offline:login", credentials)).toMatchObject({ success: true })
})
