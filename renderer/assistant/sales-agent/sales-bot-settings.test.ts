import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { findBarriers } from "../../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, fill, pressEnter, tabTo, textOf } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import assistant from "../../../tests/support/stand-ins/cloud/features/assistant.ts"
import salesBot from "../../../tests/support/stand-ins/cloud/features/sales-bot.ts"
import salesBotSettings from "../../../tests/support/stand-ins/cloud/features/sales-bot-settings.ts"

useTestDatabase()
const cloud = await startCloud()
cloud.feature(salesBot).isEnabled = true
cloud.feature(assistant).isEnabled = true
const agent = cloud.feature(salesBotSettings)
const [token] = Object.keys(agent.bots)

/**
 * What this machine answers about its WhatsApp link: it is connected from the start, so no code
 * has to be scanned.
 */
const channels = {
  "whatsapp:get-state": () => ({ status: "connected", phone: "3001234567" }) as const,
  "whatsapp:connect": () => ({ success: true }) as const,
}

/**
 * Waits for the card's description, which is drawn only when none of the three records is still in
 * its first read. Steps after this call can therefore use the tabs at once.
 */
async function openTab(page: Page) {
  await page.reload()
  await page.locator(".settings-nav ::-p-text(Asistente de ventas)").click()
  await cashierAt(page).sees("Un agente de ventas con inteligencia artificial")
}
/**
 * Looks inside one strip only, because a word such as "WhatsApp" also stands in the settings
 * navigation.
 */
const go = (page: Page, place: ".tab-strip" | ".channel-picker", name: string) =>
  page.locator(`${place} ::-p-text(${name})`).click()
/**
 * Works by keyboard, so it also shows that the control can be reached with Tab.
 */
const toggle = async (page: Page, name: string) => {
  await tabTo(page, name)
  await page.keyboard.press("Space")
}
const ready = "Conectado y atendiendo"

test("Telegram wants a token, which can be tried first and is then never shown again", async () => {
  await using screen = await openScreen("/dashboard/settings", { cloud, channels })
  const { page } = screen
  const { sees, seesIn } = cashierAt(page)
  await openTab(page)
  await toggle(page, "Activar bot")
  await activate(page, "Guardar cambios")
  await sees("Para activar el bot primero pega el token de Telegram.")
  // The missing token is caught on the screen: no PUT has reached the cloud.
  expect(cloud.heard.filter(({ what }) => what.startsWith("PUT"))).toEqual([])

  // The first answer is held back until the field says "otro", so it arrives for a token that is
  // no longer typed. The verdict seen next must be the one about "otro".
  const late = cloud.hold("POST /sales-bot/validate-token")
  await fill(page, "Token de Telegram", token!)
  await activate(page, "Verificar")
  await late.arrived
  await fill(page, "Token de Telegram", "otro")
  late.release()
  await activate(page, "Verificar")
  await sees("Telegram no reconoce ese token. Revísalo e inténtalo de nuevo.")
  // The space before the token is typed on purpose: the token must still be recognised, and is
  // stored without it.
  await fill(page, "Token de Telegram", ` ${token}`)
  await sees("¿Cómo obtengo el token?")
  await activate(page, "Verificar")
  await sees("Token válido · @laurel_bot")
  expect(await findBarriers(page, "sales-agent-telegram")).toEqual([])

  // Enter in the field saves as the button does, and " 12345 " is stored as "12345".
  await fill(page, "Chat de avisos", " 12345 ")
  await pressEnter(page)
  await sees("Bot guardado y activado")
  await sees("Agente activo y atendiendo · @laurel_bot")
  expect(agent.telegram).toEqual({ enabled: true, owner_chat_id: "12345", token })
  await seesIn(".channel-picker small", [ready, "Listo para configurar"])
  // The token is stored by now, yet the field for it is empty again.
  expect(await page.$eval("[type=password]", (field) => (field as HTMLInputElement).value)).toBe("")

  // Without a new token the stored one stays.
  await toggle(page, "Activar bot")
  await activate(page, "Guardar cambios")
  await sees("Configuración guardada")
  expect(agent.telegram).toEqual({ enabled: false, owner_chat_id: "12345", token })
})

