/*
 * Sends requests to the printer channels as a window would, and compares the replies, the stored
 * settings and what reaches a test printer or print queue. The windows, the channels and the
 * acting user are set up once for all tests, while the thermal printer's setting is cleared before
 * each. The selected page printer is not cleared, so a test that depends on it sets it first.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest"
import type { ThermalPrinterConfig } from "../../common/printing/printers.ts"
import { setSetting } from "../../platform/storage/settings-store.ts"
import { PAGE_ORIGIN } from "../../platform/windows/browser.ts"
import { createWindow } from "../../platform/windows/window.ts"
import { ask } from "../../tests/support/drivers/bridge.ts"
import { startTestWindows } from "../../tests/support/drivers/windows.ts"
import { installPrintQueues, paperOf, startPrinter } from "../../tests/support/stand-ins/printer.ts"
import { setCurrentUser } from "../identity/acting-user.ts"
import { printDocument } from "./print-document.ts"
import { registerPrinterController } from "./printer.channels.ts"
import { buildTestHtml } from "./test-pages.ts"

const NETWORK = { mode: "network", brand: "epson", ip: "192.168.0.9", port: 9100 } as const
const USB = { mode: "usb", brand: "epson", printerName: null } as const

/**
 * The cast lets wrong shapes past the compiler, since their refusal is part of what is tested.
 */
const save = (config: unknown) => ask("thermal-printer:set-config", config as ThermalPrinterConfig)
const saved = async () => (await ask("thermal-printer:get-config")).payload

let stopWindows: () => Promise<void>
beforeAll(async () => {
  stopWindows = await startTestWindows({ "/": "<title>Ajustes</title>" })
  registerPrinterController()
  // Someone with access to the settings must be acting before the first request, which is already
  // the clearing in beforeEach.
  setCurrentUser({ user_id: 1, name: "Ana", lastname: "", full_name: "Ana", type: "owner", account: "user" })
})
afterAll(() => stopWindows())
beforeEach(() => ask("thermal-printer:clear-config").then(() => {}))

describe("the thermal printer's setting", () => {
  test.each([
    [{ ...NETWORK, brand: " Epson ", ip: " 192.168.000.009 ", port: "9100", extra: 1 }, NETWORK],
    [{ ...NETWORK, mode: "usb", printerName: "  " }, USB],
    [
      { mode: "usb", brand: "STAR", printerName: " Caja " },
      { mode: "usb", brand: "star", printerName: "Caja" },
    ],
  ])("is saved tidy: %j", async (given, kept) => {
    expect(await save(given)).toEqual({ success: true })
    expect(await saved()).toEqual(kept)
  })

  // The second case is wrong in both brand and mode, and the reply names the brand, which is
  // checked first. "USB" is refused because the mode, unlike the brand, is compared as it is
  // written.
  test.each<[unknown, string]>([
    [null, "La configuración debe ser un objeto."],
    [{ ...NETWORK, brand: "zebra", mode: "x" }, "Marca inválida. Valores permitidos: epson, star."],
    [{ ...USB, mode: "USB" }, "Modo inválido. Valores permitidos: usb, network."],
    [{ ...NETWORK, ip: "192.168.0" }, "IP inválida. Formato esperado: 192.168.0.100"],
    ...[0, 9100.5, 65536, undefined].map((port): [unknown, string] => [
      { ...NETWORK, port },
      "Puerto inválido. Debe estar entre 1 y 65535.",
    ]),
  ])("is refused, and the saved one stays: %j", async (given, message) => {
    // Something must be stored beforehand, or the last line couldn't show that the refusal left it
    // alone.
    await save(USB)
    expect(await save(given)).toEqual({ success: false, message })
    expect(await saved()).toEqual(USB)
  })

  // The first case has no mode, but its address makes it a network printer on port 9100, and
  // "STAR" in capitals reads as epson.
  test.each([
    [{ ip: "192.168.0.9", brand: "STAR" }, NETWORK],
    [{ mode: "bluetooth", ip: "192.168.0.9" }, null],
    ["192.168.0.9", null],
  ])("is read from what an older version stored: %j", async (stored, read) => {
    // Straight into the store, because the channel would refuse or tidy these values.
    setSetting("thermal_printer", stored)
    expect(await saved()).toEqual(read)
  })
})

