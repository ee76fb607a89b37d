import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { runWithHttpUser } from "../../main/identity/acting-user.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../tests/support/drivers/cashier.ts"
import { activate, dialogCloses, tabTo, textOf, waitForText } from "../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../tests/support/drivers/screen.ts"
import { useUnitSales } from "../../tests/support/fixtures/reported-sales.ts"
import { addCustomer, addUser } from "../../tests/support/fixtures/shop.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"
import branches from "../../tests/support/stand-ins/cloud/features/branches.ts"

useTestDatabase()
const cloud = await startCloud()
const { sellUnits } = useUnitSales()

/**
 * Changes only the part after the hash, so the app moves to another screen without loading the
 * page anew. The path is passed as an argument because the function runs inside the browser and
 * cannot see variables of the test.
 */
const goTo = (page: Page, path: string) => page.evaluate((hash) => location.assign(hash), `#${path}`)

test("what could not be read is never shown as a quiet day, and can be asked for again", async () => {
  // For each screen: its path, the read to refuse, how the error names it, and a text that would
  // be untrue while nothing is known.
  const SCREENS = [
    ["daily-closure", "GET /reports/daily-closure", "el resumen del día", /No hay datos|Ganancia real/],
    ["cashiers", "GET /dashboard/today-by-cashier", "el resumen por cajero", /No hay ventas registradas/],
    ["clients", "GET /reports/customers-rfm", "el informe de clientes", /Sin compras de clientes/],
    ["comparative", "GET /pos-reports/comparative", "la comparación", /Detalle por sub-periodo/],
  ] as const
  await using screen = await openScreen("/dashboard/settings", { cloud })
  const { page } = screen
  for (const [path, read, what, untruth] of SCREENS) {
    const mend = cloud.refuse(read, 500, "La base de datos no responde")
    await goTo(page, `/dashboard/reports/${path}`)
    await waitForText(page, `No se pudo cargar ${what}. La base de datos no responde`)
    expect(await textOf(page)).not.toMatch(untruth)
    mend()
    await page.locator("text/Reintentar").click()
    // The same text must appear once the read succeeds. This also proves that the pattern matches
    // what the screen really says, so its absence above means something.
    await expect.poll(() => textOf(page)).toMatch(untruth)
  }
})

test("a read that never ends is started again by the keyboard, the first one too", async () => {
  await using screen = await openScreen("/dashboard/settings", { cloud })
  const { page } = screen
  let timesAsked = 0
  // Listens before the screen is opened, so that the first request is counted too.
  page.on("request", (request) => {
    if (request.method() === "GET" && request.url().includes("/pos-reports/comparative")) timesAsked++
  })
  const { arrived, release } = cloud.hold("GET /pos-reports/comparative")
  await goTo(page, "/dashboard/reports/comparative")
  // The first read must be under way before the refresh is pressed; only then does a count of two
  // show that a pending read was started again.
  await arrived
  await activate(page, "Actualizar")
  await expect.poll(() => timesAsked).toBe(2)
  release()
  await waitForText(page, "Detalle por sub-periodo")
})

test("without the day's purchases their line and the total of what went out are not known", async () => {
  // Only the read with the purchases fails; the closure itself is answered. So the expenses are
  // known to be zero, while the purchases and the total that includes them show a dash.
  const mend = cloud.refuse("GET /dashboard/today", 500)
  await using screen = await openScreen("/dashboard/reports/daily-closure", { cloud })
  const { page } = screen
  const outflows = ".closure-section:nth-of-type(4) dl > div"
  await cashierAt(page).seesIn(outflows, [
    "Abonos a compras —",
    "Gastos variables $ 0",
    "Total salidas de dinero —",
  ])
  await waitForText(page, "No se pudo cargar lo pagado en compras.")
  mend()
  await activate(page, "Actualizar")
  await cashierAt(page).seesIn(`${outflows}:last-child`, ["Total salidas de dinero $ 0"])
  // Nor are those of an earlier read, once newer totals stand beside them.
  const mendAgain = cloud.refuse("GET /dashboard/today", 500)
  await activate(page, "Actualizar")
  await cashierAt(page).seesIn(`${outflows}:last-child`, ["Total salidas de dinero —"])
  mendAgain()
})

