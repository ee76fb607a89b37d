import { existsSync } from "node:fs"
import { join } from "node:path"
import type { Page } from "puppeteer-core"
import { expect } from "vitest"
import type { Application } from "./application.ts"
import { activate, fill, pressEnter, tabTo, waitForText } from "./keyboard.ts"

// The first minutes of an installation, at the keyboard. It is one made with `{ boot: true, mode: null }`.

export async function chooseMode(machine: Application, mode: "Servidor" | "Cliente"): Promise<Page> {
  const modes = await machine.window("/mode-select")
  await tabTo(modes, "Servidor")
  await modes.keyboard.press("Space")
  if (mode === "Cliente") await modes.keyboard.press("ArrowDown")
  return modes
}

/** Key by key as a person does it: `fill` would press Tab until it arrives. */
export async function typeTwice(page: Page, password: string): Promise<void> {
  await page.keyboard.type(password)
  await page.keyboard.press("Tab")
  await page.keyboard.type(password)
  await pressEnter(page)
}

export interface Owner {
  business: string
  name: string
  lastname: string
  email: string
  password: string
}

/** Leads on to the dashboard, where the new owner is signed in. */
export async function registerOwner(machine: Application, owner: Owner): Promise<Page> {
  const setup = await machine.window("/setup")
  await fill(setup, "Nombre del negocio", owner.business)
  await setup.keyboard.press("Tab")
  await fill(setup, "Nombre", owner.name)
  await fill(setup, "Apellido", owner.lastname)
  await fill(setup, "Correo electrónico", owner.email)
  await setup.keyboard.press("Tab")
  await typeTwice(setup, owner.password)
  const dashboard = await machine.window("/dashboard")
  await waitForText(dashboard, owner.business.trim())
  return dashboard
}

export async function signIn(machine: Application, username: string, password: string): Promise<Page> {
  const login = await machine.window("/login")
  await fill(login, "Usuario", username)
  await fill(login, "Contraseña", password)
  await pressEnter(login)
  return machine.window("/dashboard")
}

/**
 * Leads to the first owner's form: the database asks for nothing. Its server, the shop's database in it and the tables
 * each take long on a busy machine, so each is awaited.
 */
export async function becomeServer(machine: Application): Promise<Page> {
  await activate(await chooseMode(machine, "Servidor"), "Continuar")
  for (const sign of ["postgresql/data", ".env"])
    await expect.poll(() => existsSync(join(machine.folder, sign)), { message: sign }).toBe(true)
  return machine.window("/setup")
}
