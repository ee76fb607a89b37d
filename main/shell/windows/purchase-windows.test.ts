/*
 * Checks through the bridge which routes purchase windows open on, how they are counted and who is
 * refused. The pretend windows let a test set isLoading by hand, which decides whether a repeated
 * request joins a window or opens another.
 */
import { beforeEach, expect, test, vi } from "vitest"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { ask, askFrom } from "../../../tests/support/drivers/bridge.ts"
import { closeAll, getWindows, openRoutes } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { setActivePosMode } from "./active-pos-mode.ts"
import { closeAllChildWindows } from "./child-window-registry.ts"
import { registerPurchaseWindowChannels } from "./purchase-windows.channels.ts"

vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
vi.mock("../../../platform/windows/message-box.ts", () => ({ showErrorBox: vi.fn(async () => {}) }))
useFreshDataFolder()
registerPurchaseWindowChannels()

beforeEach(async () => {
  setAppMode("client")
  // A lender is refused before anything opens, so the mode that the lender test sets must not
  // reach another test.
  setActivePosMode("retail")
  await closeAll()
})

const open = (wanted?: unknown) => ask("purchase:open-window", wanted as never)

// A purchase id goes into the path and the supplier is then left out; without one, the supplier
// becomes a query. Ids holding other text are dropped.
test.each([
  [{ purchaseId: 8, supplierId: 3 }, "/purchase/8"],
  [{ supplierId: 3 }, "/purchase?supplierId=3"],
  [{ purchaseId: "../settings", supplierId: "3&x=1" }, "/purchase"],
  [undefined, "/purchase"],
])("%j opens %s", async (wanted, route) => {
  await open(wanted)
  expect(openRoutes()).toEqual([route])
})

test("five may be open at once, and they close with the dashboard", async () => {
  for (let count = 0; count < 5; count++) await open()
  expect(await open()).toEqual({ success: false, message: "Max windows reached" })
  expect(vi.mocked(showErrorBox).mock.lastCall?.[1]).toContain("más de 5 ventanas de Compras")
  await askFrom(getWindows()[0]!, "purchase:close-window")
  expect(await open()).toEqual({ success: true, windowCount: 5 })
  await closeAllChildWindows()
  // Closing from outside also frees the places, since each window's closed event takes it out of
  // the count.
  expect(await ask("purchase:get-window-count")).toEqual({ count: 0, max: 5 })
})

test("a double press opens one window, and another supplier one of its own", async () => {
  await open()
  getWindows()[0]!.isLoading = true
  await open({ supplierId: 3 })
  // The supplier's window is newer, but the empty request matches the older one by subject and
  // joins it, so the count stays at two.
  expect(await open()).toEqual({ success: true, windowCount: 2 })
  expect(openRoutes()).toEqual(["/purchase", "/purchase?supplierId=3"])
  // Once loaded, the same subject no longer holds a request back.
  getWindows()[0]!.isLoading = false
  await open()
  expect(openRoutes()).toEqual(["/purchase", "/purchase", "/purchase?supplierId=3"])
})

test("a lender buys nothing", async () => {
  setActivePosMode("lender")
  expect(await open()).toEqual({ success: false, message: "Compras no disponible para prestamistas" })
})
