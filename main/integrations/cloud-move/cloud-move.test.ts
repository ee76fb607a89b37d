import { readdirSync, truncateSync } from "node:fs"
import { beforeEach, expect, onTestFinished, test, vi } from "vitest"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { sell, useFreshSeller } from "../../../tests/support/fixtures/sales.ts"
import { addProduct, addUser, item } from "../../../tests/support/fixtures/shop.ts"
import { type Cloud, startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import accounts from "../../../tests/support/stand-ins/cloud/features/accounts.ts"
import uploads from "../../../tests/support/stand-ins/cloud/features/uploads.ts"
import { isRestoreInProgress } from "../../database/restore-flag.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { writeArchive } from "../backup/archive-writer.ts"
import { listBackups } from "../backup/backups.ts"
import { getBackupsDir } from "../backup/backups-folder.ts"
import { registerCloudMigrationController } from "./cloud-move.channels.ts"

// Spied, not replaced: archives are really written unless a test steps in for one call.
vi.mock("../backup/archive-writer.ts", { spy: true })

useTestDatabase()
useFreshDataFolder()
useFreshSeller()

const EMAIL = "ana@nube.example"
const INPUT = {
  name: " Ana ",
  lastname: "Ruiz",
  email: ` ${EMAIL} `,
  password: " clave ",
  company_name: "Tienda",
}

let cloud: Cloud
/** Each entry into the cloud, and whether the shop was still held at that moment. */
let steps: string[]
// Calls `onEntered` as a real entry has to: that is what marks the move as done and clears the
// pending note.
registerCloudMigrationController(async (_token, onEntered) => {
  steps.push(isRestoreInProgress() ? "enter, held" : "enter")
  onEntered?.()
})

beforeEach(async () => {
  steps = []
  cloud = await startCloud()
  vi.stubEnv("TENDALIX_CLOUD_API_URL", cloud.url)
  setAppMode("server")
  // Vitest runs the returned function after the test, which closes that test's cloud.
  return () => cloud[Symbol.asyncDispose]()
})

const move = (changes = {}) => ask("config:migrate-to-cloud", { ...INPUT, ...changes })
const received = () => cloud.feature(uploads).received
const registered = () => cloud.feature(accounts).registered
const failure = (message: string) => ({ success: false, message })

test("a shop registers, uploads once while nobody can sell, and later only reconnects", async () => {
  expect(await ask("config:get-cloud-migration-state")).toEqual({ done: false, at: null })
  const product = await addProduct()
  // Keeps the upload unanswered, so that the sale below is tried while the shop is surely held.
  const upload = cloud.hold("POST /backup/restore")
  const moving = move()
  await upload.arrived
  await expect(sell([item(product)])).rejects.toThrow("mudando a la nube")
  upload.release()

  expect(await moving).toEqual({ success: true, created: true, migrated: true })
  expect([...registered()]).toEqual([[EMAIL, " clave "]])
  expect(received()).toMatchObject([
    { name: expect.stringMatching(/^cloud-migration-/), generated_by: { id: 0, full_name: "Ana Ruiz" } },
  ])
  expect(await ask("config:get-cloud-migration-state")).toEqual({ done: true, at: expect.any(String) })
  // The archive was a draft: neither the list of backups nor the folder keeps it.
  expect([await listBackups(), readdirSync(getBackupsDir())]).toEqual([[], []])

  // The address is taken now and no upload is pending, so this only signs in; `migrated` comes
  // from the stored state.
  expect(await move()).toEqual({ success: true, created: false, migrated: true })
  // A free address gets no second account once the move is done: it goes on to the sign-in, which
  // fails.
  expect(await move({ email: "libre@nube.example" })).toMatchObject({ success: false })
  expect([steps, received().length, registered().size]).toEqual([["enter, held", "enter"], 1, 1])
})

test("after a failed upload the shop sells on, and the next attempt uploads that sale too", async () => {
  const mend = cloud.refuse("POST /backup/restore", 502, {})
  expect(await move()).toEqual({
    ...failure(
      "La cuenta se creó pero la subida de datos falló. Vuelve a intentar la migración. (HTTP 502).",
    ),
    retryable: true,
  })
  expect([steps, await ask("config:get-cloud-migration-state")]).toEqual([[], { done: false, at: null }])
  const sale = await sell([item(await addProduct())])
  // That sale is not in the account, though the stand-in's books are the same.
  cloud.route("GET /pos-reports/sales", () => ({ tickets: [] }))

  mend()
  // Capitals still find the pending note, which is kept under the lower-case address.
  expect(await move({ email: EMAIL.toUpperCase() })).toEqual({
    success: true,
    created: false,
    migrated: true,
  })
  // The archive is written afresh for each attempt, so it counts the sale made in between.
  expect(received()[0]!.tables).toContainEqual(
    expect.objectContaining({ name: "sale_invoices", count: sale.id }),
  )
})

test.each([
  ["a day has passed", () => vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 25 * 3_600_000 })],
  ["somebody has sold in the account", async () => sell([item(await addProduct())])],
])("an upload that has failed is not made up for once %s", async (_name, liveOn) => {
  const mend = cloud.refuse("POST /backup/restore", 502, {})
  await move()
  mend()
  onTestFinished(() => void vi.useRealTimers())
  await liveOn()
  // The first try drops the pending note and says why; the second finds none and signs in, with
  // `migrated` false because no upload ever finished.
  expect(await move()).toEqual(failure(expect.stringContaining("ya no se hará")))
  expect(await move()).toEqual({ success: true, created: false, migrated: false })
  expect([steps, received()]).toEqual([["enter"], []])
})

