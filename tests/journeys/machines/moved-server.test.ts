import { expect, test } from "vitest"
import { createApp } from "../../../main/service-access/rest/application.ts"
import { MOUNT_TABLE } from "../../../main/shell/server/mount-table.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { activate, fill, pressEnter, tabTo, waitForText } from "../../support/drivers/keyboard.ts"
import { PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"
import { findFreePort } from "../../support/stand-ins/free-port.ts"
import { serveLocally } from "../../support/stand-ins/local-server.ts"

useTestDatabase()
const port = await findFreePort()
const till = useApplication({ server: () => `http://127.0.0.1:${port}` })

test("a till that was switched on before its server tries again by itself", async () => {
  const dashboard = await till.window("/dashboard")
  await waitForText(dashboard, "Error de perfil")
  await activate(dashboard, "Reintentar")
  await waitForText(dashboard, "Error de perfil")
  await serveLocally(createApp(MOUNT_TABLE), { port })
  await waitForText(dashboard, "Marcela")
})

test("a till whose server has a new address finds its way back in", async () => {
  const address = await serveLocally(createApp(MOUNT_TABLE))
  const dashboard = await till.window("/dashboard")
  await dashboard.reload()
  await waitForText(dashboard, "Error de perfil")
  expect(await findBarriers(dashboard, "profile-error")).toEqual([])
  await activate(dashboard, "Cambiar modo de operación")

  const modes = await till.window("/mode-select")
  await tabTo(modes, "Servidor")
  await modes.keyboard.press("ArrowDown")
  await fill(modes, "URL del servidor", address)
  await pressEnter(modes)
  await waitForText(modes, "Conectado")
  await pressEnter(modes)

  const login = await till.window("/login")
  await fill(login, "Usuario", USERNAMES.owner)
  await fill(login, "Contraseña", PASSWORD)
  await pressEnter(login)
  await waitForText(await till.window("/dashboard"), "Marcela")
})
