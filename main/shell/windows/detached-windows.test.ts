/*
 * Drives the detached views and the kitchen's board through their channels and judges them by the
 * routes that are open and the messages each window was told. A till on /pos is opened before each
 * test and is the usual opener. Routes are listed from the newest window to the oldest, so
 * expected lists read backwards in time. The last tests open the dashboard and the tills directly,
 * without a channel.
 */
import { setImmediate as nextTurn } from "node:timers/promises"
import { beforeEach, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { askFrom } from "../../../tests/support/drivers/bridge.ts"
import {
  closeAll,
  getWindows,
  openOn,
  openRoutes,
  type PretendWindow,
} from "../../../tests/support/stand-ins/pretend-windows.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { setActivePosMode } from "./active-pos-mode.ts"
import { registerComandasWindowController } from "./comandas.channels.ts"
import { registerDetachedWindowControllers } from "./detached-windows.channels.ts"
import { createDashboardWindow, createPosWindow, createRestaurantPosWindow } from "./main-windows.ts"

// Vitest lifts this call above the imports, so the modules under test already get the pretend
// windows when they load.
vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
useFreshDataFolder()
// Registered once for all tests: the views and the board are held in these closures from one test
// to the next, and closeAll ends the windows they refer to.
registerDetachedWindowControllers()
registerComandasWindowController()

let till: PretendWindow
beforeEach(async () => {
  setAppMode("client")
  await closeAll()
  // Opened after closeAll, so a test begins with this one window, and a refused request must leave
  // exactly ["/pos"].
  till = openOn("/pos")
})

/** Windows are not held to the contract's types: these send what they like. */
const send = (window: object, channel: string, payload?: unknown) =>
  askFrom(window, channel as "sale-ticket:open-window", payload as never)

async function open(kind: string, payload: unknown, from = till) {
  expect(await send(from, `${kind}:open-window`, payload)).toEqual({ success: true })
  // The newest window comes first, so this is the view that the request has just opened.
  return getWindows()[0]!
}

// The route shows what reading made of the payload. Only a literal true sets autoOpenPayment, so 1
// leaves it out. An empty customerName stays in the query, while a null editId disappears. A sale
// id of -3 passes because the check refuses just 0 and NaN. The mode "convert" is known to the
// inventory form, but the product form turns it into "create".
test.each([
  [
    "purchase-history",
    { customerId: "4", customerName: "Gil & Hijos" },
    "/customer-purchase-history?customerId=4&customerName=Gil%20%26%20Hijos&canConfigure=1",
  ],
  [
    "purchase-ticket",
    { purchaseId: 12, autoOpenPayment: true },
    "/purchase-ticket-window?purchaseId=12&autoOpenPayment=1",
  ],
  ["purchase-ticket", { purchaseId: 12, autoOpenPayment: 1 }, "/purchase-ticket-window?purchaseId=12"],
  ["sale-ticket", { saleId: -3 }, "/sale-ticket-window?saleId=-3"],
  ["customer-credits", { customerId: 4 }, "/customer-credits?customerId=4&customerName="],
  ["fixed-expense-periods", { expenseId: 9 }, "/fixed-expense-periods-window?expenseId=9"],
  ["inventory-form", { mode: "convert", editId: "5" }, "/inventory-form-window?mode=convert&editId=5"],
  ["inventory-form", { mode: "delete", editId: "abc" }, "/inventory-form-window?mode=create"],
  ["product-form", { mode: "convert", productId: 5 }, "/product-form-window?mode=create&productId=5"],
  ["product-form", undefined, "/product-form-window?mode=create"],
])("%s with %j opens %s", async (kind, payload, route) => {
  expect((await open(kind, payload)).route).toBe(route)
})

// "0" becomes 0, and a missing or unreadable id becomes NaN; both are falsy and so refused. A
// payload of undefined or null is first read as an empty record, which leads to the same refusal
// instead of an exception.
test.each([
  ["purchase-history", { customerId: "0" }, "Cliente inválido"],
  ["purchase-ticket", {}, "Compra inválida"],
  ["sale-ticket", { saleId: "abc" }, "Venta inválida"],
  ["customer-credits", undefined, "Cliente inválido"],
  ["fixed-expense-periods", null, "Gasto inválido"],
])("%s with %j is refused", async (kind, payload, message) => {
  expect(await send(till, `${kind}:open-window`, payload)).toEqual({ success: false, message })
  expect(openRoutes()).toEqual(["/pos"])
})

// The third column is the message the opener should get, and undefined there means the payload
// unchanged. Unlike in a route, an unusable id is sent along as null: editId 0 arrives as { mode:
// "edit", editId: null }.
test.each([
  ["purchase-history", { mode: "x", customerId: "4" }, { mode: "modal", customerId: 4, customerName: "" }],
  ["purchase-history", { mode: "drawer", customerId: 4, customerName: "Gil" }, undefined],
  ["sale-ticket", { saleId: "7" }, { saleId: 7 }],
  ["customer-credits", { customerId: 4, customerName: "Gil" }, undefined],
  ["fixed-expense-periods", { expenseId: 9 }, undefined],
  ["inventory-form", { mode: "edit", editId: 0 }, { mode: "edit", editId: null }],
  ["product-form", { mode: "edit", productId: 5 }, undefined],
])("%s goes back into its opener with %j", async (kind, payload, message) => {
  const child = await open(kind, payload)
  const other = openOn("/dashboard")
  await send(child, `${kind}:switch-to-in-app`, payload)
  // The dashboard was opened last, yet hears nothing: the message follows the opener, not the
  // newest window.
  expect([till.told, other.told]).toEqual([[[`${kind}:open-in-app`, message ?? payload]], []])
  expect(openRoutes()).toEqual(["/pos", "/dashboard"])
})

test("a view whose opener has closed is offered to every window", async () => {
  const dashboard = openOn("/dashboard")
  const child = await open("sale-ticket", { saleId: 7 })
  await till.close()
  await send(child, "sale-ticket:switch-to-in-app", { saleId: 7 })
  expect(dashboard.told).toEqual([["sale-ticket:open-in-app", { saleId: 7 }]])
  expect(openRoutes()).toEqual(["/dashboard"])
})

test("a kind has one window, and each purchase viewer's end is told to who asked for that one", async () => {
  const dashboard = openOn("/dashboard")
  await open("purchase-ticket", { purchaseId: 12 })
  await open("purchase-ticket", { purchaseId: 15 }, dashboard)
  // The second request replaced the viewer of 12, which told the till. This third one replaces the
  // first viewer of 15, so the dashboard hears of 15 once, and the viewer now open has reported
  // nothing yet.
  await open("purchase-ticket", { purchaseId: 15 }, dashboard)
  expect(openRoutes()).toEqual(["/purchase-ticket-window?purchaseId=15", "/dashboard", "/pos"])
  expect(till.told).toEqual([["purchase-ticket:closed", { purchaseId: 12 }]])
  expect(dashboard.told).toEqual([["purchase-ticket:closed", { purchaseId: 15 }]])
})

test("a purchase history hands a product to its till while that is open", async () => {
  const history = await open("purchase-history", { customerId: 4 })
  const hand = (payload: object) => send(history, "purchase-history:configure-product", payload)
  // The first has no usable price. In the second, 1.5 is not a whole id and the name is blank, so
  // nothing identifies the product.
  for (const bad of [
    { productId: 1, price: 0 },
    { productId: 1.5, productName: "  ", price: 900 },
  ])
    expect(await hand(bad)).toEqual({ success: false, message: "Producto inválido" })

  till.isMinimized = true
  // A name is enough without an id. It is cut from 400 characters to 300, and the price "900"
  // arrives as a number.
  await hand({ productName: "a".repeat(400), price: "900" })
  expect(till.told).toEqual([
    ["purchase-history:configure-in-app", { productId: null, productName: "a".repeat(300), price: 900 }],
  ])
  // The hand-over brings the minimized till back up and leaves the history open for the next
  // product.
  expect([till.isMinimized, history.isDestroyed]).toEqual([false, false])

  await till.close()
  expect(await hand({ productId: 1, price: 900 })).toEqual({
    success: false,
    message: "El POS ya no está abierto",
  })
})

test("a restaurant till takes no product from a purchase history", async () => {
  const { route } = await open("purchase-history", { customerId: 4 }, openOn("/pos-restaurant"))
  expect(route).not.toContain("canConfigure")
})

test("the kitchen's board is reused, and a lender has none", async () => {
  const openBoard = () => askFrom(till, "comandas:open-window")
  // The array's elements are awaited in order, so the second request finds the board made by the
  // first.
  expect([await openBoard(), await openBoard()]).toMatchObject([{ reused: false }, { reused: true }])
  await getWindows()[0]!.close()
  expect(await openBoard()).toEqual({ success: true, reused: false })
  setActivePosMode("lender")
  // The board is still open here, but the mode is checked before any reuse.
  expect(await openBoard()).toEqual({ success: false, message: "Comandas no disponible para prestamistas" })
})

test("detached views close with the dashboard", async () => {
  const dashboard = createDashboardWindow()
  await open("sale-ticket", { saleId: 7 })
  await open("product-form", {})
  await dashboard.close()
  // The views are closed by a listener on the dashboard's closed event, so they get a turn of the
  // event loop before the list is read.
  await nextTurn()
  expect(openRoutes()).toEqual(["/pos"])
})

test("tills open on what they are to load", () => {
  createPosWindow(17)
  createPosWindow(undefined, 3)
  createRestaurantPosWindow()
  expect(openRoutes()).toEqual(["/pos-restaurant", "/pos?agentOrder=3", "/pos?editTicket=17", "/pos"])
})
