/*
 * Checks through the bridge which route a delivery request opens and how the limit of five
 * behaves. Pretend windows stand in for real ones and the message box is a mock, so the refusal's
 * text can be read without a dialog.
 */
import { beforeEach, expect, test, vi } from "vitest"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { ask, askFrom } from "../../../tests/support/drivers/bridge.ts"
import { closeAll, getWindows, openRoutes } from "../../../tests/support/stand-ins/pretend-windows.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { registerDeliveryController } from "./delivery-windows.channels.ts"

vi.mock(
  "../../../platform/windows/window.ts",
  () => import("../../../tests/support/stand-ins/pretend-windows.ts"),
)
vi.mock("../../../platform/windows/message-box.ts", () => ({ showErrorBox: vi.fn(async () => {}) }))
useFreshDataFolder()
registerDeliveryController()

beforeEach(async () => {
  setAppMode("client")
  await closeAll()
})

const open = (wanted?: unknown) => ask("delivery:open-window", wanted as never)

// An id that is not plainly a number is dropped whole: "8&x=1#/dashboard" adds neither a parameter
// nor a fragment to the route.
test.each([
  [{ invoiceId: 8 }, "/delivery-entry?invoiceId=8"],
  [{ invoiceId: "8&x=1#/dashboard" }, "/delivery-entry"],
  [undefined, "/delivery-entry"],
])("%j opens %s", async (wanted, route) => {
  await open(wanted)
  expect(openRoutes()).toEqual([route])
})

test("five may be open at once, and one that closes makes room", async () => {
  // These five share one subject, yet each gets a window, because openOnce joins only a window
  // that is still loading.
  for (let count = 0; count < 5; count++) await open()
  expect(await open()).toEqual({ success: false, message: "Max windows reached" })
  expect(vi.mocked(showErrorBox).mock.lastCall?.[1]).toContain("más de 5 ventanas de Domicilios")
  await askFrom(getWindows()[0]!, "delivery:close-window")
  // Five less the closed one, plus this one, makes five again.
  expect(await open()).toEqual({ success: true, windowCount: 5 })
})
