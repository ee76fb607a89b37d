/*
 * Drives the inventory screens in a browser page against prepared answers, then checks the visible
 * text and the requests on record. One screen is opened for the whole file, so the tests depend on
 * their order: answers replaced in one test stay replaced in the next. The VAT rates and
 * categories fail at first, the second test repairs them, and later tests rely on that. A test
 * that opens a menu or a dialog also sees it closed before it ends.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { afterAll, beforeAll, expect, test } from "vitest"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import { activate, choose, fill, textOf, waitForText } from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"
import { profileOf } from "../../tests/support/fixtures/people.ts"
import { productRecord } from "../../tests/support/fixtures/product-records.ts"

// What only the cloud service offers, on a stand-in for it.

const folder = mkdtempSync(join(tmpdir(), "tendalix-images-"))
/**
 * Serves twice: as the data URL of the wine's stored image and, turned into bytes, as the first
 * file picked in the upload test.
 */
const PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mOcyfD/PwAFiAKZ2C7V6AAAAABJRU5ErkJggg=="

const packaging = { id: 1, name: "Caja", value: 6, is_auto: false }
/**
 * The base product: the glass below points to it with parent_id 1, and takes over its tax rate
 * and, on request, its image.
 */
const wine = productRecord(1, "Vino", {
  packaging,
  tax_rate_id: 2,
  image: "vino.png",
  image_url: `data:image/png;base64,${PIXEL}`,
})
const glass = productRecord(2, "Copa de vino", {
  parent_id: 1,
  packaging,
  image: "copa.png",
  salePrices: [11_900],
})
const shared = productRecord(3, "Queso", { is_shared: true })
/**
 * Not among the first answers, which refuse this request; the second test puts them in.
 */
const taxRates = [
  { id: 1, name: "Exento", code: "EXEMPT", rate: 0 },
  { id: 2, name: "IVA 19", code: "GENERAL", rate: 19, description: "Tarifa general" },
]
/**
 * One object that changes: the last test's PUT answer assigns the change into it, and the list
 * given for GET /categories holds this same object.
 */
const category = { id: 4, name: "Licores", catalog_visible: true }

let screen: Awaited<ReturnType<typeof openScreen>>
let page: Page

beforeAll(async () => {
  const profile = profileOf("owner")
  // Set before openScreen receives the profile, so the first read already carries it.
  profile.company_profile.primary!.electronic_billing_enabled = true
  screen = await openScreen("/dashboard/inventory", {
    channels: { "config:get-mode": () => "cloud" },
    answers: {
      "GET /auth/profile": profile,
      "GET /dashboard/break-even-progress": null,
      "GET /companies": { catalog_enabled: true },
      "GET /sales-bot/access": { enabled: false },
      "GET /app-settings/show-all-base-products-in-purchases": { enabled: true },
      "GET /inventory/image-settings": { enabled: true, max_size_mb: 1 },
      "GET /tax-rates": () => {
        // Refuses until a test replaces the entry, so the notice and its retry can be tried on a
        // first read.
        throw new Refusal(500, "Sin conexión")
      },
      "GET /inventory": [wine, glass, shared],
      "GET /inventory/1": wine,
      "GET /inventory/2": glass,
      "GET /packagings": [{ ...packaging, value: "6.00" }],
      "GET /categories": () => {
        throw new Refusal(500, "Sin conexión")
      },
    },
  })
  page = screen.page
})

afterAll(async () => {
  await screen[Symbol.asyncDispose]()
  rmSync(folder, { recursive: true })
})

/**
 * Gives the first recorded value of each request with exactly this method and path; an empty list
 * means that none was sent.
 */
const sentTo = (request: string) =>
  screen.asked.filter(({ what }) => what === request).map(({ values }) => values[0])
/**
 * A missing dialog counts as hidden, so this also resolves at once when none was open.
 */
const closed = () => page.waitForSelector(".dialog", { hidden: true })

async function pick(name: string, content: Buffer) {
  // uploadFile takes paths, so the bytes have to be on disk first.
  writeFileSync(join(folder, name), content)
  await (await page.waitForSelector('input[type="file"]'))!.uploadFile(join(folder, name))
}

test("a shared product is marked and cannot be changed here", async () => {
  await page.locator('.product[title="Queso"]').click()
  await waitForText(page, "se comparte desde el negocio principal")
  await page.locator('tr:has([title="Queso"]) [aria-label="Opciones"]').click()
  // Waiting for a disabled entry makes sure the menu is there, since $$eval below reads the page
  // as it is and does not wait.
  await page.waitForSelector('[role="menuitem"]:disabled')
  const allowed = await page.$$eval('[role="menuitem"]:enabled', (entries) =>
    entries.map((entry) => entry.textContent),
  )
  expect(allowed).toEqual(["Historial de ventas", "Comparar precios"])
  expect(await page.$(".dialog")).toBeNull()
  expect(await textOf(page)).toMatch(/Origen.*IVA.*Propio.*Compartido/)
  await page.keyboard.press("Escape")
  await page.waitForSelector('[role="menu"]', { hidden: true })
})

