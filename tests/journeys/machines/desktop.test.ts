/*
 * Runs the application as a desktop program, once as a server and once as a till connected to it,
 * and checks its zones, modes, links, keys, windows and exit. `shop` and `till` live on from test
 * to test, so each one starts from the windows and session the last one left. The final two depend
 * on this most: one ends the server, and the next takes over the port it has freed.
 */
import { once } from "node:events"
import { describe, expect, test, vi } from "vitest"
import { BUSINESS_TZ } from "../../../common/business-day.ts"
import { useTestDatabase } from "../../support/database.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { dismissMessageBox, waitForText } from "../../support/drivers/keyboard.ts"
import { serveLocally } from "../../support/stand-ins/local-server.ts"

useTestDatabase()

/**
 * A refused connection counts as false and does not throw, so a machine that serves nothing can be
 * checked like one that does.
 */
const listens = (url: string) =>
  fetch(`${url}/health`).then(
    ({ ok }) => ok,
    () => false,
  )
const shop = useApplication({ env: { TZ: "" } })
const zoneOf = async (machine: Application) =>
  (await machine.window("/dashboard")).evaluate(() => Intl.DateTimeFormat().resolvedOptions().timeZone)

describe("a till of a server", () => {
  const till = useApplication({ server: shop, as: "cajero", env: { TZ: "UTC" } })

  test("keeps the zone that was chosen for it; a machine that knows none goes by the shop's", async () => {
    expect([await zoneOf(till), await zoneOf(shop)]).toEqual(["UTC", BUSINESS_TZ])
  })

  test("works on that server and serves nothing itself", async () => {
    await (await till.window("/dashboard")).waitForSelector("text/Julián Peña")
    await expect
      .poll(() => till.ask("app:get-runtime-mode"))
      .toMatchObject({ serverUrl: shop.url, connected: true })
    expect([await listens(shop.url), await listens(till.url)]).toEqual([true, false])
  })

  test("leaves its session behind when it changes its mode", async () => {
    // A second window is opened first, so the single route expected below shows that changing the
    // mode closes the others as well.
    await till.ask("pos:open-window", {})
    await till.ask("config:back-to-mode-select")
    await expect.poll(till.routes).toEqual(["/mode-select"])
    // It goes back to the very same server and still has to sign in, with no token left over.
    await till.ask("config:apply-client-mode", shop.url)
    await expect.poll(till.routes).toEqual(["/login"])
    expect(await till.ask("auth:get-token")).toBeNull()
  })

  test("takes the link of a second copy, which leaves", async () => {
    // The second copy must exit with 0 by itself, while the link it was given opens in the copy
    // already running.
    const [exitCode] = await once(till.run(["tendalix://reset-password?token=abc"]), "close")
    expect(exitCode).toBe(0)
    expect(till.log).toContain("[boot] ya hay una instancia de Tendalix abierta — saliendo")
    await expect.poll(till.routes).toEqual(["/reset-password?token=abc"])
  })

  test("started by a link after a power cut, keeps it for the window that stays", async () => {
    await till.kill()
    // A different token from the test before, so a route remembered from then cannot pass for this
    // one.
    await till.start(["tendalix://reset-password?token=def"])
    await expect.poll(till.routes).toEqual(["/reset-password?token=def"])
  })

  test("starts again when asked to, with what its windows had stored", async () => {
    await (await till.window("/reset-password")).evaluate("localStorage.kept = 'sí'")
    await till.relaunch()
    const page = await till.window("/reset-password")
    expect(await page.evaluate("localStorage.kept")).toBe("sí")
    // And ends by its menu.
    await page.keyboard.press("Alt")
    await page.waitForSelector("html > div")
    for (const key of ["ArrowDown", "ArrowLeft"] as const) await page.keyboard.press(key)
    // The application quits on this key and may be gone before the press is answered, so the error
    // is dropped and the lost connection is awaited instead.
    await page.keyboard.down("Enter").catch(() => {})
    await expect.poll(() => till.browser.connected).toBe(false)
  })
})

describe("a server", () => {
  test("prints on F12 in a till, and does not quit on Ctrl+Q", async () => {
    await shop.ask("pos:open-window", {})
    const page = await shop.window("/pos")
    // The listener is in the capture phase, so it notes every key press that reaches the page at
    // all.
    await page.evaluate(`window.heard = []
      addEventListener("keydown", ({ key }) => heard.push(key), true)
      api.pos.onPrintLast(() => heard.push("print"))`)
    await page.keyboard.down("Control")
    await page.keyboard.press("q")
    await page.keyboard.up("Control")
    // Pressing a key that is already down counts as auto-repeat, so this is F12 held. It must
    // print once, and neither F12 nor the q of Ctrl+Q may reach the page: `heard` holds just
    // "Control" and "print".
    for (let held = 0; held < 3; held++) await page.keyboard.down("F12")
    await page.keyboard.up("F12")
    await expect.poll(() => page.evaluate("heard")).toEqual(["Control", "print"])
  })

  test("names a till's window, which follows a change of theme made in another", async () => {
    const till = await shop.window("/pos")
    expect(await till.title()).toBe("Punto de venta · Tendalix")
    await (await shop.window("/dashboard")).evaluate("api.theme.set('dark')")
    await till.waitForSelector("html.dark")
  })

  test("keeps a till's outline only until its screen is there, and names an address that has none", async () => {
    const till = await shop.window("/pos")
    await till.waitForSelector("main")
    // The outline is still in the document, or `$eval` would throw; it only has to be invisible by
    // now.
    expect(await till.$eval(".till-outline", (outline) => outline.checkVisibility())).toBe(false)
    await waitForText(await shop.goTo("/dashboard/nowhere"), "Esta página no existe")
  })

  test("ends cleanly when its dashboard is closed, and every other window with it", async () => {
    await (await shop.window("/dashboard")).evaluate("rawChannels.send('open-customer-sales-history', 4)")
    // The dashboard, the till and the history just opened. All three must stand before the
    // dashboard is closed, or its taking the others with it would not be tested.
    await expect.poll(() => shop.routes().length).toBe(3)
    await (await shop.window("/dashboard")).close()
    expect(await shop.ended()).toBe(0)
    expect(await listens(shop.url)).toBe(false)
    expect(shop.log).not.toMatch(/uncaughtException|unhandledRejection/)
  })

  test("whose port another program holds says so, and sends that program nothing", async () => {
    const stranger = vi.fn((_, response) => response.end())
    const { port } = new URL(shop.url)
    // The server ended in the test before, so its port is free to be taken here before it starts
    // again.
    await serveLocally(stranger, { host: "0.0.0.0", port: Number(port) })
    await shop.start()
    const dashboard = await shop.window("/dashboard")
    expect(await dismissMessageBox(dashboard)).toContain(`Puerto ${port} en uso`)
    await waitForText(dashboard, "Servidor no disponible")
    // Not even a health check may go to the program that holds the port, since the shop has no
    // business with it.
    expect(stranger).not.toHaveBeenCalled()
  })
})
