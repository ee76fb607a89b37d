/*
 * Starts a private message bus on a socket in a temporary folder, points the environment at it and
 * returns a connection. On that connection a test can put up a file chooser that answers at once
 * with a given path.
 */
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { pathToFileURL } from "node:url"
import { createBroker, defineInterface, type HandlerContext, sessionBus } from "dbus-native"
import { afterAll, vi } from "vitest"

/** A message bus for the calling file alone, and a connection on which it plays the desktop's programs. */
export async function startDesktopSession() {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-bus-"))
  const address = await new Promise<string>((resolve) =>
    createBroker().listen({ socket: join(folder, "bus") }, (_error, value) => resolve(value)),
  )
  // Set before the next line, because sessionBus looks up its address here.
  vi.stubEnv("DBUS_SESSION_BUS_ADDRESS", address)
  const desktop = sessionBus({ plainValues: true })
  afterAll(async () => {
    await desktop.close()
    rmSync(folder, { recursive: true })
  })
  return desktop
}

/** From now on the person at this desktop saves every file at this path. */
export async function saveFilesAs(
  desktop: Awaited<ReturnType<typeof startDesktopSession>>,
  path: string,
): Promise<void> {
  const SaveFile = {
    in: { parent: "s", title: "s", options: "a{sv}" },
    out: { handle: "o" },
    handler: ({ options }: { options: { handle_token: string } }, { sender }: HandlerContext) => {
      // The sender ":1.42" becomes "1_42", which an object path may contain.
      const caller = sender!.slice(1).replaceAll(".", "_")
      const request = `/org/freedesktop/portal/desktop/request/${caller}/${options.handle_token}`
      const response = [0, [["uris", ["as", [pathToFileURL(path).href]]]]]
      // Sent before the handle is returned, so the caller must already listen at this path, which
      // it can work out from its bus name and token.
      desktop.sendSignal(request, "org.freedesktop.portal.Request", "Response", "ua{sv}", response)
      return request
    },
  }
  const chooser = defineInterface({ name: "org.freedesktop.portal.FileChooser", methods: { SaveFile } })
  // Exported first, so that the chooser is there once the name appears on the bus.
  await desktop.export("/org/freedesktop/portal/desktop", chooser)
  await desktop.ownName("org.freedesktop.portal.Desktop")
}
