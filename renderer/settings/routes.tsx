import type { AreaRoutes, AreaSettingsTabs } from "../shell/routing/area-routes.ts"

const roleEditor = () => import("./roles/role-editor.tsx").then((screens) => screens.RoleEditorPage)

export const routes: AreaRoutes = {
  "/dashboard/settings": () => import("./settings.tsx").then((screens) => screens.Settings),
  "/dashboard/employees": () => import("./employees/employees.tsx").then((screens) => screens.Employee),
  "/dashboard/employees/:id": () =>
    import("./employees/employee-detail.tsx").then((screens) => screens.EmployeeDetail),
  "/dashboard/roles": () => import("./roles/roles.tsx").then((screens) => screens.Roles),
  "/dashboard/roles/new": roleEditor,
  "/dashboard/roles/:id/edit": roleEditor,
}

export const settingsTabs: AreaSettingsTabs = {
  account: () => import("./account/my-account-tab.tsx").then((tabs) => tabs.MyAccountTab),
  company: () => import("./company/my-business-tab.tsx").then((tabs) => tabs.MyBusinessTab),
  network: () => import("./network/network-settings.tsx").then((tabs) => tabs.NetworkSettings),
  theme: () => import("./theme/theme-settings.tsx").then((tabs) => tabs.ThemeSettings),
  pos: () => import("./pos/pos-settings.tsx").then((tabs) => tabs.POSSettings),
  catalog: () => import("./web-catalogue/catalog-settings.tsx").then((tabs) => tabs.CatalogSettings),
  printer: () => import("./printer/printer-settings.tsx").then((tabs) => tabs.PrinterSettings),
  purchases: () => import("./purchases/purchases-settings.tsx").then((tabs) => tabs.PurchasesSettings),
  alerts: () => import("./alerts/alerts-settings.tsx").then((tabs) => tabs.AlertsSettings),
  backups: () => import("./backups/backup-tab.tsx").then((tabs) => tabs.BackupTab),
}
