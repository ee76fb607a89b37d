import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { createBroker, sessionBus } from "dbus-native"
import { afterAll, vi } from "vitest"

/** A message bus for the calling file alone, and a connection on which it plays the desktop's programs. */
export async function startDesktopSession() {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-bus-"))
  const address = await new Promise<string>((resolve) =>
    createBroker().listen({ socket: join(folder, "bus") }, (_error, value) => resolve(value)),
  )
  vi.stubEnv("DBUS_SESSION_BUS_ADDRESS", address)
  const desktop = sessionBus({ plainValues: true })
  afterAll(async () => {
    await desktop.close()
    rmSync(folder, { recursive: true })
  })
  return desktop
}