// After a 504 the account may exist, so the note stays and the next move uploads. A 409 is a
// refusal and clears it, so an account found later is only entered.
test.each([
  ["was lost gets the shop's data", 504, 1],
  ["was a refusal is somebody's own, and is not overwritten", 409, 0],
])("an account whose registration's reply %s", async (_name, status, uploaded) => {
  const mend = cloud.refuse("POST /auth/register", status, { message: "No fue posible" })
  expect(await move()).toEqual(failure("No fue posible"))
  mend()
  registered().set(EMAIL, INPUT.password)
  expect(await move()).toEqual({ success: true, created: false, migrated: uploaded === 1 })
  expect(received()).toHaveLength(uploaded)
})

test("a shop that does not fit gets no account", async () => {
  // The replacement is spent after one use, so the inner call reaches the real writer. The file is
  // then stretched to 52,428,801 bytes, one more than fits.
  vi.mocked(writeArchive).mockImplementationOnce(async (path, heading) => {
    await writeArchive(path, heading)
    truncateSync(path, 50 * 2 ** 20 + 1)
  })
  expect(await move()).toEqual({ success: false, message: expect.stringContaining("(50 MB)") })
  expect([registered().size, steps, readdirSync(getBackupsDir())]).toEqual([0, [], []])
})

test("only an owner at the server sends the shop away; a till only signs in", async () => {
  // The blank company fails the schema and the manager fails the owner check, both before any
  // request goes out.
  expect(await move({ company_name: " " })).toEqual(failure("Datos incompletos para la migración a la nube."))
  setCurrentUser(await addUser("manager"))
  expect(await move()).toEqual(failure("Sin permisos"))
  expect(cloud.heard).toEqual([])

  // The manager is still signed in, but a till isn't asked for an owner: a free address is
  // refused, a known one entered.
  setAppMode("client")
  expect(await move()).toEqual(failure("La migración de datos solo se puede hacer desde el equipo servidor."))
  registered().set(EMAIL, INPUT.password)
  expect(await move()).toEqual({ success: true, created: false, migrated: false })
  expect([steps, received()]).toEqual([["enter"], []])
})

test("a sign-in that fails says why, and enters nothing", async () => {
  registered().set(EMAIL, INPUT.password)
  const mend = cloud.refuse("POST /auth/user", 502, {})
  expect(await move()).toEqual(failure("No se pudo autenticar con la nube. (HTTP 502)."))
  mend()
  // A reply of 200 without a token has to count as a failure too.
  cloud.refuse("POST /auth/user", 200, { success: true, payload: {} })
  expect(await move()).toEqual(failure("El inicio de sesión en la nube no devolvió un token."))
  await cloud.goAway()
  expect(await move()).toEqual(failure("No se pudo conectar con la nube. Verifica tu conexión a internet."))
  expect(steps).toEqual([])
})
