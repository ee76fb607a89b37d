import { EventEmitter } from "node:events"
import { expect, test } from "vitest"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { setAppMode } from "../../service-access/machine/machine-settings.ts"
import { changeInCloud } from "./cloud-changes.ts"

useFreshDataFolder()

test("a change arrives though its window closes at once", async () => {
  const cloud = await startLanServer(() => [200, { success: true }])
  process.env.TENDALIX_CLOUD_API_URL = cloud.url
  setAppMode("cloud")
  // A bare emitter will do as the window: without `inPieces` nothing is sent to it.
  const window = new EventEmitter() as AppWindow
  const body = { amount: 5000 }
  const answer = changeInCloud({ id: "1", method: "POST", path: "/expenses", body }, window)
  // The answer is still pending here, so an abort tied to this event would turn it into null.
  window.emit("closed")
  expect(await answer).toMatchObject({ status: 200 })
  expect(cloud.heard).toMatchObject([{ what: "POST /expenses", body }])
})
