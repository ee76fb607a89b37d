import { mkdirSync } from "node:fs"
import { homedir } from "node:os"
import { join, resolve } from "node:path"

/** Where this user's settings, secrets, database and backups live. Local to the machine, never roaming. */
function chooseDataFolder(): string {
  const { TENDALIX_DATA_FOLDER, LOCALAPPDATA, XDG_DATA_HOME } = process.env
  if (TENDALIX_DATA_FOLDER) return resolve(TENDALIX_DATA_FOLDER)
  switch (process.platform) {
    case "win32":
      return join(LOCALAPPDATA || join(homedir(), "AppData", "Local"), "Tendalix")
    case "darwin":
      return join(homedir(), "Library", "Application Support", "Tendalix")
    default:
      return join(XDG_DATA_HOME || join(homedir(), ".local", "share"), "tendalix")
  }
}

/**
 * The per-user data folder, created when missing. `TENDALIX_DATA_FOLDER` moves it, so that tests and second
 * copies of the application run beside each other.
 */
export function getDataFolder(): string {
  const folder = chooseDataFolder()
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  return folder
}
