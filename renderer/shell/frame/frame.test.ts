/*
 * Opens the wallets page in a browser and checks the frame around it: the menu's marked entry, its
 * folding, and where the focus goes after a dialog. Each test has its own screen, which `await
 * using` disposes of even when an expectation fails.
 */
import { expect, test } from "vitest"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, pressEnter } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"

test("the menu shows where one is, and folds only for whoever folds it", async () => {
  await using screen = await openScreen("/dashboard/wallets", { height: 560 })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  // The whole entry must lie between the menu's upper and lower edges; one cut off by a pixel does
  // not count.
  const isCurrentInSight = () =>
    page.evaluate(() => {
      const current = document.querySelector(".rail [aria-current]")!.getBoundingClientRect()
      const menu = document.querySelector(".rail > .entries")!.getBoundingClientRect()
      return current.top >= menu.top && current.bottom <= menu.bottom
    })
  await seesIn(".rail [aria-current]", ["Billeteras"])
  await expect.poll(isCurrentInSight).toBe(true)

  await page.setViewport({ width: 1024, height: 560 })
  await seesIn(".rail [aria-current]", ["Billeteras"])
  await page.click('[aria-label="Colapsar menú"]')
  await seesIn(".rail h3", [])
  // The fold must outlast the reload: the next click waits for the button that unfolds the menu.
  await page.reload()
  await page.locator('[aria-label="Expandir menú"]').click()
  await seesIn(".rail [aria-current]", ["Billeteras"])
})

test("a dialog that a menu opens gives the keyboard back to the menu's button", async () => {
  await using screen = await openScreen("/dashboard/wallets")
  const { page } = screen
  await (await page.waitForSelector("button.user"))!.focus()
  await pressEnter(page)
  await activate(page, "Tema")
  await page.waitForSelector(".dialog")
  await page.keyboard.press("Escape")
  await page.waitForSelector("button.user:focus")
})
