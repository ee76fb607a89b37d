/*
 * Checks that an open window notices a new day, a clock that was put back and changes made
 * elsewhere. Each page runs on a clock whose lead is kept in localStorage, so a test can move it
 * while the page is open. The periodic look at the clock is sped up and counted, which lets a test
 * wait for several looks during one request.
 */
import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { cashierAt } from "../../tests/support/drivers/cashier.ts"
import { textOf, waitForText } from "../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../tests/support/drivers/screen.ts"
import { callerAt } from "../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
/** On another machine, of which the open window hears nothing. */
const owner = callerAt(cloud, "owner")

const HOUR = 3_600_000

/** A page on a clock of its own, which looks at it every tenth of a second. */
async function openOnOwnClock(route: string) {
  const screen = await openScreen("/dashboard/settings", { cloud })
  // Takes effect in documents that begin later, hence the reload before the route is opened.
  await screen.page.evaluateOnNewDocument(() => {
    const real = Date.now
    window.Date = class extends Date {
      constructor(...given: []) {
        super(...((given.length > 0 ? given : [Date.now()]) as []))
      }
      /**
       * Without a stored lead, Number(null) is 0 and the time is the real one.
       */
      static override now = () => real() + Number(localStorage.getItem("ahead"))
    } as DateConstructor
    // The original is kept because hasten takes its place on window and must still call it.
    const { setInterval } = window
    const clock = Object.assign(window, { looks: 0 })
    const countedLook = (look: () => void) => {
      look()
      clock.looks++
    }
    // 30_000 has to equal CHECK_EVERY_MS in the clock's code: that timer alone is hastened and
    // counted, others keep their delay.
    const hasten = (look: () => void, delay?: number) =>
      delay === 30_000 ? setInterval(countedLook, 100, look) : setInterval(look, delay)
    Object.assign(window, { setInterval: hasten })
  })
  await screen.page.reload()
  await goTo(screen.page, route)
  return screen
}

/**
 * Changes the hash alone, so the document and its replaced clock live on.
 */
const goTo = (page: Page, path: string) => page.evaluate((hash) => location.assign(hash), `#${path}`)
const setAhead = (page: Page, ms: number) =>
  page.evaluate((ahead) => localStorage.setItem("ahead", ahead), String(ms))

test("a window that is looked at again shows what others did, and after midnight yesterday is not called today", async () => {
  await using screen = await openOnOwnClock("/dashboard/wallets")
  const { page } = screen
  await waitForText(page, "No hay billeteras registradas")
  await owner("POST /wallets", { name: "Caja menor", initial_balance: 90_000 })
  // Coming back to the window must be enough to read the wallets again.
  await page.evaluate(() => dispatchEvent(new Event("focus")))
  await waitForText(page, "Mostrando Hoy")
  await cashierAt(page).seesIn(".account-hero .lead-figure dd", ["$ 90.000"])

  // No focus event this time: the periodic look has to find the new day.
  await setAhead(page, 24 * HOUR)
  await expect.poll(() => textOf(page)).toMatch(/Mostrando \d+ \w+ \d{4}/)
  expect(await page.$$('.movements [aria-pressed="true"]')).toHaveLength(1)
  // The 90,000 came in on what is now yesterday, so today's list is empty.
  await page.click("text/Hoy")
  await waitForText(page, "No hay movimientos en el periodo seleccionado (hoy)")
})

test("what was read while the clock ran ahead is read again once it was put right, however slowly", async () => {
  await using screen = await openOnOwnClock("/dashboard/settings")
  const { page } = screen
  // Within the same day: a new one makes everything old anyway.
  await setAhead(page, HOUR / 10)
  await goTo(page, "/dashboard/suppliers")
  await waitForText(page, "Aún no tienes proveedores")
  await owner("POST /suppliers", { legal_name: "Molinos del Sur" })
  // Set after the first read, so it slows the one that the corrected clock brings about.
  cloud.around("GET /suppliers", async (_request, next) => {
    const suppliers = await next()
    // The page looks at its clock a few times before the answer comes.
    await page.evaluate("looks = 0")
    // More than three looks pass during this read. If each began it anew, the answer would never
    // be shown.
    await page.waitForFunction("looks > 3")
    return suppliers
  })
  // The empty list is now dated six minutes ahead, which marks it as old.
  await setAhead(page, 0)
  await waitForText(page, "Molinos del Sur")
})
