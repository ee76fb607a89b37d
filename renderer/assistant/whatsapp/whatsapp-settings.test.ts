/*
 * Checks the number format and the version rule with tables of plain calls, then walks one screen
 * through the whole WhatsApp tab. In that long test the order matters, as each step starts from
 * the state the last one left: a failed read, a refused acceptance, a link that fails and then
 * connects, and a test message. Answers are swapped between steps, and `screen.tell` reports
 * changes of the link.
 */
import { expect, test } from "vitest"
import type { WhatsappTestReply } from "../../../common/whatsapp.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import {
  activate,
  fill,
  pressEnter,
  tabTo,
  textOf,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { hasAcceptedAgreement } from "./agreement/acceptances.ts"
import { formatLinkedNumber } from "./linked-number.ts"

const KEY = "whatsapp_liability_disclaimer"

test.each([
  ["573001234567", "+57 300 123 4567"],
  ["5215512345678", "+5215512345678"],
  ["300 123 4567", "+3001234567"],
  ["", ""],
])("the linked number %j shows as %j", (phone, shown) => expect(formatLinkedNumber(phone)).toBe(shown))

// The undefined list stands for acceptances not read yet, and the row with "otro" shows that a
// higher version of another agreement does not help.
test.each([
  [undefined, 1, false],
  [[{ agreementKey: "otro", version: 3 }], 1, false],
  [[{ agreementKey: KEY, version: 1 }], 1, true],
  [[{ agreementKey: KEY, version: 2 }], 1, true],
  [[{ agreementKey: KEY, version: 1 }], 2, false],
])("of %j, version %i counts as accepted: %s", (acceptances, version, accepted) =>
  expect(hasAcceptedAgreement(acceptances, KEY, version)).toBe(accepted),
)

test("nothing is linked before the agreement; then the tab follows the link, and a refusal says how long to wait", async () => {
  const acceptances: object[] = []
  // There is a single reply, for the single message that should get through. Its 41,200 ms are
  // worded as 42 s, rounded up.
  const replies: WhatsappTestReply[] = [
    { success: false, error: "Espera 42 s antes de enviar otro mensaje de prueba.", retryAfterMs: 41_200 },
  ]
  await using screen = await openScreen("/dashboard/settings", {
    answers: {
      "GET /agreements/acceptances": () => {
        throw new Refusal(500, "Sin conexión")
      },
      "GET /dashboard/break-even-progress": null,
      "POST /agreements/accept": () => {
        throw new Refusal(500, "Sin base de datos")
      },
    },
    channels: {
      "whatsapp:get-state": () => ({ status: "disconnected" }),
      "whatsapp:connect": () => ({ success: true }),
      "whatsapp:send-test": () => replies.shift()!,
    },
  })
  const { page, asked } = screen
  // Counts the requests so far on one channel, so later steps can tell a new one from those
  // before.
  const asks = (channel: string) => asked.filter(({ what }) => what === channel).length
  await page.locator(".settings-nav ::-p-text(WhatsApp)").click()
  await waitForText(page, "No se pudo consultar si ya aceptaste este acuerdo. Sin conexión")
  // The answer is the array itself, still empty. The acceptance pushed into it later shows up in
  // the next read without setting this answer again.
  screen.answers["GET /agreements/acceptances"] = acceptances
  await activate(page, "Reintentar")
  await tabTo(page, "Entiendo las recomendaciones")
  await page.keyboard.press("Space")
  await activate(page, "Aceptar y continuar")
  await waitForText(page, "Sin base de datos")
  expect(await findBarriers(page, "whatsapp-agreement")).toEqual([])
  // While the agreement stands in the way, the tab behind it is not mounted and has not even asked
  // for the link's state.
  expect(asks("whatsapp:get-state")).toBe(0)

  screen.answers["POST /agreements/accept"] = (agreement: { key: string; version: number }) => {
    acceptances.push({ agreementKey: agreement.key, version: agreement.version })
    return acceptances[0]
  }
  await activate(page, "Aceptar y continuar")
  await waitForText(page, "No hay ninguna cuenta conectada")
  // Connecting starts by itself once the gate opens; the retry after the error makes the second
  // request.
  expect(asks("whatsapp:connect")).toBe(1)
  await screen.tell("whatsapp:status", { status: "error", message: "No se pudo generar el código QR." })
  await waitForText(page, "No se pudo generar el código QR.")
  await activate(page, "Reintentar")
  await expect.poll(() => asks("whatsapp:connect")).toBe(2)

  await screen.tell("whatsapp:status", { status: "connected", phone: "573001234567" })
  // Mere spaces leave the send button disabled, so this Enter sends nothing. The next number goes
  // through and is sent without the spaces around it.
  await fill(page, "Número de destino", "  ")
  await pressEnter(page)
  await fill(page, "Número de destino", " 3001112233 ")
  await pressEnter(page)
  await waitForText(page, "Espera 42 s antes de enviar otro mensaje de prueba.")
  // Pressed during the wait, this must not send again; the list of requests below still holds one.
  await pressEnter(page)
  // Takes any count from 41 down to 30, so a slow run does not fail the test.
  await expect.poll(() => textOf(page)).toMatch(/Espera (41|40|3\d)s/)
  expect(asked.filter(({ what }) => what === "whatsapp:send-test")).toEqual([
    { what: "whatsapp:send-test", values: [{ number: "3001112233" }] },
  ])
  expect(await findBarriers(page, "whatsapp-connected")).toEqual([])
  // Only the cloud service has a sales agent.
  expect(await textOf(page)).not.toContain("Asistente de ventas")
  // Beyond the missing text, nothing was asked of the sales agent's paths either.
  expect(asked.filter(({ what }) => what.includes("/sales-bot"))).toEqual([])
})