test("the evening in Bogota is still today on a machine that lives in UTC", async () => {
  await using screen = await openScreen("/dashboard/settings", { cloud })
  const { page } = screen
  // In UTC the chosen instant already falls on 10 May, so a screen that trusted the machine's own
  // date would show the wrong day.
  await page.emulateTimezone("UTC")
  await page.evaluateOnNewDocument(() => {
    // 01:30 UTC is 20:30 of the evening before in Bogota, five hours behind.
    const evening = Date.parse("2025-05-10T01:30:00Z")
    window.Date = class extends Date {
      constructor(...given: []) {
        // Only a date made without arguments becomes the fixed evening; given values pass through,
        // so parsing and date arithmetic keep working.
        super(...((given.length > 0 ? given : [evening]) as []))
      }
      static override now = () => evening
    } as DateConstructor
  })
  // The replaced clock applies to documents loaded from now on, so the open page has to be loaded
  // again.
  await page.reload()
  for (const path of ["daily-closure", "cashiers"]) {
    await goTo(page, `/dashboard/reports/${path}`)
    await waitForText(page, "09 de mayo, 2025Hoy")
  }
  await goTo(page, "/dashboard/reports/clients")
  await waitForText(page, "9 de mayo de 2025")
  await goTo(page, "/print/daily-closure-pdf")
  await waitForText(page, "Generado · 09/05/2025 · 20:30")
  // What is owed is that of today, on the sheet of any day.
  expect(await textOf(page)).not.toContain("Saldos al")
  // For an earlier day the sheet has to say of which day the balances are, because they are still
  // those of 9 May and not of the 8th.
  await goTo(page, "/print/daily-closure-pdf?date=2025-05-08")
  await waitForText(page, "Saldos al 09/05/2025")
})

test("a print or an export that fails says why; a cancelled one says nothing", async () => {
  // Held in an object so that the download's answer can be changed while the screen is open.
  const answers = {
    download: { success: false, canceled: true } as { success: false; canceled?: true; message?: string },
  }
  await using screen = await openScreen("/dashboard/reports/daily-closure", {
    cloud,
    channels: {
      "dialog:alert": () => {},
      "offline:download-daily-closure": () => answers.download as { success: false; message: string },
      "offline:print-daily-closure": () => {
        throw new Error("La impresora no responde")
      },
    },
  })
  // The alert takes its text first and its title third; they are turned round here to read as
  // title and text.
  const told = () =>
    screen.asked
      .filter(({ what }) => what === "dialog:alert")
      .map(({ values: [text, , title] }) => [title, text])
  const press = async (name: string) => {
    // Waits for a button that is not disabled, so a second press does not land while the first is
    // still being handled.
    const button = `::-p-xpath(//button[not(@disabled or @aria-disabled)][contains(., "${name}")])`
    await (await screen.page.waitForSelector(button))!.click()
  }
  await press("Descargar PDF")
  await press("Descargar PDF")
  await press("Imprimir")
  // Two cancelled downloads came before the failed print. That the list holds just the one message
  // shows that they said nothing.
  await expect.poll(told).toEqual([["Impresión fallida", "La impresora no responde"]])
  // Neither cancelled nor explained: the screen has to fall back on a message of its own.
  answers.download = { success: false }
  await press("Descargar PDF")
  await expect.poll(() => told().at(-1)).toEqual(["Descarga fallida", "No se pudo generar el PDF"])
})

test("whoever looks after several businesses sees the closure of each; others have no tabs", async () => {
  cloud.feature(branches).addSamples()
  const address = "/dashboard/reports/daily-closure?tab=branches"
  // The block closes the first screen at its end, before the second is opened as a cashier.
  {
    await using screen = await openScreen(address, { cloud })
    const { seesIn, read } = cashierAt(screen.page)
    // The margin is the gain over the day's sales: 78.720 of 640.000 is 12,3%.
    await seesIn(".fold > button", [
      expect.stringContaining("Principal"),
      "El Laurel Norte Sucursal Ganancia $ 78.720 · 12,3% Venta del día $ 640.000",
    ])
    expect(await read(".stats dd")).toEqual(["$ 640.000 2 negocios", "$ 78.720", "$ 640.000", "−$ 581.280"])
    expect(await textOf(screen.page)).not.toContain("Abonos a compras")
    expect(await findBarriers(screen.page, "closure-branches")).toEqual([])
  }
  // The address still asks for the tab of branches. Someone without several businesses must get
  // the plain closure, with neither tabs nor an error.
  await using screen = await openScreen(address, { cloud, as: "cajero" })
  await waitForText(screen.page, "Total salidas de dinero")
  expect(await screen.page.$('[role="tab"]')).toBeNull()
  expect(await textOf(screen.page)).not.toContain("No se pudo")
})

