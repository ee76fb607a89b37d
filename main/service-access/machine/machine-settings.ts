import { APP_MODES, type AppMode, type ColorMode } from "../../../common/machine/app-mode.ts"
import {
  getSetting,
  getTextSetting,
  removeSetting,
  setSetting,
} from "../../../platform/storage/settings-store.ts"
import { SERVER_CONFIG } from "./server-config.ts"

const MODE = "app_mode"
const SERVER_URL = "server_url"
const COLOR_MODE = "color_mode"
/** Screens choose the keys of their preferences; the prefix keeps them away from the token and the mode. */
const userPref = (key: string) => `user_pref:${key}`

export const isValidAppMode = (value: unknown): value is AppMode =>
  (APP_MODES as readonly unknown[]).includes(value)

export function getAppMode(): AppMode | null {
  const mode = getSetting(MODE)
  return isValidAppMode(mode) ? mode : null
}
/** A client or cloud till: it has no database, and another server does its work. */
export function isRemoteMode(): boolean {
  const mode = getAppMode()
  return mode === "client" || mode === "cloud"
}
export const setAppMode = (mode: AppMode): void => setSetting(MODE, mode)
export const clearAppMode = (): void => removeSetting(MODE)

/** The LAN server that a client till works against. */
export const getServerUrl = (): string | null => getTextSetting(SERVER_URL) ?? null
export const setServerUrl = (url: string): void => setSetting(SERVER_URL, url)

/** Empty unless the environment or a settings file names a cloud service; then nothing offers the cloud. */
export const getCloudApiUrl = (): string => (process.env.TENDALIX_CLOUD_API_URL ?? "").replace(/\/+$/, "")

/** The REST API that serves the current mode; none for a client till whose LAN server was not chosen yet. */
export function getEffectiveApiUrl(): string | null {
  switch (getAppMode()) {
    case "cloud":
      return getCloudApiUrl()
    case "client":
      return getServerUrl()
    default:
      return `http://127.0.0.1:${SERVER_CONFIG.port}`
  }
}

export const getColorMode = (): ColorMode => (getSetting(COLOR_MODE) === "dark" ? "dark" : "white")
export const setColorMode = (mode: ColorMode): void => setSetting(COLOR_MODE, mode)

export function getUserPref(key: string): string | null {
  const value = getSetting(userPref(key))
  return typeof value === "string" ? value : null
}
export const setUserPref = (key: string, value: string): void => setSetting(userPref(key), value)
