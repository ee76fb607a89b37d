import type { Page } from "puppeteer-core"
import { describe, expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { findBarriers } from "../../tests/support/drivers/accessibility.ts"
import { cashierAt } from "../../tests/support/drivers/cashier.ts"
import { activate, fill, pressEnter, tabTo, textOf } from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"
import { startCloud } from "../../tests/support/stand-ins/cloud/cloud.ts"
import emailAlerts from "../../tests/support/stand-ins/cloud/features/email-alerts.ts"
import switches from "../../tests/support/stand-ins/cloud/features/switches.ts"
import tillRules from "../../tests/support/stand-ins/cloud/features/till-rules.ts"
import { resolveSettingsNav, type SettingsContext } from "./tab-table.ts"

const openTab = (page: Page, name: string) => page.locator(`.settings-nav ::-p-text(${name})`).click()
const openSubTab = (page: Page, name: string) => page.locator(`.tab-strip ::-p-text(${name})`).click()
const isOn = (page: Page, label: string) =>
  page.$eval(`[role="switch"][aria-label="${label}"]`, (field) => (field as HTMLInputElement).checked)
const flip = async (page: Page, label: string) => {
  await page.waitForSelector(`[role="switch"][aria-label="${label}"]:enabled`)
  await tabTo(page, label)
  await page.keyboard.press("Space")
}

const nobody: SettingsContext = {
  userType: "employee",
  isAdmin: false,
  isAdminLevel: false,
  canAccessSettings: false,
  mode: "server",
  salesAgentEnabled: false,
}
const manager = { ...nobody, canAccessSettings: true }
const owner: SettingsContext = { ...manager, userType: "owner", isAdmin: true, isAdminLevel: true }
const BUSINESS = ["theme", "pos", "purchases", "printer"]

test.each<[string, SettingsContext, string[][]]>([
  ["nobody in particular", nobody, [["network"]]],
  ["who manages the settings", manager, [["company"], ["network", ...BUSINESS]]],
  [
    "a role with every right",
    { ...manager, isAdminLevel: true },
    [["company"], ["network", ...BUSINESS], ["alerts"]],
  ],
  [
    "an owner",
    owner,
    [["account", "company"], ["network", ...BUSINESS], ["whatsapp", "alerts"], ["backups"]],
  ],
  [
    "an owner in the cloud, with a sales agent",
    { ...owner, mode: "cloud", salesAgentEnabled: true },
    [
      ["account", "company"],
      ["network", "theme", "pos", "purchases", "catalog", "printer"],
      ["whatsapp", "salesbot", "alerts"],
    ],
  ],
])("%s sees the tabs that are theirs", (_who, context, tabs) => {
  const nav = resolveSettingsNav(context)
  expect(nav.map((group) => group.tabs.map(([tab]) => tab))).toEqual(tabs)
})

describe("on a local server", () => {
  const STORED = { enabled: true, pesoBase: 5000, perBase: 2 }
  const answers = {
    "GET /app-settings/strict-inventory": { enabled: false },
    "GET /app-settings/pos-margins": { enabled: false, margins: [] },
    "GET /app-settings/customer-points": () => {
      throw new Refusal(500, "Sin base de datos")
    },
    "GET /dashboard/break-even-progress": null,
  }

  test("what was not read has no control, what is refused goes back, and what only the cloud knows is not asked", async () => {
    await using screen = await openScreen("/dashboard/settings", { answers })
    const { page, asked } = screen
    const { sees } = cashierAt(page)
    await openTab(page, "P.O.S")
    await sees("No se pudo cargar la configuración de puntos. Sin base de datos")
    expect(await textOf(page)).not.toContain("Pesos por punto")
    screen.answers["GET /app-settings/customer-points"] = STORED
    await activate(page, "Reintentar")
    await sees("Por cada $ 5.000 se otorgan 2 puntos")

    screen.answers["PUT /app-settings/strict-inventory"] = () => {
      throw new Refusal(403, "Solo un administrador puede modificar esta configuración")
    }
    // A switch that waits for "Guardar" changes nothing by being moved.
    await sees("El POS funciona sin restricciones de margen")
    for (const title of ["Activar validación de márgenes", "Activar sistema de puntos"]) {
      await tabTo(page, title)
      await page.keyboard.press("Space")
    }
    await page.waitForSelector(".three-columns:enabled")
    await page.waitForSelector(".two-columns:disabled")
    expect(await textOf(page)).toContain("El POS funciona sin restricciones de margen")
    expect(await textOf(page)).not.toContain("Los clientes no acumularán puntos")

    const blocking = () =>
      page.$$eval(".three-columns .field", (fields) =>
        fields
          .filter((field) => field.textContent.includes("bloquea la venta."))
          .map((field) => field.textContent),
      )
    await fill(page, "Margen ideal", "40")
    await expect.poll(blocking).toEqual([expect.stringContaining("Margen ideal")])
    await fill(page, "Margen medio", "20")
    await expect.poll(blocking).toEqual([expect.stringContaining("Margen medio")])
    await fill(page, "Margen mínimo", "10")
    await expect.poll(blocking).toEqual([])

    await flip(page, "Control estricto de stock")
    await sees("Solo un administrador puede modificar esta configuración")
    await expect.poll(() => isOn(page, "Control estricto de stock")).toBe(false)
    await cashierAt(page).isAt("Control estricto de stock")

    await sees("Aquí siempre está activo: solo en modo nube se puede apagar.")
    await openSubTab(page, "Tickets")
    await sees("Disponible solo en modo nube.")
    await openTab(page, "Alertas")
    await sees("Disponible solo en modo nube.")
    expect(await page.$$(".settings-tab :is(input, button):enabled")).toHaveLength(0)
    expect(
      asked.map(({ what }) => what).filter((what) => /ticket-print|email|credit-payment|quota/.test(what)),
    ).toEqual([])
  })

  test("a link from the goal leads to the business, which saves only what its form holds", async () => {
    const company = { id: 7, name: "El Laurel", break_even_amount: 0, break_even_period_days: 30 }
    const sent: unknown[] = []
    await using screen = await openScreen("/dashboard/settings?subTab=admin", {
      answers: {
        ...answers,
        "GET /companies": company,
        "PUT /companies/7": (change: object) => {
          sent.push(change)
          return { ...company, ...change }
        },
      },
    })
    const { page } = screen
    await fill(page, "Punto de equilibrio mensual", "1000000")
    await tabTo(page, "Días del periodo")
    for (let days = 30; days > 26; days--) await page.keyboard.press("ArrowLeft")
    await cashierAt(page).seesIn(".settings-tab output", ["$ 38.462"])
    await activate(page, "Guardar Cambios")
    await cashierAt(page).sees("Información del negocio guardada")
    expect(sent).toEqual([{ break_even_amount: 1_000_000, break_even_period_days: 26 }])
    await page.waitForSelector(".settings-form [type=submit][aria-disabled=true]:not([aria-busy])")
  })
})

describe("in the cloud", async () => {
  useTestDatabase()
  const cloud = await startCloud({ posMode: "restaurant" })
  const rules = cloud.feature(tillRules)

  test("the switches, the room for handwriting, the turns and the alerts are kept there", async () => {
    await using screen = await openScreen("/dashboard/settings", { cloud })
    const { page } = screen
    const { sees } = cashierAt(page)
    await openTab(page, "P.O.S")
    await flip(page, "Habilitar el pago a crédito en el cobro de pedidos")
    await sees("El pago a crédito se ocultó del cobro de pedidos")
    expect(cloud.feature(switches)["credit-payment"]).toBe(false)

    await openSubTab(page, "Tickets")
    await flip(page, "Imprimir espacio para firma en el ticket")
    await sees("La línea para la firma ahora se imprime en el ticket")
    const chips = (name: string) => `[aria-label="Imprimir espacio para firma en"] ::-p-text(${name})`
    await page.locator(chips("Créditos")).click()
    await sees("La línea para la firma se imprimirá en Créditos")
    await page.locator(chips("Ventas")).click()
    await sees("La línea para la firma se imprimirá en Ventas y Créditos")
    expect(rules.print).toMatchObject({
      signature_enabled: true,
      signature_ticket_types: ["SALE", "CREDIT"],
    })
    expect(await findBarriers(page, "settings-tickets")).toEqual([])

    rules.turns.counter = 99
    await openSubTab(page, "Turnos")
    await sees("Próximo turno1")
    await fill(page, "Cantidad máxima de turnos", "100")
    await sees("Máximo 99")
    await fill(page, "Cantidad máxima de turnos", "50")
    await tabTo(page, "Activar turnos de pedido")
    await page.keyboard.press("Space")
    await pressEnter(page)
    await sees("Turnos activados: cada pedido imprimirá su ticket de turno")
    await activate(page, "Reiniciar contador")
    await sees("Contador de turnos reiniciado")
    expect(rules.turns).toEqual({ enabled: true, max: 50, counter: 0 })
    expect(await findBarriers(page, "settings-turns")).toEqual([])

    await openTab(page, "Alertas")
    await sees("administracion@tienda.co")
    const restore = cloud.refuse("PUT /email-alerts/CREDIT_DUE_TODAY", 500, "Sin correo")
    await flip(page, "Créditos que vencen hoy")
    await sees("Sin correo")
    await expect.poll(() => isOn(page, "Créditos que vencen hoy")).toBe(false)
    restore()
    cloud.refuse("GET /email-alerts", 500)
    await flip(page, "Créditos que vencen hoy")
    await sees("Alerta activada")
    await expect.poll(() => isOn(page, "Créditos que vencen hoy")).toBe(true)
    expect(cloud.feature(emailAlerts).alerts[0]!.enabled).toBe(true)
    expect(await textOf(page)).not.toContain("Respaldos")
  })
})