describe("the thermal test page", () => {
  test("prints on the setting that it is given, and saves nothing", async () => {
    const printer = await startPrinter()
    expect(await ask("thermal-printer:test", printer.config)).toEqual({ success: true })
    expect(paperOf(await printer.nextJob())).toEqual([
      "PRUEBA DE IMPRESION",
      "",
      "Marca: epson",
      "Conexion: Red (TCP/IP)",
      "IP:    127.0.0.1",
      `Puerto: ${printer.config.port}`,
      expect.stringMatching(/^Fecha: \d+\/\d+\/\d{4}, [\d:]+ [ap]\. m\.$/),
      "-".repeat(48),
      "Tendalix",
    ])
    // The setting above was passed along and not saved, so a request without one finds nothing.
    expect(await ask("thermal-printer:test")).toEqual({
      success: false,
      message: "No hay configuración de impresora térmica guardada.",
    })
  })

  test("speaks the commands of a Star printer to one", async () => {
    const printer = await startPrinter()
    // Saved first and then tested without a value, so this print takes its setting from the store.
    await save({ ...printer.config, brand: "star" })
    await ask("thermal-printer:test")
    const commands = (await printer.nextJob()).toString("hex")
    // The page of its accents, and the cut.
    expect(commands).toMatch(/^1b1d7404.*1b64021b40$/)
  })

  test("goes raw through the named queue or the default one, and a refusal gives the queue's reason", async () => {
    const queues = installPrintQueues()
    await ask("thermal-printer:test", { ...USB, printerName: "Caja/1" })
    // Raw, because the bytes are printer commands already and the queue must not convert them. The
    // slash in the name arrives unchanged.
    expect(queues.lastJob().values).toBe("-t Tendalix -d Caja/1 -o raw")
    await ask("thermal-printer:test", USB)
    // Without a configured name, the default queue is looked up and then named to lp.
    expect(queues.lastJob().values).toContain("-d Oficina")
    expect(paperOf(queues.lastJob().bytes)).toContain("Impresora: Por defecto del SO")
    expect(await ask("thermal-printer:test", { ...USB, printerName: "Rota" })).toEqual({
      success: false,
      message: "lp: no existe",
    })
  })
})

test("a printer that can't be set up says why, and works once the cause is gone", async () => {
  const print = (config: ThermalPrinterConfig) =>
    printDocument(config, "Error", (printer) => printer.println("Hola"))
  // With no printing commands on the PATH, the system's queues can't be asked.
  vi.stubEnv("PATH", "/nowhere")
  expect(await print(USB)).toMatchObject({
    message: expect.stringMatching(
      /^No se pudo inicializar la impresora: El módulo de impresión USB no está disponible\./,
    ),
  })
  // The same process tries again, so the earlier failure must not be remembered.
  vi.unstubAllEnvs()
  installPrintQueues()
  expect(await print(USB)).toEqual({ success: true })
  // An empty address fails while the printer is being set up, before any connection, hence the
  // same heading as above.
  expect(await print({ ...NETWORK, ip: "" })).toMatchObject({
    message: 'No se pudo inicializar la impresora: La dirección ":9100" no es válida.',
  })
})

describe("the system's printers", () => {
  test("are listed while a window is open", async () => {
    installPrintQueues()
    // This has to come before createWindow, as the refusal depends on no window being open yet.
    expect(await ask("printer:list")).toEqual({ success: false, message: "No hay ventana activa" })
    await createWindow({ url: `${PAGE_ORIGIN}/`, width: 600, height: 400 }).opened
    expect((await ask("printer:list")).payload).toEqual([
      { name: "Caja/1", displayName: "Epson de la caja", isDefault: false, status: "idle" },
      { name: "Oficina", displayName: "Oficina", isDefault: true, status: "disabled" },
    ])
  })

  test("print a test page on the selected one, or on the one that is named", async () => {
    const queues = installPrintQueues()
    expect(await ask("printer:set-selected", 7 as never)).toMatchObject({ success: false })
    await ask("printer:set-selected", " Caja/1 ")
    expect(await ask("printer:test")).toEqual({ success: true })
    expect(queues.lastJob().values).toBe("-t Tendalix -d Caja/1 -o media=Custom.80x297mm")
    expect(queues.lastJob().bytes.toString("latin1")).toContain("/Title (Prueba de impresion Tendalix)")
    // Null is not the same as no name: it asks for the default printer although "Caja/1" is still
    // selected, and lp gets no -d.
    await ask("printer:test", null)
    expect(queues.lastJob().values).not.toContain("-d")
    expect(await ask("printer:test", "Rota")).toEqual({ success: false, message: "lp: no existe" })
    // The given text lands in a page, so markup in it must not come through as markup.
    expect(buildTestHtml("<script>")).not.toContain("<script>")
  })
})