test("VAT rates and categories that could not be read pass for none", async () => {
  await page.locator('.product[title="Vino"]').click()
  await waitForText(page, "No se pudieron cargar las tarifas de IVA. Sin conexión")
  // "Exento" is the first of the rates, so its absence shows that a failed read puts no default
  // rate in the form.
  expect(await page.$eval(".dialog", (form) => form.textContent)).not.toContain("Exento")
  await waitForText(page, "No se pudieron cargar las categorías. Sin conexión")
  // The two answers are repaired one after the other, each before its own retry, so each wait
  // shows the recovery of a single read.
  screen.answers["GET /categories"] = [category]
  await activate(page, "Reintentar")
  await page.waitForSelector(".dialog ::-p-text(Sin categoría)")
  screen.answers["GET /tax-rates"] = taxRates
  await page.locator(".dialog ::-p-text(Reintentar)").click()
  await page.waitForSelector(".dialog ::-p-text(IVA 19)")
  await page.keyboard.press("Escape")
  await closed()
})

test("a new product's image follows its save; the form stays until both end, and a lost image undoes nothing", async () => {
  // Keeps the image request open until the test resolves it, which leaves time to try closing the
  // form in the middle of the upload.
  const upload = Promise.withResolvers<void>()
  // The 9 returned here comes back in the path of the image request, so that request depends on
  // the finished save.
  screen.answers["POST /inventory"] = { id: 9 }
  screen.answers["POST /inventory/9/image"] = async () => {
    await upload.promise
    throw new Refusal(413, { error: "Sin espacio" })
  }
  await activate(page, "Nuevo producto")
  await fill(page, "Nombre del producto", "Ron")
  await pick("ron.png", Buffer.from(PIXEL, "base64"))
  // One byte above the 1 MB of the image settings: 1024 * 1024 + 1 = 1,048,577. The refusal must
  // leave the earlier pick in place, which the check for ron.png at the end confirms.
  await pick("enorme.png", Buffer.alloc(1024 * 1024 + 1))
  await waitForText(page, "La imagen pesa más de 1 MB.")
  await choose(page, "IVA", "19")
  await fill(page, "Precio", "11900")
  // The price includes VAT: 11900 / 1.19 = 10000, which leaves 1900 of tax. The amount is written
  // with a no-break space after the sign.
  await waitForText(page, "IVA (19%): $\u00a01.900")
  expect(await textOf(page)).not.toContain("Disponible para compra")
  expect(await findBarriers(page, "cloud-product")).toEqual([])

  await activate(page, "Crear producto")
  // Once this request is on record the product is saved and the image still pending, so the Escape
  // and the click below both meet a busy form.
  await expect.poll(() => sentTo("POST /inventory/9/image")).toHaveLength(1)
  await page.keyboard.press("Escape")
  await page.locator(".dialog > .close").click()
  expect(await page.$('.dialog[data-state="open"]')).not.toBeNull()
  // Lets the answer go on to its refusal; the form then closes although the image was lost.
  upload.resolve()
  await waitForText(page, "Producto guardado, pero la imagen no: Sin espacio")
  await closed()
  expect(sentTo("POST /inventory")).toMatchObject([{ name: "Ron", tax_rate_id: 2, catalog_visible: true }])
  expect(sentTo("POST /inventory/9/image")[0]).toContain('name="image"; filename="ron.png"')
})

test("a presentation inherits its base's VAT, and gives up its own image for the base's", async () => {
  screen.answers["PUT /inventory/2"] = { id: 2 }
  screen.answers["POST /inventory/2/image/remove"] = {}
  await page.locator('.product[title="Copa de vino"]').click()
  await waitForText(page, 'IVA: IVA 19 — heredado del producto base "Vino".')
  await page.locator('[name="use_parent_image"]').click()
  await page.waitForSelector('.image-zone img[alt="Vino"]')
  expect(await findBarriers(page, "cloud-presentation")).toEqual([])
  await activate(page, "Guardar cambios")
  await closed()
  const [sent] = sentTo("PUT /inventory/2")
  expect(sent).toMatchObject({ use_parent_image: true, parent_id: 1 })
  expect(sent).not.toHaveProperty("cost")
  expect(sentTo("POST /inventory/2/image/remove")).toHaveLength(1)
})

test("a packaging is edited as it is stored by now, not as its page has read it", async () => {
  await page.locator('a[href$="/packaging"]').click()
  await waitForText(page, "Valor: 6")
  // The stored value moves to 12 after the page has shown 6. The PUT must carry 12, and as a
  // number although the answer gives text.
  screen.answers["GET /packagings"] = [{ ...packaging, value: "12.00" }]
  screen.answers["PUT /packagings/1"] = packaging
  await activate(page, "Editar empaque")
  await fill(page, "Nombre", "Caja grande")
  await page.keyboard.press("Enter")
  await closed()
  expect(sentTo("PUT /packagings/1")).toEqual([{ name: "Caja grande", value: 12 }])
})

test("a category leaves the web catalogue when the service says so", async () => {
  screen.answers["PUT /categories/4"] = (change: object) => Object.assign(category, change)
  await page.locator('a[href$="/categories"]').click()
  await page.locator('[aria-label="Mostrar Licores en el catálogo web"]').click()
  await waitForText(page, "Oculta del catálogo web")
  expect(sentTo("PUT /categories/4")).toEqual([{ catalog_visible: false }])
  // The 1 is the count that follows the label; the page text joins them without a space.
  expect(await textOf(page)).toContain("Ocultas del catálogo1")
  expect(await findBarriers(page, "cloud-categories")).toEqual([])
})
