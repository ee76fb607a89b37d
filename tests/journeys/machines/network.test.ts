import type { Page } from "puppeteer-core"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { type Application, useApplication } from "../../support/drivers/application.ts"
import { activate, fill, focusedName, pressEnter, waitForText } from "../../support/drivers/keyboard.ts"
import { PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"
import accounts from "../../support/stand-ins/cloud/features/accounts.ts"
import uploads from "../../support/stand-ins/cloud/features/uploads.ts"

useTestDatabase()
const cloud = await startCloud()
const shop = useApplication()
const second = useApplication({ cloud, mode: "server" })

async function openNetwork(machine: Application): Promise<Page> {
  const page = await machine.goTo("/dashboard/settings")
  await page.locator(".settings-nav ::-p-text(Configuración de Red)").click()
  await waitForText(page, "Cambiar modo de operación")
  return page
}

async function signIn(machine: Application, isRemembered = false) {
  const login = await machine.window("/login")
  if (isRemembered) await waitForText(login, "Bienvenido de nuevo")
  else await fill(login, "Usuario", USERNAMES.owner)
  await fill(login, "Contraseña", PASSWORD)
  await pressEnter(login)
  await machine.window("/dashboard")
}

test("a server becomes a till of another one, never of itself, and a server again", async () => {
  const page = await openNetwork(second)
  await waitForText(page, "Modo Servidor activo")
  await activate(page, "Pasar a Cliente")
  await fill(page, "Dirección del servidor", second.url.replace("http://127.0.0.1", "0.0.0.0"))
  await pressEnter(page)
  await waitForText(page, "Esa dirección es la de este equipo.")
  await fill(page, "Dirección del servidor", `${shop.url}/`)
  await pressEnter(page)
  await waitForText(page, "Conectado (")
  expect(await findBarriers(page, "switch-to-client")).toEqual([])
  await pressEnter(page)

  await signIn(second)
  const till = await openNetwork(second)
  await waitForText(till, "Modo Cliente activo")
  await waitForText(till, `URL${shop.url}`)
  await activate(till, "Pasar a Servidor")
  await activate(till, "Activar modo servidor")
  await signIn(second, true)
  await waitForText(await openNetwork(second), "Modo Servidor activo")
})

test("the shop moves to the cloud; an upload that fails is made again", async () => {
  const page = await openNetwork(second)
  await activate(page, "Pasar a Cloud")
  await activate(page, "Continuar")
  await fill(page, "Correo electrónico", "marcela@nube.example")
  await fill(page, "Contraseña", "corta")
  await pressEnter(page)
  await waitForText(page, "La contraseña debe tener al menos 8 caracteres")
  expect(await findBarriers(page, "move-to-cloud")).toEqual([])
  await fill(page, "Contraseña", "Clave-segura")
  await fill(page, "Confirmar contraseña", "Clave-segura")
  const allow = cloud.refuse("POST /backup/restore", 500, "Sin espacio")
  await pressEnter(page)
  await waitForText(page, "Sin espacio")
  allow()
  await expect.poll(() => focusedName(page)).toBe("Reintentar subida")
  await pressEnter(page)

  await expect.poll(() => cloud.feature(uploads).received.length).toBe(1)
  await expect.poll(() => second.ask("config:get-mode")).toBe("cloud")
  await waitForText(await openNetwork(second), "Modo Cloud activo")
  expect(cloud.feature(accounts).registered.size).toBe(1)
})
