import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, fill, pressEnter, tabTo, textOf } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import webCatalogue from "../../../tests/support/stand-ins/cloud/features/web-catalogue.ts"
import { ApiError, noAnswer } from "../../shell/http/api-error.ts"
import { extractCoverError, normalizeSlug } from "./catalogue-service.ts"
import { planCoverFit } from "./cover-image.ts"

// For 1600 by 600 the canvas is 600 × 4.3 = 2580 wide; the backdrop grows by 1.6125 to 2580 by
// 967.5 and the picture keeps its size. For 1000 by 1000 the width of 4300 is cut to 3400, and the
// height shrinks with it to 791. 4300 by 1000 is exactly the target ratio, so nothing is planned.
test.each([
  [1600, 600, { width: 2580, height: 600, backdrop: [2580, 967.5], picture: [1600, 600] }],
  [1000, 1000, { width: 3400, height: 791, backdrop: [3400, 3400], picture: [791, 791] }],
  [4000, 1000, { width: 3400, height: 791, backdrop: [3400, 850], picture: [3164, 791] }],
  [4300, 1000, null],
  [0, 600, null],
])("a cover of %d by %d is widened to the header", (width, height, expected) => {
  const plan = planCoverFit(width, height)
  // Ends the null cases, and also fails when only one of the two is null.
  if (!expected || !plan) return expect(plan).toBe(expected)
  // Scales are fractions, so the sizes they give are compared to within rounding.
  const sized = (scale: number) => [width, height].map((side) => expect.closeTo(side * scale, 6))
  // The row from the table stands on the left because the matchers made by `sized` belong in the
  // argument.
  expect(expected).toEqual({
    width: plan.width,
    height: plan.height,
    backdrop: sized(plan.backdropScale),
    picture: sized(plan.pictureScale),
  })
})

test("a name keeps its letters without their accents, and its digits", () => {
  // Accents split off by the decomposition are dropped along with the spaces, "&", "-" and "®".
  expect(normalizeSlug("  Peñón & Café Ü-24 ®")).toBe("penoncafeu24")
})

// The status decides for 413 whatever the body says, while a limit told under another status is
// recognised by its words. With both keys present, `message` wins over the label in `error`.
test.each<[string, unknown, string]>([
  ["413 Request Entity", new ApiError(413, "<html>"), "La imagen pesa demasiado. El peso máximo es 6 MB."],
  [
    "a limit",
    new ApiError(400, { error: "SUPERA el LÍMITE" }),
    "La imagen pesa demasiado. El peso máximo es 6 MB.",
  ],
  ["no answer", noAnswer(), "No se pudo subir la imagen. Revisa que no supere 6 MB y tu conexión."],
  ["words", new ApiError(409, { message: "Imagen dañada", error: "Conflict" }), "Imagen dañada"],
  ["nothing", new ApiError(500, {}), "No se pudo subir la portada. Intenta de nuevo."],
])("a cover refused with %s", (_what, failure, text) => {
  expect(extractCoverError(failure)).toBe(text)
})

/** Picks a picture of this size, drawn by the browser itself. */
const pickCover = (page: Page, width: number, height: number) =>
  page.$eval(
    'input[type="file"]',
    async (picker, width, height) => {
      // This function runs inside the page and can't see the test's variables, so the size is
      // handed over as arguments.
      const type = "image/png"
      const canvas = new OffscreenCanvas(width, height)
      const pen = canvas.getContext("2d")!
      pen.fillStyle = "teal"
      pen.fillRect(0, 0, width, height / 2)
      // A file input takes only a `FileList`, and a `DataTransfer` is the way for a script to
      // build one.
      const chosen = new DataTransfer()
      chosen.items.add(new File([await canvas.convertToBlob({ type })], "local.png", { type }))
      const field = picker as HTMLInputElement
      field.files = chosen.files
      // Setting `files` from a script fires no event, so the change is announced by hand; it
      // bubbles because React listens further up.
      field.dispatchEvent(new Event("change", { bubbles: true }))
    },
    width,
    height,
  )

useTestDatabase()
const cloud = await startCloud()
const stored = cloud.feature(webCatalogue)

const openCatalogue = async () => {
  const screen = await openScreen("/dashboard/settings", { cloud })
  await screen.page.locator(".settings-nav ::-p-text(Catálogo)").click()
  return screen
}

