import type { AreaRoutes, AreaSettingsTabs } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/dashboard/settings": () => import("./settings.tsx").then((screens) => screens.Settings),
}

export const settingsTabs: AreaSettingsTabs = {
  theme: () => import("./theme/theme-settings.tsx").then((tabs) => tabs.ThemeSettings),
  printer: () => import("./printer/printer-settings.tsx").then((tabs) => tabs.PrinterSettings),
  purchases: () => import("./purchases/purchases-settings.tsx").then((tabs) => tabs.PurchasesSettings),
}
