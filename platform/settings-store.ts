import { readFileSync, renameSync } from "node:fs"
import { join } from "node:path"
import { writePrivateFile } from "./atomic-file.ts"
import { getDataFolder } from "./data-folder.ts"

type Settings = Map<string, unknown>

const settingsFile = () => join(getDataFolder(), "settings.json")

function parseSettings(text: string): Settings | undefined {
  try {
    const value: unknown = JSON.parse(text)
    if (value && typeof value === "object" && !Array.isArray(value)) return new Map(Object.entries(value))
  } catch {
    // Not JSON: the caller keeps the damaged file aside.
  }
  return undefined
}

/** Only a missing file counts as empty: after any other failure the next write would wipe what could not be read. */
function readSettings(): Settings {
  const path = settingsFile()
  let text: string
  try {
    text = readFileSync(path, "utf8")
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return new Map()
    throw error
  }
  const settings = parseSettings(text)
  if (settings) return settings
  const aside = join(getDataFolder(), `settings.damaged-${Date.now()}.json`)
  renameSync(path, aside)
  console.error(`[settings] El archivo de ajustes estaba dañado; se guardó como ${aside}`)
  return new Map()
}

const writeSettings = (settings: Settings) =>
  writePrivateFile(settingsFile(), `${JSON.stringify(Object.fromEntries(settings), null, 2)}\n`)

/** The stored value, or undefined. It comes from a file that people can edit: check its shape before use. */
export const getSetting = (key: string): unknown => readSettings().get(key)

/** The stored value when it is a non-empty text. */
export function getTextSetting(key: string): string | undefined {
  const value = getSetting(key)
  return typeof value === "string" && value !== "" ? value : undefined
}

/** Stores any value that JSON can carry. */
export function setSetting(key: string, value: unknown): void {
  writeSettings(readSettings().set(key, value))
}

export function removeSetting(key: string): void {
  const settings = readSettings()
  if (settings.delete(key)) writeSettings(settings)
}
