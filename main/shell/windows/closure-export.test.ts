/*
 * Exports a day's closure through real test windows and checks the saved file and the answer for
 * each way that an export can end. The served page reports readiness for one day only, which gives
 * the tests one export that finishes and one that waits until it is closed or times out. Only the
 * save dialog is fully replaced; printing and window opening are spied on and still run.
 */
import { readFileSync } from "node:fs"
import { homedir } from "node:os"
import { join } from "node:path"
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest"
import { encode } from "../../../bridge/wire.ts"
import { showSaveDialog } from "../../../platform/file-dialogs.ts"
import { printToPdf } from "../../../platform/printing/page-printing.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { startTestWindows } from "../../../tests/support/drivers/windows.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"
import { windowBridge } from "../../service-access/bridge/channels.ts"
import { registerReportController } from "../reports.channels.ts"
import { openAppWindow } from "./app-windows.ts"
import { createPdfDailyClosureWindow } from "./closure-export.ts"

vi.mock("../../../platform/file-dialogs.ts", () => ({ showSaveDialog: vi.fn() }))
vi.mock("../../../platform/printing/page-printing.ts", { spy: true })
vi.mock("./app-windows.ts", { spy: true })

/**
 * The page compares its route with the first day, so an export for the second never hears that it
 * is ready.
 */
const [DAY, NEVER_READY] = ["2024-05-31", "2024-01-01"]
const PAGE = `<h1>Resumen</h1>
<script>if (location.hash === "#/print/daily-closure-pdf?date=${DAY}") api.print.ready()</script>`

let stopWindows: () => Promise<void>
beforeAll(async () => {
  stopWindows = await startTestWindows({ "/": PAGE })
  registerReportController()
  setCurrentUser({ user_id: 1, name: "Ana", lastname: "", full_name: "Ana", type: "owner", account: "user" })
})
afterAll(() => stopWindows())

/**
 * The spy keeps what each call returned, which gives the tests the hidden windows that the export
 * never hands out.
 */
const opened = () => vi.mocked(openAppWindow).mock.results.map(({ value }) => value as AppWindow)
// After each test no export window may be left open. The check has to come before the mocks are
// cleared, because the list of windows is read from their results.
afterEach(() => {
  vi.useRealTimers()
  expect(opened().filter((window) => !window.isDestroyed)).toEqual([])
  vi.clearAllMocks()
})

test("the page is saved as a Letter PDF where the user says; an export that was still loading ends", async () => {
  const filePath = join(getDataFolder(), "cierre.pdf")
  vi.mocked(showSaveDialog).mockResolvedValue(filePath)
  // Both start together: the second export closes the window of the first, which ends with a
  // message and never reaches the dialog.
  expect(
    await Promise.all([NEVER_READY, DAY].map((day) => ask("offline:download-daily-closure", day))),
  ).toEqual([
    { success: false, message: "Ventana cerrada antes de generar el PDF" },
    { success: true, filePath },
  ])
  // A Letter page is 8.5 by 11 inches, which at 72 points an inch gives 612 by 792.
  expect(readFileSync(filePath, "latin1")).toMatch(/^%PDF-.*\/MediaBox \[0 0 612 792\]/s)
  expect(showSaveDialog).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ defaultPath: join(homedir(), "Downloads", "resumen-del-dia-2024-05-31.pdf") }),
  )
})

test("an export whose page goes while it is printed says so in our words", async () => {
  vi.mocked(showSaveDialog).mockResolvedValue(null)
  const printing = Promise.withResolvers<void>()
  // Replaces one print only: it reports that printing has begun, waits until its window closes,
  // and then fails with a text like the browser's. The second export prints for real.
  vi.mocked(printToPdf).mockImplementationOnce(async (window) => {
    const closed = new Promise<void>((resolve) => window.once("closed", resolve))
    printing.resolve()
    await closed
    throw new Error("Target closed")
  })
  const first = createPdfDailyClosureWindow(DAY)
  // The second export may start only now; earlier, it would close the first while loading and the
  // case of a page lost in printing would not be met.
  await printing.promise
  expect(await Promise.all([first, createPdfDailyClosureWindow(DAY)])).toEqual([
    { success: false, message: "Ventana cerrada antes de generar el PDF" },
    { success: false, canceled: true },
  ])
})

// A cancelled dialog is no error and carries no message, while a path that cannot be written
// returns the file system's own text.
test.each([
  [null, { success: false, canceled: true }],
  ["/no/such/folder/cierre.pdf", { success: false, message: expect.stringContaining("/no/such/folder") }],
])("with %s from the dialog nothing is saved", async (chosen, result) => {
  vi.mocked(showSaveDialog).mockResolvedValue(chosen)
  expect(await ask("offline:download-daily-closure", DAY)).toEqual(result)
})

test("another window's word is not heard, and the wait for its own has an end", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] })
  const exporting = createPdfDailyClosureWindow(NEVER_READY)
  // The sender is an object other than the export's window, so its ready message must not end the
  // wait.
  windowBridge.onMessage({} as AppWindow, encode({ kind: "message", channel: "print:ready", values: [] }))
  // Exactly the ready timeout. The export sets that timer before its first await, so the fake
  // clock already holds it here.
  vi.advanceTimersByTime(120_000)
  vi.useRealTimers()
  expect(await exporting).toEqual({ success: false, message: "No se pudo generar el PDF" })
})

// The date would become part of a route and a file name, so the text is refused before a window
// opens. The expected error log is silenced once.
test("what is no day opens nothing", async () => {
  vi.spyOn(console, "error").mockReturnValueOnce()
  expect(await ask("offline:download-daily-closure", "../../.profile")).toEqual({
    success: false,
    message: "Formato de fecha inválido (YYYY-MM-DD)",
  })
  expect(opened()).toEqual([])
})
