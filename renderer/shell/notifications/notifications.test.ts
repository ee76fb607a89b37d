/*
 * Checks the alert helpers as plain functions and then the bell and drawer on a real screen with
 * canned answers. The time tests pass a fixed NOW, so they do not depend on the clock. The screen
 * tests use alerts stamped with the present moment, which keeps them inside the history limit.
 */
import { expect, test } from "vitest"
import { activate, textOf, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { type AppAlert, categoryOf, targetOf, titleOf } from "./alert-presentation.ts"
import { compactTime, groupByDay, isInHistory } from "./alert-times.ts"

/**
 * Ten at night in Bogota is already 14 March in UTC, so a day count made in UTC would give other
 * headings than those expected below.
 */
const NOW = new Date("2026-03-13T22:00:00-05:00")

/**
 * The default type is one that KINDS does not know, so an alert without overrides tests the
 * fallbacks: "other" and "Notificación".
 */
const alertOf = (values: Partial<AppAlert>): AppAlert => ({
  id: 1,
  alert_type: "EXPENSE_VOIDED",
  is_read: false,
  triggered_at: new Date().toISOString(),
  payload: null,
  ...values,
})

// Each row gives the overrides, the category, the title and the query of the link. The second has
// an order id but comes from company 2 while the test stands in company 1, so it opens nothing.
test.each([
  [
    { alert_type: "AGENT_ORDER_NEW", payload: { order_id: 4 } },
    "orders",
    "Nuevo pedido del agente",
    "?order=4",
  ],
  [{ alert_type: "AGENT_ORDER_X", payload: { order_id: 4 }, company_id: 2 }, "orders", "Notificación", null],
  [
    { alert_type: "FIXED_EXPENSE_DUE", payload: { fixed_expense_id: 3 } },
    "expenses",
    "Gasto fijo por pagar",
    "?tab=fixed&highlight=3",
  ],
  [{ alert_type: "FIXED_EXPENSE_DUE", title: " Arriendo " }, "expenses", "Arriendo", null],
  [{ alert_type: "INACTIVE_CUSTOMER" }, "customers", "Clientes inactivos", null],
  [{}, "other", "Notificación", null],
])("%j stands under %s as %s and opens %s", (values, category, title, query) => {
  const alert = alertOf(values)
  // Cuts the path and keeps what starts at the question mark, so moving a page does not break the
  // test. No target stays null.
  const target = targetOf(alert, 1)?.replace(/^[^?]*/, "") ?? null
  expect([categoryOf(alert), titleOf(alert), target]).toEqual([category, title, query])
})

// The rows sit at the edges of each rule. 16:01 is 359 minutes back and reads "hace 5 h", while
// 15:00 is 420 back and shows the clock. 7 March is six days back and gets its weekday; 6 March is
// seven back and gets a date. 22:10 lies after NOW and still reads "ahora", and month 13 is
// unreadable, so its label is empty.
test.each([
  ["2026-03-13T22:10", "ahora", "Hoy"],
  ["2026-03-13T21:01", "hace 59 min", "Hoy"],
  ["2026-03-13T16:01", "hace 5 h", "Hoy"],
  ["2026-03-13T15:00", "3:00 p. m.", "Hoy"],
  ["2026-03-12T23:30", "ayer", "Ayer"],
  ["2026-03-07T08:00", "sábado", "Esta semana"],
  ["2026-03-06T23:00", "6 mar", "Anteriores"],
  ["2025-12-31T23:00", "31 dic 2025", "Anteriores"],
  ["2026-13-45T10:00", "", "Anteriores"],
])("%s in Bogota reads '%s' under %s", (time, text, label) => {
  const triggered_at = `${time}:00-05:00`
  // Intl may put no-break spaces in a time such as "3:00 p. m.", so each kind of white space is
  // made a plain one before comparing.
  expect(compactTime(triggered_at, NOW).replace(/\s/g, " ")).toBe(text)
  expect(groupByDay([alertOf({ triggered_at })], NOW)).toMatchObject([{ label }])
})

test("a read alert goes after seven days, an unread one never", () => {
  const shown = (is_read: boolean, triggered_at: string) =>
    isInHistory(alertOf({ is_read, triggered_at }), NOW)
  // A date without a time is read as midnight UTC, and NOW is 03:00 UTC on the 14th: the 8th is
  // six days and three hours back, the 5th nine days and three hours.
  expect([shown(true, "2026-03-08"), shown(true, "2026-03-05"), shown(false, "2020-01-01")]).toEqual([
    true,
    false,
    true,
  ])
})

test("the bell counts, the drawer filters, and reading the last of a kind leaves a way back", async () => {
  // Reassigned by the PUT answer below, so later reads return one alert and a count of 1, as a
  // back end would after the change.
  let alerts = [
    alertOf({ id: 1, alert_type: "FIXED_EXPENSE_DUE", payload: { message: "Vence el arriendo" } }),
    alertOf({ id: 2, payload: { message: "Se anuló un gasto" } }),
  ]
  await using screen = await openScreen("/dashboard", {
    answers: {
      "GET /app-alerts": () => ({ alerts, unread_count: alerts.length }),
      "GET /app-alerts/unread-count": () => ({ count: alerts.length }),
      "PUT /app-alerts/1/read": () => (alerts = alerts.slice(1)),
    },
  })
  const { page } = screen
  await page.locator("aria/Notificaciones, 2 sin leer").click()
  await page.locator("aria/Gastos 1").click()
  await page.waitForSelector("text/Se anuló un gasto", { hidden: true })
  // With the expenses filter on, one row is left, so the label finds a single button. Marking it
  // empties the category, which must show the filter's empty text and keep the chips.
  await page.locator("aria/Marcar como leída").click()
  await page.waitForSelector("text/Nada por aquí")
  await page.locator("aria/Todo 1").click()
  await page.waitForSelector("text/Se anuló un gasto")
  // The badge is sent from an effect after the count has been read again, so the test polls for
  // the last value sent, which must be 1.
  await expect
    .poll(() => screen.asked.findLast(({ what }) => what === "notifications:set-badge")?.values)
    .toEqual([1])
})

test("notifications that cannot be read are not called read", async () => {
  await using screen = await openScreen("/dashboard", {
    answers: { "GET /app-alerts": () => Promise.reject(new Refusal(422, { error: "No disponible" })) },
  })
  // Opened by class, because the accessible name of the bell changes with the unread count.
  const { page } = screen
  await page.locator("button.bell").click()
  await waitForText(page, "No se pudieron cargar las notificaciones. No disponible")
  // A failed read also gives an unread count of 0, and that must not pass for "all read".
  expect(await textOf(page)).not.toContain("Todo leído")
  // From here the same request succeeds with an empty list, so the retry must bring the header
  // text that was absent before.
  screen.answers["GET /app-alerts"] = { alerts: [], unread_count: 0 }
  await activate(page, "Reintentar")
  await waitForText(page, "Todo leído")
})
