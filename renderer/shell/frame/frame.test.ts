import { expect, test } from "vitest"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"

test("the menu shows where one is, and is narrow in a narrow window without forgetting what was chosen", async () => {
  await using screen = await openScreen("/dashboard/wallets", { height: 560 })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  const isCurrentInSight = () =>
    page.evaluate(() => {
      const current = document.querySelector(".rail [aria-current]")!.getBoundingClientRect()
      const menu = document.querySelector(".rail > .entries")!.getBoundingClientRect()
      return current.top >= menu.top && current.bottom <= menu.bottom
    })
  await seesIn(".rail [aria-current]", ["Billeteras"])
  await expect.poll(isCurrentInSight).toBe(true)

  await page.setViewport({ width: 1200, height: 560 })
  await seesIn(".rail h3", [])
  expect(await page.evaluate(() => document.activeElement === document.body)).toBe(true)
  await page.click('[aria-label="Expandir menú"]')
  await seesIn(".rail [aria-current]", ["Billeteras"])
  await page.click('[aria-label="Colapsar menú"]')
  await seesIn(".rail h3", [])
  await page.setViewport({ width: 1366, height: 560 })
  await seesIn(".rail [aria-current]", ["Billeteras"])
})
