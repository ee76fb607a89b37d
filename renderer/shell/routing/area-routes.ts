import type { ComponentType } from "react"

/**
 * What each `renderer/<area>/routes.tsx` exports as `routes`: the whole path of a screen and how to load it,
 *
 *   "/dashboard/inventory": () => import("./inventory.tsx").then((screens) => screens.Inventory),
 *
 * A screen's code is loaded when its window shows it. Pages under "/dashboard" are drawn inside the dashboard's
 * frame.
 */
export type AreaRoutes = Record<`/${string}`, () => Promise<ComponentType>>

/**
 * What it may export as `hosts`: components that the dashboard's frame keeps mounted beside every page, such as
 * the one that takes a view back from its window. They are loaded once the frame stands.
 */
export type AreaHosts = (() => Promise<ComponentType>)[]

export type SettingsTab =
  | "account"
  | "company"
  | "network"
  | "theme"
  | "pos"
  | "purchases"
  | "catalog"
  | "printer"
  | "whatsapp"
  | "salesbot"
  | "alerts"
  | "backups"

/**
 * What it may export as `settingsTabs`: how to load the screen of a tab of the settings page,
 *
 *   printer: () => import("./printer/printer-settings.tsx").then((tabs) => tabs.PrinterSettings),
 *
 * Its name, its place and who sees it stand in `renderer/settings/tab-table.ts`.
 */
export type AreaSettingsTabs = { [Tab in SettingsTab]?: () => Promise<ComponentType> }
