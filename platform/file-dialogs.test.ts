/*
 * Takes both Linux routes of the dialogs in turn: first zenity, while nobody on the session bus
 * owns the portal's name, then a portal that the second test exports itself. The order counts,
 * because that name is not given back, so later questions would go to the portal and leave the
 * queued zenity answers unused. Both tests ask with the same invoice filter; a default path is
 * what turns the question into a save.
 */
import { defineInterface } from "dbus-native"
import { describe, expect, test, vi } from "vitest"
import { startDesktopSession } from "../tests/support/stand-ins/desktop-session.ts"
import { showOpenDialog, showSaveDialog } from "./file-dialogs.ts"
import { CommandError, runCommand } from "./system/child-process.ts"
import { getSessionBus } from "./system/session-bus.ts"

// Replaces just runCommand and keeps the rest of the module real, so the errors queued below are
// instances of the same CommandError that askZenity checks for.
vi.mock("./system/child-process.ts", async (original) => ({ ...(await original()), runCommand: vi.fn() }))
vi.stubEnv("DISPLAY", ":0")
const desktop = await startDesktopSession()

const invoice = { title: "Abrir factura", filters: [{ name: "Factura", extensions: ["xml"] }] }
const summary = { ...invoice, defaultPath: "/descargas/día 1.xml" }

describe.runIf(process.platform === "linux")("on Linux", () => {
  test("without a portal, zenity asks; without that too, the machine says what it lacks", async () => {
    // One answer for each dialog below, in order: a path whose line break must go, exit code 1
    // that reads as a cancel, and a missing program that must become NOT_SUPPORTED.
    vi.mocked(runCommand)
      .mockResolvedValueOnce({ stdout: "/facturas/a b.xml\n", stderr: "" })
      .mockRejectedValueOnce(new CommandError("", { exitCode: 1 }))
      .mockRejectedValueOnce(new CommandError("", { missing: true }))
    expect(await showSaveDialog(summary)).toBe("/facturas/a b.xml")
    expect(vi.mocked(runCommand).mock.lastCall![1]).toEqual(
      expect.arrayContaining([
        "--save",
        "--filename=/descargas/día 1.xml",
        "--file-filter=Factura | *.xml *.XML",
      ]),
    )
    expect(await showOpenDialog(invoice)).toBeNull()
    await expect(showOpenDialog(invoice)).rejects.toMatchObject({ code: "NOT_SUPPORTED" })
  })

  test("the desktop's portal gets title, filters and proposal, and answers a path or a cancel", async () => {
    const asked: object[] = []
    const method = (outcome: number, uris: string[]) => ({
      in: { parent: "s", title: "s", options: "a{sv}" },
      out: { handle: "o" },
      handler: ({ title, options }: { title: string; options: { handle_token: string } }) => {
        asked.push({ title, ...options })
        // Rebuilds the request path from the caller's bus name as askPortal does, so ":1.7"
        // becomes "1_7"; any difference would leave the dialog waiting.
        const sender = getSessionBus()!.name!.slice(1).replaceAll(".", "_")
        const request = `/org/freedesktop/portal/desktop/request/${sender}/${options.handle_token}`
        const response = [outcome, uris.length ? [["uris", ["as", uris]]] : []]
        // The answer leaves before the call itself returns, so this passes only if the listener is
        // in place before the portal is called.
        desktop.sendSignal(request, "org.freedesktop.portal.Request", "Response", "ua{sv}", response)
        return request
      },
    })
    const methods = { OpenFile: method(0, ["file:///facturas/a%20b.xml"]), SaveFile: method(1, []) }
    const chooser = defineInterface({ name: "org.freedesktop.portal.FileChooser", methods })
    await desktop.export("/org/freedesktop/portal/desktop", chooser)
    await desktop.ownName("org.freedesktop.portal.Desktop")

    expect(await showOpenDialog(invoice)).toBe("/facturas/a b.xml")
    expect(await showSaveDialog(summary)).toBeNull()
    expect(asked).toMatchObject([
      {
        title: "Abrir factura",
        filters: [
          [
            "Factura",
            [
              [0, "*.xml"],
              [0, "*.XML"],
            ],
          ],
        ],
      },
      { current_name: "día 1.xml", current_folder: Buffer.from("/descargas\0") },
    ])
  })
})
