/*
 * Drives the page of salons and tables in a browser against a test cloud, and checks both what the
 * screen says and what the cloud has stored. The tests share one cloud, and the first four share
 * one page as well, so they must run in order: salon and tables are created, the salon is renamed
 * "Patio", the tables are edited and archived, and at last the salon is archived. The last two
 * tests open screens of their own.
 */
import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test } from "vitest"
import type { RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { findBarriers } from "../../../../tests/support/drivers/accessibility.ts"
import {
  activate,
  dialogCloses,
  fill,
  focusedName,
  textOf,
  waitForText,
} from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { callerAt } from "../../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud({ posMode: "restaurant" })
const owner = callerAt(cloud, "owner")

let screen: Awaited<ReturnType<typeof openScreen>>
let page: Page
/**
 * The confirm handler reads this variable when it is asked, so a test changes the answer by
 * assigning to it, without opening the screen anew.
 */
let saysYes = true

beforeAll(async () => {
  screen = await openScreen("/dashboard/salones", {
    cloud,
    channels: { "dialog:confirm": () => saysYes, "dialog:alert": () => {} },
  })
  page = screen.page
})
// This screen outlives a single test, so it is disposed by hand here; the later ones are bound to
// their test with `await using`.
afterAll(() => screen[Symbol.asyncDispose]())

const salons = () => owner<Salon[]>("GET /salons")
const tables = () => owner<RestaurantTable[]>("GET /restaurant-tables?scope=all")
/**
 * The arguments of the latest call on a channel, or undefined if there was none yet. The message
 * comes first and the title last, which is why the polls look at `at(-1)`.
 */
const told = (channel: string) => screen.asked.filter(({ what }) => what === channel).at(-1)?.values

test("an owner lays out the floor: a salon, a table of its own and a loose one that is attached and detached", async () => {
  await waitForText(page, "Aún no hay salones")
  await activate(page, "Nuevo salón")
  // Three blanks have to count as no name. The blanks around " Terraza " below are dropped, as the
  // salon is stored as "Terraza".
  await fill(page, "Nombre", "   ")
  await waitForText(page, "El nombre del salón es requerido")
  await fill(page, "Nombre", " Terraza ")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await waitForText(page, "0 mesas")

  await activate(page, "Crear mesa")
  await fill(page, "Nombre", "Mesa 1")
  // An emptied field is reported as too few seats, not as a missing number. Then 101 is tried, the
  // first value above the limit, and 1, the lowest one allowed.
  await fill(page, "Número de sillas", "")
  await waitForText(page, "La mesa debe tener al menos 1 silla")
  await fill(page, "Número de sillas", "101")
  await waitForText(page, "Máximo 100 sillas")
  await fill(page, "Número de sillas", "1")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await waitForText(page, "1 mesa")

  await page.locator("[role=tab]::-p-text(Mesas)").click()
  await activate(page, "Nueva mesa")
  // Only the name is filled in, so this table keeps the default of 4 seats that is checked further
  // down.
  await fill(page, "Nombre", "Barra")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await waitForText(page, "Suelta")
  expect(await findBarriers(page, "mesas")).toEqual([])

  await page.locator("[role=tab]::-p-text(Salones)").click()
  await page.locator("text/Anclar").click()
  await waitForText(page, "Anclar mesa a Terraza")
  expect(await findBarriers(page, "anclar")).toEqual([])
  await activate(page, "Anclar Barra")
  await dialogCloses(page)
  await activate(page, "Ver mesas")
  await waitForText(page, "2 mesas")
  // The text of neighbouring elements is joined without a gap: "Mesa 1" and "1 sillas" read as
  // "Mesa 11 sillas". The pattern also holds that the table made in the salon is permanent, while
  // the attached one can be detached.
  expect(await textOf(page)).toMatch(/Mesa 11 sillasPermanente.*Barra4 sillasDesanclar/)
  expect(await findBarriers(page, "salones")).toEqual([])
  expect(await salons()).toMatchObject([{ name: "Terraza", table_count: 2 }])

  await activate(page, "Desanclar")
  await waitForText(page, "1 mesa")
  expect(told("dialog:confirm")).toEqual([
    '"Barra" quedará como mesa suelta (sin salón). ¿Continuar?',
    "¿Desanclar mesa?",
  ])
  expect(await tables()).toMatchObject([
    { name: "Mesa 1", seats: 1, owned_by_salon: true },
    { name: "Barra", seats: 4, salon_id: null },
  ])
})

test("a dialog stays until its save has ended, and keeps what was typed when that fails", async () => {
  await activate(page, "Editar salón")
  await fill(page, "Nombre", "Patio")
  // The save is held, so that Escape is surely pressed while it is under way; `save.arrived` waits
  // until the cloud has the request. The refusal set below becomes its answer once it is released.
  const save = cloud.hold("PUT /salons/:id")
  const accept = cloud.refuse("PUT /salons/:id", 422, { error: "Ya existe un salón con ese nombre" })
  await page.keyboard.press("Enter")
  await save.arrived
  await page.keyboard.press("Escape")
  save.release()
  await waitForText(page, "Ya existe un salón con ese nombre")
  // The field can only be read if the dialog has survived both Escape and the refusal. After
  // `accept()` a second Enter sends the same text again.
  expect(await page.$eval(".dialog input", (field) => field.value)).toBe("Patio")
  accept()
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await waitForText(page, "Patio")

  // A failed attach has to raise an alert and leave the modal open, because the same button is
  // pressed again once the refusal is lifted.
  const attach = cloud.refuse("POST /salons/:id/tables/:tableId/attach", 500, "")
  await page.locator(".salon ::-p-text(Anclar)").click()
  await activate(page, "Anclar Barra")
  await expect.poll(() => told("dialog:alert")?.at(-1)).toBe("Anclar mesa")
  attach()
  await activate(page, "Anclar Barra")
  await dialogCloses(page)
})

test("a table is edited as it is stored by now, not as the page has read it", async () => {
  await page.locator("[role=tab]::-p-text(Mesas)").click()
  // The second table is "Barra": this relies on the order in which the cloud lists them, checked
  // at the end of the first test.
  const [, { id }] = (await tables()) as [RestaurantTable, RestaurantTable]
  // Changes the seats behind the page's back, from 4 to 6. The form then changes the name only,
  // and the row must read 6 seats: a form filled from the page's older list would have put back
  // the 4.
  await owner(`PUT /restaurant-tables/${id}`, { name: "Barra", seats: 6 })
  await activate(page, "Editar Barra")
  await fill(page, "Nombre", "Barra larga")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await waitForText(page, "Barra larga6 sillas")
  await activate(page, "Archivar Mesa 1")
  // The focused button vanished with its row, so focus must have moved to the same action of the
  // table that remains.
  await expect.poll(() => focusedName(page)).toBe("Archivar Barra larga")
  // Leaves the page on the tab where the next test looks for the salon's buttons.
  await page.locator("[role=tab]::-p-text(Salones)").click()
})

test("a salon is archived after a yes only, and leaves the tables that were attached to it loose", async () => {
  saysYes = false
  await activate(page, "Archivar salón")
  await expect.poll(() => told("dialog:confirm")?.at(-1)).toBe("¿Archivar salón?")
  expect(told("dialog:confirm")![0]).toMatch(
    /^Se archivará "Patio"\. .* No se puede deshacer\. ¿Continuar\?$/,
  )
  saysYes = true
  const allow = cloud.refuse("PUT /salons/:id/archive", 422, { error: "El salón tiene mesas ocupadas" })
  await activate(page, "Archivar salón")
  await expect
    .poll(() => told("dialog:alert"))
    .toEqual(["El salón tiene mesas ocupadas", "error", "Archivar salón"])
  // The button was pressed twice, but only one request was heard: the first press ended at the
  // "no", the second reached the cloud and was refused there.
  expect(cloud.heard.filter(({ what }) => /salons.*archive/.test(what))).toHaveLength(1)
  allow()
  await activate(page, "Archivar salón")
  await waitForText(page, "Aún no hay salones")
  // "Mesa 1" was archived earlier and is no longer listed. The attached table outlives its salon
  // and has no salon now.
  expect(await tables()).toMatchObject([{ name: "Barra larga", salon_id: null }])
})

test("floors that could not be read are not shown as empty", async () => {
  // Only the tables are refused, yet the tab of salons must report a failure, since it reads both
  // together.
  const answerAgain = cloud.refuse("GET /restaurant-tables", 500)
  // One that remembers no floors.
  await using fresh = await openScreen("/dashboard/salones", { cloud })
  const { page } = fresh
  await waitForText(page, "No se pudieron cargar los salones")
  expect(await textOf(page)).not.toContain("Aún no hay salones")
  answerAgain()
  await activate(page, "Reintentar")
  await waitForText(page, "Aún no hay salones")
})

test("who may not lay out the floor lands on the dashboard", async () => {
  await using other = await openScreen("/dashboard/salones", { cloud, as: "cajero" })
  await expect.poll(() => other.page.url()).not.toContain("salones")
})