test("on WhatsApp it answers over the link of this machine, which only that channel starts", async () => {
  await using screen = await openScreen("/dashboard/settings", { cloud, channels })
  const { page, asked } = screen
  const { sees, seesIn } = cashierAt(page)
  await openTab(page)
  await go(page, ".channel-picker", "WhatsApp")
  await toggle(page, "Entiendo las recomendaciones")
  // Neither choosing the channel nor ticking the box starts the link; it takes the acceptance that
  // follows.
  expect(asked.map(({ what }) => what)).not.toContain("whatsapp:connect")
  await activate(page, "Aceptar y continuar")
  await sees("Conectado · +3001234567")
  await sees("Activa el asistente abajo para que empiece a responder.")
  expect(asked.map(({ what }) => what)).toContain("whatsapp:connect")

  // Only the digits are kept: "+57 300-123 45" is stored as "5730012345".
  await fill(page, "Número de avisos", "+57 300-123 45")
  await toggle(page, "Activar asistente en WhatsApp")
  await activate(page, "Guardar cambios")
  await sees("WhatsApp guardado y activado")
  await sees("El asistente responde los mensajes que lleguen a este número.")
  expect(agent.whatsapp).toEqual({ enabled: true, owner_chat_id: "5730012345" })
  // The picker lists Telegram first, so the ready mark has changed places compared with the
  // Telegram test.
  await seesIn(".channel-picker small", ["Listo para configurar", ready])
  expect(await findBarriers(page, "sales-agent-whatsapp")).toEqual([])
})

test("the agent's profile is saved whole and read again; a refusal keeps what was typed", async () => {
  await using screen = await openScreen("/dashboard/settings", { cloud, channels })
  const { page } = screen
  const { sees } = cashierAt(page)
  // Refused before the tab opens, so that the very first read of the profile fails. `restore` has
  // to run before the retry, or that would fail as well.
  const restore = cloud.refuse("GET /sales-bot/settings", 500, "Sin base de datos")
  await openTab(page)
  await go(page, ".tab-strip", "Ajustes del agente")
  await sees("No se pudo cargar el perfil del agente. Sin base de datos")
  restore()
  await activate(page, "Reintentar")
  await sees("Todo guardado")
  expect(await findBarriers(page, "sales-agent-profile")).toEqual([])

  await toggle(page, "Envío a domicilio")
  await sees("Los pedidos se recogen: nunca ofrece envío ni pide una dirección de entrega.")
  await sees("Tienes cambios sin guardar")
  // The assistant's button floats beside it, not over it.
  await page.waitForSelector(".assistant-fab")
  // Looks up which element lies 5 pixels inside the button's right edge, at half its height. If
  // the floating button covered that point, it would be found instead and `contains` would give
  // false.
  const isWhole = await page.$eval(".save-bar [type=submit]", (button) => {
    const { right, top, height } = button.getBoundingClientRect()
    return button.contains(document.elementFromPoint(right - 5, top + height / 2))
  })
  expect(isWhole).toBe(true)
  // The agent has no name yet, so this save ends in a field error; typing a name takes the error
  // away without another save.
  await activate(page, "Guardar cambios")
  await sees("Ponle un nombre a tu agente (así se presenta en el chat).")
  await fill(page, "Nombre del agente", "Lucía")
  await sees("¡Hola! Soy Lucía, ¿en qué te ayudo hoy?")
  expect(await textOf(page)).not.toContain("Ponle un nombre")
  await activate(page, "Agregar idea: Saluda breve")
  await fill(page, "Dónde se recoge", "Calle 45")
  // The arrow key moves from the choice of 3 messages to the next one, 5, which is stored below as
  // `off_topic_limit`.
  await tabTo(page, "3 mensajes")
  await page.keyboard.press("ArrowRight")
  await sees("Si alguien escribe 5 veces seguidas")

  // The service refuses the save. The form must stay unsaved with its text in place, since the
  // second save sends it without anything being typed again.
  const accept = cloud.refuse("PUT /sales-bot/settings", 500, "Intenta más tarde")
  await activate(page, "Guardar cambios")
  await sees("Intenta más tarde")
  await sees("Tienes cambios sin guardar")
  accept()
  await activate(page, "Guardar cambios")
  await sees("Ajustes del agente guardados")
  await sees("Todo guardado")
  // The greeting is the full sentence behind the chip "Saluda breve". `toMatchObject` compares
  // just these fields and lets the profile hold others.
  const stored = {
    bot_name: "Lucía",
    greeting_style: "Saluda breve, sin emojis, y ve directo a lo que necesita.",
    delivery_modes: ["pickup"],
    pickup_address: "Calle 45",
    off_topic_limit: 5,
  }
  expect(agent.settings).toMatchObject(stored)

  // Discarding goes back to the name last saved, not to the empty one the form opened with.
  // Entering the tab anew then shows that "Lucía" came from the service and "Otra" was never
  // stored.
  await fill(page, "Nombre del agente", "Otra")
  await activate(page, "Descartar")
  await sees("¡Hola! Soy Lucía")
  await openTab(page)
  await go(page, ".tab-strip", "Ajustes del agente")
  await sees("¡Hola! Soy Lucía")
  await sees("Todo guardado")
})
