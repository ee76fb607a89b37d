import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, choose, dialogCloses, fill, pick, tabTo } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { addProduct } from "../../../tests/support/fixtures/shop.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import assistantProfiles from "../../../tests/support/stand-ins/cloud/features/assistant-profiles.ts"
import salesBot from "../../../tests/support/stand-ins/cloud/features/sales-bot.ts"

useTestDatabase()
const cloud = await startCloud()
const { stored } = cloud.feature(assistantProfiles)
const PATH = "/inventory/:id/assistant-profile"
/**
 * Filled in before the first test; the tests read the ids from this same object.
 */
const ids = { box: 0, dozen: 0, lid: 0 }
beforeAll(async () => {
  // The menu offers the sheet only with the agent on; the last test turns it off.
  cloud.feature(salesBot).isEnabled = true
  ids.box = await addProduct({ name: "Caja de icopor" })
  // Having a parent makes this a presentation, so its sheet is kept under the box's id.
  ids.dozen = await addProduct({ name: "Docena de cajas", parent_id: ids.box })
  ids.lid = await addProduct({ name: "Tapa plástica" })
})

async function openInventory() {
  const screen = await openScreen("/dashboard/inventory", { cloud })
  const openSheet = async (product: string) => {
    await screen.page.locator(`tr:has([title="${product}"]) [aria-label="Opciones"]`).click()
    await screen.page.locator("[role=menuitem]::-p-text(Ficha para el asistente)").click()
    // The description field exists only once the sheet has been read, so this also waits for the
    // read.
    await screen.page.waitForSelector("#ap-description")
  }
  // Object.assign extends the screen itself and returns it, so the tests' await using still
  // disposes of it.
  return Object.assign(screen, { ...cashierAt(screen.page), openSheet })
}
const TAGS = ".dialog .tag"

test("a sheet is begun by the AI, completed by hand, and is the base's for every presentation", async () => {
  await using screen = await openInventory()
  const { page, press, seesIn } = screen
  await screen.openSheet("Docena de cajas")
  await screen.sees("Abriste «Docena de cajas». La ficha es del producto base")
  await screen.sees("Caja de icopor")

  // What is typed while the AI thinks stays, and its answer joins it.
  const held = cloud.hold(`POST ${PATH}/suggest`)
  await activate(page, "Completar con IA")
  // Reached once the request is at the cloud, so the description is typed between the request and
  // its answer.
  await held.arrived
  await fill(page, "Qué es", "Caja para llevar comida")
  held.release()
  // Two uses, one alias and one attribute. The description typed meanwhile is not counted.
  await screen.sees("La IA propuso 4 datos (resaltados)")
  await seesIn(
    TAGS,
    ["hamburguesa con papas", "domicilio", "portacomida"].map((tag) => expect.stringContaining(tag)),
  )
  expect(await findBarriers(page, "assistant-profile")).toEqual([])

  await tabTo(page, "Para qué sirve")
  // In the empty field this removes the last tag, domicilio. Otherwise DOMICILIO below would count
  // as a duplicate.
  await press("Backspace")
  await screen.type("Postres,DOMICILIO, ")
  // The blank after the last comma yields no tag.
  await press("Enter")
  await activate(page, "Agregar")
  // The added row takes the focus by itself, so typing goes straight into its name.
  await screen.isAt("Característica")
  await screen.type("Color")
  await pick(page, "Tipo de relación", "Complemento")
  // Typed without the accent, it still has to find «Tapa plástica».
  await choose(page, "Buscar producto", "plastica")
  await seesIn(".related-list li", ["Complemento Tapa plástica"])

  await activate(page, "Guardar ficha")
  // «Color» has a name but no value, and such a row blocks the save.
  await screen.sees("Cada característica necesita nombre y valor")
  await (await page.$$('[aria-label="Quitar característica"]')).at(-1)!.click()
  await page.locator(".dialog [type=submit]").click()
  await dialogCloses(page)
  await screen.sees("Ficha del asistente guardada")
  // Opened from the dozen, yet stored under the box.
  expect(stored.get(ids.box)).toEqual({
    description: "Caja para llevar comida",
    uses: ["hamburguesa con papas", "Postres", "DOMICILIO"],
    aliases: ["portacomida"],
    attributes: [{ name: "Material", value: "icopor" }],
    related: [{ product_id: ids.lid, kind: "complement", name: "Tapa plástica" }],
  })
  await screen.openSheet("Caja de icopor")
  await seesIn(TAGS, ["hamburguesa con papas", "Postres", "DOMICILIO", "portacomida"])
})

test("what was typed is not lost: not by Escape, not by a save that fails, not while one runs", async () => {
  await using screen = await openInventory()
  const { page, press } = screen
  await screen.openSheet("Tapa plástica")
  await tabTo(page, "Cómo lo piden")
  // Not even a tag yet.
  await screen.type("tapita")
  // Leaving the field turns the draft into a tag before the question appears, which is why the tag
  // is there after going on.
  await press("Escape")
  await screen.sees("Tienes cambios sin guardar.")
  await screen.isAt("Seguir editando")
  // A second Escape must neither discard the changes nor take the question away.
  await press("Escape")
  await screen.isAt("Seguir editando")
  await press("Enter")
  await screen.isAt("Qué es")
  await screen.seesIn(TAGS, ["tapita"])

  // Returns the function that lifts the refusal again.
  const allow = cloud.refuse(`PUT ${PATH}`, 500, { success: false, error: "Servicio caído" })
  await activate(page, "Guardar ficha")
  await screen.seesIn(".toast.bad", ["Servicio caído"])
  allow()
  const held = cloud.hold(`PUT ${PATH}`)
  await activate(page, "Guardar ficha")
  await held.arrived
  // The editor's guard raises no question while a save runs, so the sheet has to stay open without
  // its help.
  await press("Escape")
  await screen.seesIn(TAGS, ["tapita"])
  held.release()
  await dialogCloses(page)
  expect(stored.get(ids.lid)).toMatchObject({ aliases: ["tapita"] })

  await screen.openSheet("Tapa plástica")
  await fill(page, "Qué es", "Tapa")
  await press("Escape")
  await activate(page, "Descartar")
  await dialogCloses(page)
  // Still the empty description of the save before: discarding sent nothing.
  expect(stored.get(ids.lid)).toMatchObject({ description: "" })
})

test("a sheet that can't be read is not edited; without the agent there is none", async () => {
  await using screen = await openInventory()
  const { page } = screen
  const allow = cloud.refuse(`GET ${PATH}`, 500, { error: "Sin respuesta" })
  // Opened step by step, since openSheet would wait for a description field that a failed read
  // never shows.
  await page.locator('tr:has([title="Tapa plástica"]) [aria-label="Opciones"]').click()
  await page.locator("[role=menuitem]::-p-text(Ficha para el asistente)").click()
  await screen.sees("No se pudo cargar la ficha. Revisa tu conexión e inténtalo de nuevo.")
  expect(await screen.read(".dialog [type=submit]")).toEqual([])
  allow()
  await activate(page, "Reintentar")
  await screen.seesIn(TAGS, ["tapita"])

  cloud.feature(salesBot).isEnabled = false
  // A window that remembers the agent offers the sheet for a while yet.
  await using without = await openInventory()
  await without.page.locator('tr:has([title="Tapa plástica"]) [aria-label="Opciones"]').click()
  // Waits for another entry first; on a menu not yet open the next check would pass without
  // proving anything.
  await without.sees("Comparar precios")
  expect(await without.read("[role=menuitem]")).not.toContain("Ficha para el asistente")
})
