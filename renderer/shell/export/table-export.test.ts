/*
 * Drives the export dialog of the expenses page in a browser, with the server's answers and the
 * alert box replaced. The first two workers are made to fail, and each time an alert must come and
 * the button must be enabled again. Then two presses for a PDF must leave one download and a
 * closed dialog.
 */
import { expect, test } from "vitest"
import { activate, dialogCloses, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"

test("an export that fails says so and keeps its dialog; two presses at once make one file", async () => {
  const expenses = [{ id: 1, amount: 10, description: "Bolsas", created_at: "2025-03-10T15:00:00.000Z" }]
  const boxes: string[] = []
  await using screen = await openScreen("/dashboard/expenses", {
    answers: { "GET /expenses": { expenses, total: 1, totalAmount: 10, activeCount: 1 } },
    channels: { "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`) },
  })
  const { page } = screen
  await activate(page, "Exportar")
  await waitForText(page, "Se exportarán 1 registro")
  await page.evaluate(() => {
    const downloads: string[] = []
    // Notes the file's name instead of downloading; the test reads the list back at the end.
    HTMLAnchorElement.prototype.click = function () {
      downloads.push(this.download)
    }
    const SoundWorker = Worker
    // The first worker gets an address with no script, the second a script that throws. After that
    // the list is empty and `shift` gives undefined, so the third gets its real address.
    const broken = ["/gone.js", "data:text/javascript,throw Error('broken')"]
    window.Worker = class extends SoundWorker {
      constructor(address: string | URL, options?: WorkerOptions) {
        super(broken.shift() ?? address, options)
      }
    }
    Object.assign(window, { downloads })
  })
  const press = (times: number) =>
    page.$eval(
      ".dialog-foot button:last-child:enabled",
      (button, times) => {
        // The clicks follow each other inside the page, with no trip back to the test between
        // them.
        for (let time = 0; time < times; time++) (button as HTMLElement).click()
      },
      times,
    )
  const said: string[] = []
  for (const _ of ["gone", "broken"]) {
    await press(1)
    said.push("Error al exportar: Error al exportar gastos")
    await expect.poll(() => boxes).toEqual(said)
    await page.waitForSelector(".dialog-foot button:last-child:enabled")
  }
  await page.click("text/PDF (.pdf)")
  await press(2)
  await dialogCloses(page)
  expect(await page.evaluate("downloads")).toEqual([expect.stringMatching(/^gastos_\d{8}_\d{4}\.pdf$/)])
})
