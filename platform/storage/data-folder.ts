import { accessSync, constants, mkdirSync } from "node:fs"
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

/** What keeps this user from working in the data folder, for the person who starts the application. */
export function findDataFolderFault(): string | undefined {
  try {
    accessSync(getDataFolder(), constants.W_OK | constants.X_OK)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "ENOSPC"
      ? "El disco está lleno: libera espacio y vuelve a intentarlo."
      : `No se puede escribir en la carpeta de datos, ${chooseDataFolder()}. Haz que sea de tu usuario y vuelve a intentarlo.`
  }
}
