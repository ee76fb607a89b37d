/*
 * Describes what a window asks of the machine and the program around it: links, updates,
 * notifications, dialogs, theme and stored preferences. Requests fetch the present state and
 * events report later changes, so a window that shows the updater or the theme needs both. Routes
 * reach it by event, or through `consumePending` for one that was waiting, with null when there is
 * none.
 */
import type { ColorMode, RuntimeModeInfo } from "../../common/machine/app-mode.ts"
import type { SystemInfo } from "../../common/machine/connection.ts"
import type { MessageBoxOptions, MessageBoxType } from "../../common/machine/message-box.ts"
import type { SystemNotification } from "../../common/machine/system-notification.ts"
import type { UpdaterStatus } from "../../common/machine/updater-status.ts"
import { type ActionReply, event, request, takes } from "../lines.ts"

/**
 * `userPrefs.set` accepts numbers and booleans but `get` is typed to give text or null, so a
 * caller who stores 5 has to convert it after reading. The second value of `confirm` is the title,
 * while that of `alert` is the type and its title comes third. `theme.get` wraps the mode in a
 * payload; `set` and `onChanged` carry it bare.
 */
export const machineMethods = {
  deepLink: {
    onNavigate: event("deep-link:navigate", takes<(route: string) => void>),
    consumePending: request("deep-link:consume-pending", takes<() => string | null>),
  },

  updater: {
    getAppVersion: request("app:get-version", takes<() => string>),
    getState: request("updater:get-state", takes<() => UpdaterStatus>),
    quitAndInstall: request("updater:quit-and-install", takes<() => void>),
    checkNow: request("updater:check-now", takes<() => void>),
    isSupported: request("updater:is-supported", takes<() => boolean>),
    download: request("updater:download", takes<() => void>),
    onStatus: event("updater:status", takes<(status: UpdaterStatus) => void>),
  },

  notifications: {
    show: request("notifications:show", takes<(notification: SystemNotification) => { shown: boolean }>),
    setBadge: request("notifications:set-badge", takes<(count: number) => boolean>),
    onNavigate: event("notifications:navigate", takes<(route: string) => void>),
  },

  dialog: {
    show: request(
      "dialog:show",
      takes<(options: MessageBoxOptions) => { response: number; checkboxChecked: boolean }>,
    ),
    confirm: request("dialog:confirm", takes<(message: string, title?: string) => boolean>),
    alert: request("dialog:alert", takes<(message: string, type?: MessageBoxType, title?: string) => void>),
  },

  app: {
    getSystemInfo: request("app:get-system-info", takes<() => SystemInfo>),
    getRuntimeMode: request("app:get-runtime-mode", takes<() => RuntimeModeInfo>),
  },

  theme: {
    get: request("theme:get", takes<() => { success: boolean; payload: { color_mode: ColorMode } }>),
    set: request("theme:set", takes<(mode: ColorMode) => ActionReply>),
    onChanged: event("theme:changed", takes<(mode: ColorMode) => void>),
  },

  userPrefs: {
    get: request("user-prefs:get", takes<(key: string) => string | null>),
    set: request("user-prefs:set", takes<(key: string, value: string | number | boolean) => void>),
  },
}

/**
 * The reply type is the literal `false`, so the compiler treats a branch for true as unreachable.
 */
export const machineRawChannels = [request("api:is-offline", takes<() => false>)]
