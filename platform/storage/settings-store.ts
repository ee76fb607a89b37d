import { join } from "node:path"
import { readPrivateJson, writePrivateFile } from "./atomic-file.ts"
import { getDataFolder } from "./data-folder.ts"

type Settings = Map<string, unknown>

const settingsFile = () => join(getDataFolder(), "settings.json")

const isRecord = (value: unknown) => typeof value === "object" && value !== null && !Array.isArray(value)

const readSettings = (): Settings => new Map(Object.entries(readPrivateJson(settingsFile(), isRecord) ?? {}))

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
