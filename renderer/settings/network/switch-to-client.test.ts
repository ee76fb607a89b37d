/*
 * Drives the client dialog by keyboard against faked bridge channels. It follows one visit: test
 * an address with Enter held down, apply it with a new press, be refused, leave, and open the
 * dialog again. The number of apply requests tells whether a key press went too far.
 */
import { expect, test } from "vitest"
import {
  activate,
  dialogCloses,
  fill,
  focusedName,
  textOf,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"

test("a held Enter only tests the address, and a refused switch is forgotten with its dialog", async () => {
  // The connection test succeeds at once and the switch is refused, so the dialog stays and can
  // show its error. `await using` disposes of the screen even when an expectation fails.
  await using screen = await openScreen("/dashboard/settings", {
    channels: {
      "config:get-mode": () => "server",
      "config:get-server-url": () => null,
      "config:get-lan-ip": () => ({ ip: null, port: 3800, url: null }),
      "config:get-cloud-api-url": () => "",
      "app:get-system-info": () => ({ ipv4: "", hostname: "caja", platform: "linux", arch: "x64" }),
      "config:test-connection": () => ({ success: true, latencyMs: 4 }),
      "config:apply-client-mode": () => ({ success: false, message: "El puerto sigue ocupado." }),
    },
  })
  const { page } = screen
  // Counts afresh at each call, from the requests the screen has recorded so far.
  const switches = () => screen.asked.filter(({ what }) => what === "config:apply-client-mode").length
  await page.locator(".settings-nav ::-p-text(Configuración de Red)").click()
  await activate(page, "Pasar a Cliente")
  await fill(page, "Dirección del servidor", "192.168.1.50")
  await page.keyboard.down("Enter")
  await waitForText(page, "Conectado (4ms)")
  // The key was not released since the last press, so this one arrives as an automatic repeat. The
  // address is proven by now, and a repeat taken for a new press would apply the switch.
  await page.keyboard.down("Enter")
  await page.keyboard.up("Enter")
  expect(switches()).toBe(0)

  await page.keyboard.press("Enter")
  await waitForText(page, "El puerto sigue ocupado.")
  expect(switches()).toBe(1)
  await page.keyboard.press("Escape")
  await dialogCloses(page)
  // Focus must return to the button that opened the dialog, or keyboard users lose their place.
  expect(await focusedName(page)).toContain("Pasar a Cliente")
  await activate(page, "Pasar a Cliente")
  await waitForText(page, "Cambiar a modo Cliente")
  expect(await textOf(page)).not.toContain("El puerto sigue ocupado.")
})
