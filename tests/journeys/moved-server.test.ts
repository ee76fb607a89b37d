/*
 * Starts a till against a loopback address at which this test serves nothing, then follows the
 * owner's repair: the failed dashboard leads to the choice of mode, the address of a server
 * started here is entered there, and an ordinary login then reaches a working dashboard.
 */
import { once } from "node:events"
import type { AddressInfo } from "node:net"
import { expect, onTestFinished, test } from "vitest"
import { createApp } from "../../main/service-access/application.ts"
import { findBarriers } from "../support/accessibility.ts"
import { useApplication } from "../support/application.ts"
import { useTestDatabase } from "../support/database.ts"
import { activate, fill, pressEnter, tabTo, waitForText } from "../support/keyboard.ts"
import { PASSWORD, USERNAMES } from "../support/shop-people.ts"

useTestDatabase()
const till = useApplication({ server: () => "http://127.0.0.1:1" })

test("a till whose server has a new address finds its way back in", async () => {
  // Port 0 lets the system choose a free port, which `address()` can tell once the server is
  // listening.
  const server = createApp().listen(0, "127.0.0.1")
  onTestFinished(() => void server.close())
  await once(server, "listening")

  const dashboard = await till.window("/dashboard")
  await waitForText(dashboard, "Error de perfil")
  expect(await findBarriers(dashboard, "profile-error")).toEqual([])
  await activate(dashboard, "Cambiar modo de operación")

  const modes = await till.window("/mode-select")
  await tabTo(modes, "Servidor")
  await modes.keyboard.press("ArrowDown")
  await fill(modes, "URL del servidor", `http://127.0.0.1:${(server.address() as AddressInfo).port}`)
  // The first Enter tries the address and the second goes on with it, so the confirmation has to
  // be awaited between them.
  await pressEnter(modes)
  await waitForText(modes, "Conectado")
  await pressEnter(modes)

  const login = await till.window("/login")
  await fill(login, "Usuario", USERNAMES.owner)
  await fill(login, "Contraseña", PASSWORD)
  await pressEnter(login)
  await waitForText(await till.window("/dashboard"), "Marcela")
}, 60_000)