test("the business chooses a free name, publishes its catalogue and shares the link", async () => {
  // `await using` closes the screen when the test ends, also when an expectation fails.
  await using screen = await openCatalogue()
  const { page } = screen
  const { sees } = cashierAt(page)
  const name = (text: string) => fill(page, "Nombre de usuario del catálogo", text)
  // The button counts as blocked whether it is truly disabled or only marked so with
  // `aria-disabled`.
  const canSave = () =>
    page.$eval(".settings-form [type=submit]", (button) => !button.matches(":disabled, [aria-disabled=true]"))

  // With no name yet, the preview uses the sample one.
  await sees("/catalog/tunegocio")
  await tabTo(page, "Publicar catálogo")
  await page.keyboard.press("Space")
  await sees("Tu catálogo está visible para quien tenga el enlace.")
  // The switch has changed, but an empty name can't be published.
  expect(await canSave()).toBe(false)
  // Two characters are refused by the form itself, without asking the service.
  await name("ab")
  await sees("Demasiado corto.")
  // This reason is the service's own wording; the form has no such text.
  await name("Catálogo")
  await sees("Ese nombre no se puede usar.")
  await name("Don José")
  await sees("Se guardará como donjose")
  await sees("Ya está en uso.")
  expect(await canSave()).toBe(false)

  // A refused check isn't repeated by itself, so the retry button has to appear; the refusal is
  // lifted before it is pressed.
  const accept = cloud.refuse("GET /companies/catalog/check-slug", 503)
  await name("El Laurel")
  await sees("No se pudo comprobar el nombre.")
  accept()
  await activate(page, "Reintentar")
  await sees("Disponible")

  // An answer on its way says nothing of the name that replaced its own.
  const { arrived, release } = cloud.hold("GET /companies/catalog/check-slug")
  await name("El Laurel 2")
  // Waits until the request is really under way, so that the next name replaces it in mid-flight.
  await arrived
  await name("do")
  release()
  await sees("Demasiado corto.")
  expect(await canSave()).toBe(false)

  await name("El Laurel")
  await sees("Disponible")
  await expect.poll(canSave).toBe(true)
  await tabTo(page, "Nombre de usuario del catálogo")
  // Submits from the keyboard, without touching the button.
  await pressEnter(page)
  await sees("Enlace para compartir")
  await sees("Este es tu nombre actual")
  // "El Laurel" was typed; the normalized name is what got stored.
  expect(stored).toMatchObject({ slug: "ellaurel", isPublished: true, isGrouped: false })
  // The saved values now equal the typed ones, so there is nothing left to save.
  expect(await canSave()).toBe(false)
  const links = await page.$$eval(".settings-tab a", (links) =>
    links.map(({ href }) => new URL(href).pathname),
  )
  // One link is the address itself, the other the button that opens it.
  expect(links).toEqual(["/catalog/ellaurel", "/catalog/ellaurel"])

  // The service's message is expected on the screen word for word.
  const restore = cloud.refuse("PUT /companies/catalog", 409, { message: "Ese nombre se acaba de ocupar" })
  await tabTo(page, "Agrupar productos por categoría")
  await page.keyboard.press("Space")
  await activate(page, "Guardar cambios")
  await sees("Ese nombre se acaba de ocupar")
  restore()
  // The switch isn't moved again: the refused change must still be in the form.
  await activate(page, "Guardar cambios")
  await expect.poll(() => stored.isGrouped).toBe(true)
  // The old message is cleared when the next save starts.
  await expect.poll(() => textOf(page)).not.toContain("Ese nombre se acaba de ocupar")
  expect(await findBarriers(page, "settings-catalogue")).toEqual([])

  // Somebody else hides it: this form must not say otherwise, nor publish it again with its next change.
  stored.isPublished = false
  // Announces a change of the company as another window would, which makes this screen read it
  // again.
  await page.evaluate(() => new BroadcastChannel("changes").postMessage([["company"]]))
  await sees("Tu catálogo está oculto. Nadie puede verlo todavía.")
  // The form has taken over the new stored value, so it holds no change of its own.
  expect(await canSave()).toBe(false)
})

test("a cover is widened, shown, and taken away again", async () => {
  await using screen = await openCatalogue()
  const { page } = screen
  const { sees } = cashierAt(page)
  const shownSize = () =>
    page.$$eval(".catalogue-cover img", ([cover]) => {
      // Without an image both sizes are undefined, so the poll goes on instead of throwing.
      const { naturalWidth, naturalHeight } = (cover ?? {}) as Partial<HTMLImageElement>
      return [naturalWidth, naturalHeight]
    })

  await sees("Sin portada · se usa el diseño por defecto")
  const restore = cloud.refuse("POST /companies/catalog/cover", 413)
  await pickCover(page, 1600, 600)
  await sees("La imagen pesa demasiado. El peso máximo es 6 MB.")
  restore()
  await pickCover(page, 1600, 600)
  // The widened size from the first row of the table above, now measured on the picture shown.
  await expect.poll(shownSize).toEqual([2580, 600])
  expect(stored.cover!.file).toMatchObject({ name: "catalog-cover.jpg", type: "image/jpeg" })
  // A new attempt takes the earlier refusal off the screen.
  expect(await textOf(page)).not.toContain("La imagen pesa demasiado")

  // 1720 / 400 is exactly 4.3, so the file is uploaded untouched, under its own name and type.
  await pickCover(page, 1720, 400)
  await expect.poll(shownSize).toEqual([1720, 400])
  expect(stored.cover!.file).toMatchObject({ name: "local.png", type: "image/png" })

  await activate(page, "Quitar")
  await sees("Sin portada")
  expect(stored.cover).toBeUndefined()
})
