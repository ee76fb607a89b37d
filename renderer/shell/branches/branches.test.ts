import type { Page } from "puppeteer-core"
import { beforeEach, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, dialogCloses, fill, focusedName } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import type { Person } from "../../../tests/support/fixtures/people.ts"
import { tokenOf } from "../../../tests/support/fixtures/shop-people.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import branches from "../../../tests/support/stand-ins/cloud/features/branches.ts"

useTestDatabase()
const cloud = await startCloud()
const account = cloud.feature(branches)
beforeEach(() => {
  account.rows.length = 0
  account.sharing.clear()
  account.addSamples()
  cloud.heard.length = 0
})

const SWITCHER = '[aria-label="Cambiar de negocio"]'
/** What the switcher shows. */
const CURRENT = ".rail header .user"
const BUSINESSES = ".businesses [role=menuitemradio]"
const [MAIN, NORTH] = ["ME Mercado El Laurel Negocio principal", "EL El Laurel Norte Sucursal"]

interface DashboardOptions {
  as?: Person
  answers?: Record<string, unknown>
  /** The back end doesn't take a new token. */
  refuses?: boolean
}

async function openDashboard({ as = "owner", refuses, ...options }: DashboardOptions = {}) {
  // Kept outside the page: after the reload the window asks for its token again and gets the one
  // that the switch has stored.
  let token = await tokenOf(as)
  const screen = await openScreen("/dashboard/categories", {
    ...{ cloud, as, ...options },
    channels: {
      "auth:get-token": () => token,
      "auth:set-token": (given) => {
        // The old token stays, and enterBranch throws on this answer before it reaches the reload.
        if (refuses) return { success: false }
        token = given
        return { success: true }
      },
    },
  })
  // Opens the menu itself, so it must be closed when this is called: the click would otherwise
  // shut it.
  const choose = async (name: string) => {
    await screen.page.locator(SWITCHER).click()
    await screen.page.locator(`${BUSINESSES} ::-p-text(${name})`).click()
  }
  return Object.assign(screen, { ...cashierAt(screen.page), choose })
}

/**
 * Set when a document begins. A later value means that the window was reloaded, an equal one that
 * it was not.
 */
const startedAt = (page: Page) => page.evaluate(() => performance.timeOrigin)
const switches = () => cloud.heard.filter(({ what }) => what.endsWith("/switch"))

test("an owner steps into a branch and back, and the window begins anew in each", async () => {
  await using screen = await openDashboard()
  await screen.seesIn(CURRENT, [MAIN])
  await screen.page.locator(SWITCHER).click()
  await screen.seesIn(BUSINESSES, [MAIN, NORTH])

  // By keyboard, and the current one is no switch.
  await expect.poll(() => focusedName(screen.page)).toContain("Mercado El Laurel")
  // The focus is on the current business, so the menu closes and no switch is heard.
  await screen.press("Enter")
  await screen.seesIn(BUSINESSES, [])
  expect(switches()).toEqual([])

  const before = await startedAt(screen.page)
  await screen.choose("El Laurel Norte")
  await screen.seesIn(CURRENT, [NORTH])
  expect(await startedAt(screen.page)).toBeGreaterThan(before)
  // Branch 2 is El Laurel Norte. It starts to receive shared inventory while the window is in it,
  // and the menu opened after the way back must show that.
  account.sharing.add(2)
  await screen.choose("Mercado El Laurel")
  await screen.seesIn(CURRENT, [MAIN])
  await screen.page.locator(SWITCHER).click()
  await screen.seesIn(BUSINESSES, [MAIN, `${NORTH} · Inventario compartido`])
})

test("a switch that fails says so and leaves everything as it was", async () => {
  // The first of three failures: {} carries no token, so nothing is handed over to be stored.
  await using screen = await openDashboard({ refuses: true, answers: { "POST /branches/2/switch": {} } })
  const before = await startedAt(screen.page)
  const failsWith = async (message: string) => {
    await screen.choose("El Laurel Norte")
    await screen.seesIn(".toast.bad", [message])
    // It may have gone by itself.
    await screen.page.$$eval(".toast", (toasts) => toasts.map((toast) => (toast as HTMLElement).click()))
    // The first two failures share one message, so a toast left over from the first would pass for
    // the second.
    await screen.seesIn(".toast", [])
  }
  await failsWith("No se pudo cambiar de negocio")
  // Now a token does come, but the channel refuses to store it.
  delete screen.answers["POST /branches/2/switch"]
  await failsWith("No se pudo cambiar de negocio")
  const allow = cloud.refuse("POST /branches/:companyId/switch", 403, {
    error: "La sucursal está suspendida",
  })
  // When the server gives a reason, that is shown in place of the general message.
  await failsWith("La sucursal está suspendida")
  allow()
  // One check for all three attempts: had any of them reloaded the window, the origin would
  // differ.
  expect(await startedAt(screen.page)).toBe(before)
  await screen.seesIn(CURRENT, [MAIN])
})

test("a new branch needs a name, travels trimmed, and joins the list", async () => {
  await using screen = await openDashboard()
  const { page, press, seesIn } = screen
  await activate(page, "Cambiar de negocio")
  // End goes to the menu's last item, the one that opens the dialog.
  await press("End", "Enter")
  await screen.isAt("Nombre del negocio")
  // Spaces alone count as no name.
  await screen.type("  ")
  // Refused for want of a dot after the at sign, not for its accent: the same name with ".co" is
  // accepted below.
  await fill(page, "Correo", "josé@tienda")
  await press("Enter")
  await seesIn(".dialog .field .error", ["El nombre es obligatorio", "El correo no es válido"])
  await fill(page, "Nombre del negocio", " El Laurel Sur ")
  await fill(page, "Correo", "josé@tienda.co ")
  await fill(page, "Dirección", "  ")

  const allow = cloud.refuse("POST /branches", 409, { error: "Ya tienes un negocio con ese nombre" })
  // After the refusal the dialog keeps its values, so the next Enter sends the same body again.
  await press("Enter")
  await seesIn(".toast.bad", ["Ya tienes un negocio con ese nombre"])
  allow()
  const held = cloud.hold("POST /branches")
  await press("Enter")
  await held.arrived
  // While the request is under way, Escape must not close the dialog and a second Enter must not
  // send another.
  await press("Escape", "Enter")
  expect(await page.$(".dialog")).not.toBeNull()
  held.release()
  await dialogCloses(page)
  await screen.sees("Sucursal creada")
  // Two bodies: the refused attempt and the accepted one. The address of mere spaces is left out,
  // not sent as empty text.
  expect(cloud.heard.filter(({ what }) => what === "POST /branches").map(({ body }) => body)).toEqual(
    Array(2).fill({ company_name: "El Laurel Sur", email: "josé@tienda.co" }),
  )
  await page.locator(SWITCHER).click()
  await seesIn(BUSINESSES, [MAIN, NORTH, "EL El Laurel Sur Sucursal"])
})

test("an employee, and an owner of one business, see its name alone", async () => {
  const seesNameAlone = async (as: Person) => {
    await using screen = await openDashboard({ as })
    await screen.seesIn(".rail header strong", ["Mercado El Laurel"])
    expect(await screen.read(SWITCHER)).toEqual([])
  }
  await seesNameAlone("administrador")
  // Without rows there is no other business to enter, so even the owner gets no switcher.
  account.rows.length = 0
  await seesNameAlone("owner")
})
