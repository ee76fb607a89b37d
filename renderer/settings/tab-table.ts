/*
 * Holds the settings tabs in their groups and works out which of them a given user gets. Each tab
 * carries its own test, and `resolveSettingsNav` runs these tests against one `SettingsContext`,
 * then drops the groups left empty, so no heading stands alone. The order in the table is the
 * order of the result.
 */
import {
  Bell,
  Bot,
  Building2,
  Database,
  type LucideIcon,
  MessageCircle,
  Network,
  Palette,
  Printer,
  ShoppingCart,
  Store,
  Tags,
  UserRound,
} from "lucide-react"
import type { AppMode } from "../../common/machine/app-mode.ts"
import type { PermissionFlags } from "../shell/profile/permissions.ts"
import type { SettingsTab } from "../shell/routing/area-routes.ts"

/** What decides which settings there are for somebody. */
export interface SettingsContext
  extends Pick<PermissionFlags, "userType" | "isAdmin" | "isAdminLevel" | "canAccessSettings"> {
  /**
   * While this is undefined, the catalogue and backup tabs are hidden, since both compare it with
   * named modes.
   */
  mode: AppMode | undefined
  salesAgentEnabled: boolean
}

/**
 * Decides from the context alone, so the same context gives the same tabs.
 */
type IsVisible = (context: SettingsContext) => boolean

const everybody: IsVisible = () => true
const managers: IsVisible = ({ canAccessSettings }) => canAccessSettings
const admins: IsVisible = ({ isAdmin }) => isAdmin

/**
 * The order counts: `resolveSettingsNav` takes the test from the fourth place by position.
 */
type TabLine = [tab: SettingsTab, label: string, icon: LucideIcon, isVisible: IsVisible]

// biome-ignore format: one line a tab
const NAV_GROUPS: { label: string; tabs: TabLine[] }[] = [
  {
    label: "Cuenta y negocio",
    tabs: [
      ["account", "Mi cuenta", UserRound, ({ userType }) => userType === "owner"],
      ["company", "Mi Negocio", Building2, managers],
    ],
  },
  {
    label: "Operación",
    tabs: [
      ["network", "Configuración de Red", Network, everybody],
      ["theme", "Tema", Palette, managers],
      ["pos", "P.O.S", Store, managers],
      ["purchases", "Compras a proveedores", ShoppingCart, managers],
      ["catalog", "Catálogo", Tags, ({ canAccessSettings, mode }) => canAccessSettings && mode === "cloud"],
      ["printer", "Impresora", Printer, managers],
    ],
  },
  {
    label: "Integraciones",
    tabs: [
      ["whatsapp", "WhatsApp", MessageCircle, admins],
      ["salesbot", "Asistente de ventas", Bot, ({ isAdmin, salesAgentEnabled }) => isAdmin && salesAgentEnabled],
      ["alerts", "Alertas", Bell, ({ isAdminLevel }) => isAdminLevel],
    ],
  },
  {
    label: "Datos",
    tabs: [
      ["backups", "Respaldos", Database, ({ isAdmin, mode }) => isAdmin && (mode === "server" || mode === "client")],
    ],
  },
]

/** The groups with what they hold for this user. */
export const resolveSettingsNav = (context: SettingsContext) =>
  NAV_GROUPS.map(({ label, tabs }) => ({
    label,
    tabs: tabs.filter(([, , , isVisible]) => isVisible(context)),
  })).filter(({ tabs }) => tabs.length > 0)
