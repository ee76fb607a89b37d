/*
 * Checks the bridge between a page and the main process in a real window, with a small test page
 * and handlers made up for the occasion. Bytes go in through one channel and come back through
 * another, an error and a broadcast cross over, a confirmation box is answered by keyboard, and
 * the window is printed to PDF. The steps share one page and its `heard` list, so their order
 * matters.
 */
import { afterAll, beforeAll, expect, test } from "vitest"
import { broadcast, handle, windowBridge } from "../../../main/service-access/bridge/channels.ts"
import { registerDialogController } from "../../../main/shell/dialog.channels.ts"
import { printToPdf } from "../../../platform/printing/page-printing.ts"
import { PAGE_ORIGIN } from "../../../platform/windows/browser.ts"
import { createWindow } from "../../../platform/windows/window.ts"
import { pageOf, startTestWindows } from "../../support/drivers/windows.ts"

let stop: () => Promise<void>
beforeAll(async () => {
  stop = await startTestWindows({
    // The bridge must stand before the first script of the page.
    "/": `<title>Caja</title><script>
      window.heard = []
      window.unsubscribe = api.saleTicket.onOpenInApp(({ saleId }) => heard.push(saleId))
    </script>`,
  })
})
// Wrapped in a function because `stop` has no value yet when this line runs.
afterAll(() => stop())

test("a window asks, is told, answers a box and becomes a PDF", async () => {
  registerDialogController()
  let data: Uint8Array
  handle("config:set-mode", {
    access: "public",
    run: ([bytes]) => {
      data = bytes as unknown as Uint8Array
      if (!data.length) throw new Error("La copia está vacía")
      return { success: true }
    },
  })
  handle("backup:pick-zip", {
    access: "public",
    // Returned in reverse, so the page can only get 255, 2, 1 if its own 1, 2, 255 reached this
    // side intact.
    run: () => ({ success: true as const, fileName: "copia.zip", data: data.toReversed() }),
  })
  const till = createWindow({ url: `${PAGE_ORIGIN}/`, width: 800, height: 600, bridge: windowBridge })
  const page = await pageOf(till)

  expect(
    await page.evaluate(async () => {
      await window.api!.config.setMode(new Uint8Array([1, 2, 255]) as never)
      const { fileName, data } = (await window.api!.backup.pickZip()) as {
        fileName: string
        data: Uint8Array
      }
      // The type is checked inside the page and the bytes are spread into a plain array, because a
      // typed array would not come through `evaluate` as one.
      return [fileName, data instanceof Uint8Array, ...data]
    }),
  ).toEqual(["copia.zip", true, 255, 2, 1])
  // The handler throws on empty data, and the page must receive its message word for word.
  expect(
    await page.evaluate(() =>
      window.api!.config.setMode(new Uint8Array() as never).catch((error) => error.message),
    ),
  ).toBe("La copia está vacía")

  broadcast("sale-ticket:open-in-app", { saleId: 1 })
  // The first message must have arrived before unsubscribing, or it could be lost along with the
  // second.
  await page.waitForFunction("heard.length === 1")
  await page.evaluate("unsubscribe()")
  broadcast("sale-ticket:open-in-app", { saleId: 2 })

  // Not awaited here: the promise settles only when the box is answered, which the key press below
  // does.
  const answer = page.evaluate(() => window.api!.dialog.confirm("¿Anular la venta?"))
  await page.waitForFunction(() => document.activeElement !== document.body)
  await page.keyboard.press("Enter")
  expect(await answer).toBe(true)
  expect(await page.evaluate("heard")).toEqual([1])

  expect(Buffer.from(await printToPdf(till)).toString("latin1", 0, 5)).toBe("%PDF-")
})
