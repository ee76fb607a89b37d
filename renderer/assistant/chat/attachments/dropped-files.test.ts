import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { activate, waitForText } from "../../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../../tests/support/drivers/screen.ts"
import { addShopPeople } from "../../../../tests/support/fixtures/shop-people.ts"
import { startCloud } from "../../../../tests/support/stand-ins/cloud/cloud.ts"
import assistant from "../../../../tests/support/stand-ins/cloud/features/assistant.ts"

useTestDatabase()
beforeAll(addShopPeople)
const cloud = await startCloud()
const service = cloud.feature(assistant)
service.isEnabled = true

/** Moves a large photo and a scan over the field, or a selected text; gives which events the page took over. */
const drag = (page: Page, events: string[], carried: "files" | "text" = "files") =>
  page.evaluate(
    async (events, carried) => {
      const data = new DataTransfer()
      if (carried === "text") data.setData("text/plain", "hola")
      else {
        // Four times three in shape and larger than a preview may be, so that the scaling shows in
        // the result.
        const photo = new OffscreenCanvas(800, 600)
        // Nothing is drawn: the context is asked for so that the canvas can be turned into a blob.
        photo.getContext("2d")
        data.items.add(new File([await photo.convertToBlob()], "estante.png", { type: "image/png" }))
        data.items.add(new File(["%PDF"], "FACTURA.PDF"))
      }
      const field = document.querySelector("textarea")!
      // `dispatchEvent` gives false when a handler called `preventDefault` on a cancelable event,
      // so the negation keeps the events that the page took over. They bubble, so a handler on an
      // element around the field receives them.
      return events.filter(
        (type) =>
          !field.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer: data })),
      )
    },
    events,
    carried,
  )

test("files dropped anywhere on the chat go with the question, and a photo shows itself", async () => {
  await using screen = await openScreen("/dashboard/ai", { cloud })
  const { page } = screen
  await waitForText(page, "Hola, Marcela")
  // A dragged text must stay with the browser, which can then drop it into the field as usual.
  expect(await drag(page, ["dragenter", "dragover"], "text")).toEqual([])
  expect(await page.$(".drop-here")).toBeNull()

  await drag(page, ["dragenter"])
  await page.waitForSelector(".drop-here")
  // This event names no element that the pointer moves to, so it counts as leaving the area and
  // the hint goes.
  await drag(page, ["dragleave"])
  await page.waitForSelector(".drop-here", { hidden: true })
  await drag(page, ["dragenter", "dragover", "drop"])
  await page.waitForSelector('[aria-label="Adjunto FACTURA.PDF"].done')
  const photo = await page.waitForSelector('[aria-label="Adjunto estante.png"].done img')
  // The longer side shrinks to 160: 160 / 800 is 0.2, and 600 × 0.2 gives 120.
  expect(await photo!.evaluate((image) => [image.naturalWidth, image.naturalHeight])).toEqual([160, 120])
  await page.waitForSelector(".drop-here", { hidden: true })

  await activate(page, "Enviar (Enter)")
  // They go up side by side, and either may arrive first.
  await expect
    .poll(() => service.asked.at(-1)?.[0]?.attachment_ids?.toSorted())
    .toEqual(service.attachments.map(({ id }) => id).toSorted())
})

test("a file never opens in the window, even when none can be sent", async () => {
  service.credits.remaining = 0
  await using screen = await openScreen("/dashboard/ai", { cloud })
  await waitForText(screen.page, "Ya consumiste tus consultas de hoy")
  // With no questions left the page still cancels all three events, which keeps the browser from
  // opening the file, but neither a chip nor the hint appears.
  expect(await drag(screen.page, ["dragenter", "dragover", "drop"])).toEqual([
    "dragenter",
    "dragover",
    "drop",
  ])
  expect(await screen.page.$("[aria-label^=Adjunto], .drop-here")).toBeNull()
})