test("the reports of cashiers, customers and periods can be read by everybody", async () => {
  // Three units paid in cash and two on credit, sold as the owner. At 1.000 each, with a gain of
  // 400, they give the 3.000 and 2.000 expected per method and the 5.000 over two tickets of the
  // customer.
  await runWithHttpUser(await addUser("owner"), async () => {
    const customer_id = await addCustomer({ name: "MARTA GIL", phone: "573001234567", doc_number: "1085" })
    await sellUnits(3, { customer_id })
    await sellUnits(2, { customer_id, credit: 2000, payments: [] })
  })
  await using screen = await openScreen("/dashboard/reports/cashiers", { cloud })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  await seesIn(".cashier ul > li", [
    "Efectivo Gan. $ 1.200 · 40.0% $ 3.000",
    "Crédito (1) Gan. $ 800 · 40.0% $ 2.000",
  ])
  expect(await findBarriers(page, "cashiers")).toEqual([])

  await goTo(page, "/dashboard/reports/clients")
  await seesIn(".rfm-table tbody tr", [
    expect.stringMatching(
      /^MG Marta Gil \+57 300 123 4567 · 1085 1 día 2 tickets .* Hoy Una sola compra \$ 5\.000/,
    ),
  ])
  // While another period is read, the head says nothing of the customers that are still on screen.
  const heldBack = cloud.hold("GET /reports/customers-rfm")
  await page.click("text/30 días")
  // The pattern has to end with the year, so a count of customers left over from the earlier
  // period would fail it.
  await seesIn("h1 + p", [expect.stringMatching(/ de \d{4}$/)])
  heldBack.release()
  await seesIn("h1 + p", [expect.stringMatching(/ · 1 cliente con compras$/)])
  // Opened by keyboard, which shows that a row can hold the focus and answers to Enter.
  await page.focus(".rfm-table tbody tr")
  await page.keyboard.press("Enter")
  await page.waitForSelector(".purchase-days button")
  expect(await findBarriers(page, "clients")).toEqual([])
  // Each filter applies as it is typed: a click beside their dialog loses nothing.
  await page.locator("text/Filtros").click()
  await page.locator('[aria-label="Días sin comprar: mínimo"]').click()
  await page.keyboard.type("1")
  // Clicks outside the dialog, with no button to confirm what was typed.
  await page.mouse.click(5, 400)
  await dialogCloses(page)
  await page.locator("text/Filtros").click()
  await page.locator("text/Todos los clientes").click()
  await page.waitForSelector(".customer-picks button")
  expect(await findBarriers(page, "clients-picker")).toEqual([])

  await goTo(page, "/dashboard/reports/comparative")
  await page.waitForSelector(".comparison-table")
  expect(await findBarriers(page, "comparative")).toEqual([])
})

test("the arrow through the periods stays under the finger", async () => {
  await using screen = await openScreen("/dashboard/reports/comparative", { cloud })
  const { page } = screen
  await tabTo(page, "Periodos anteriores")
  for (const offset of [1, 2]) {
    // Waits for an arrow that has the focus and is enabled. If reading a period took the focus
    // away, the second round would find none and time out.
    await page.waitForSelector('[aria-label="Periodos anteriores"]:focus:not([aria-disabled=true])')
    await page.keyboard.press("Enter")
    // Looks at the last request heard, whose query carries the offset as text. The first press
    // asks for one period back and the second for two, so the steps add up.
    await expect
      .poll(() => cloud.heard.filter(({ what }) => what === "GET /pos-reports/comparative").at(-1)?.query)
      .toMatchObject({ offset: String(offset) })
  }
})
