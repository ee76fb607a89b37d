/*
 * Checks the layout of the search panel in a real page, where sizes and line breaks can be
 * measured. Each test opens the till with its own products as the answer for the catalogue, scans
 * one, waits for the message of the scan and then measures.
 */
import { expect, test } from "vitest"
import { catalogueRow } from "../../../tests/support/fixtures/till-rows.ts"
import { useTillStandIn } from "../../../tests/support/stand-ins/till-stand-in.ts"

const openTill = useTillStandIn()

test("a small monitor shows twelve whole products, each size in one piece", async () => {
  // Twenty are more than the twelve expected, so the room sets the count and not the supply.
  const products = Array.from({ length: 20 }, (_, index) =>
    catalogueRow(index + 1, "Aceite de oliva 500 ml extra virgen", [18_950_000]),
  )
  const { page, cashier } = await openTill({ answers: { "GET /pos-data/items": products } })
  await cashier.scan(products[0]!.bar_code)
  await cashier.sees("extra virgen · x1")
  const countWhole = () =>
    page.$$eval(".product-card", (cards) => {
      // A card is whole when its bottom edge is not below the list's. The list also draws rows out
      // of sight, so counting cards alone would prove nothing.
      const list = document.querySelector(".product-grid")!.getBoundingClientRect()
      return cards.filter((card) => card.getBoundingClientRect().bottom <= list.bottom).length
    })
  expect(await countWhole()).toBe(12)
  // Less a title bar and a taskbar.
  await page.setViewport({ width: 1366, height: 690 })
  // Polled, because the rows get their new height from a ResizeObserver, some time after the
  // viewport has changed.
  await expect.poll(countWhole).toBe(12)
  const linesOfSize = await page.$eval(".product-card h3", ({ firstChild }) => {
    const size = document.createRange()
    // Looks for "500" alone: the card puts a no-break space before "ml", so "500 ml" with a plain
    // space would not be found. The length is the same with either space.
    const start = firstChild!.textContent!.indexOf("500")
    size.setStart(firstChild!, start)
    size.setEnd(firstChild!, start + "500 ml".length)
    // A range has one rectangle for each line it touches: a size broken in two would give 2.
    return size.getClientRects().length
  })
  expect(linesOfSize).toBe(1)
})

test("the name of what was scanned last is cut before it pushes the views' switch over the cart", async () => {
  const product = catalogueRow(1, `${"Aceite de girasol ".repeat(9)}familiar`, [18_950_000])
  const { page, cashier } = await openTill({ answers: { "GET /pos-data/items": [product] } })
  await cashier.scan(product.bar_code)
  await cashier.sees("familiar · x1")
  const [switchEnd, cartStart] = await page.evaluate(() => [
    document.querySelector(".till-find .seg")!.getBoundingClientRect().right,
    document.querySelector(".till-find")!.getBoundingClientRect().right,
  ])
  expect(switchEnd).toBeLessThan(cartStart!)
})
