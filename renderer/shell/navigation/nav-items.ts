/*
 * Holds the content of the rail as data: entries, groups of entries and titled sections, with one
 * set for lenders and one for the other modes. Nothing here decides who sees what; an entry only
 * carries its conditions, which `isNavLeafVisibleForMode` checks against a person's permissions,
 * the mode and the services at hand. The two functions at the end pick the lists for a mode. These
 * lists are module constants shared by whoever asks, so filtering and counting must work on
 * copies.
 */
import type { LucideIcon } from "lucide-react"
import {
  ArrowLeftRight,
  Bike,
  Bot,
  Boxes,
  ChartColumn,
  ChartLine,
  ClipboardList,
  Contact,
  CreditCard,
  FileSliders,
  HandCoins,
  House,
  Landmark,
  Layers,
  LayoutDashboard,
  List,
  Package,
  PackagePlus,
  PiggyBank,
  Receipt,
  Scale,
  ShieldCheck,
  ShoppingBag,
  ShoppingCart,
  Tag,
  Truck,
  UserCog,
  Users,
  UsersRound,
  UtensilsCrossed,
  Wallet,
} from "lucide-react"
import type { BusinessMode } from "../../../common/access/profile.ts"
import type { PermissionFlags } from "../profile/permissions.ts"
import { AGENT_ORDERS_REPORT_PATH } from "../sales-agent/agent-access.ts"

/** The counts that entries show as badges. */
export interface NavBadges {
  /** Orders of the sales agent that nobody has taken yet. */
  agentOrders: number
}

/** An entry that leads to a page, or that opens a window of its own. */
export interface NavLeafItem {
  /**
   * Tells a leaf from a group where a section mixes both; the rules and the rail branch on it.
   */
  kind: "leaf"
  label: string
  icon: LucideIcon
  /** The page, or the screen of the window that `action` opens. */
  path: `/${string}`
  /**
   * Run by the quick action's button in place of following `path`. An entry that has one never
   * counts as the current page.
   */
  action?: () => void
  /**
   * The flag that must be set for the entry to show. It comes on top of the `requires...`
   * conditions and `ownerOnly`: all that are present have to hold.
   */
  permissionKey?: keyof PermissionFlags
  requiresRestaurant?: boolean
  requiresSalesAgent?: boolean
  /** Only the cloud service can answer its page. */
  requiresCloud?: boolean
  /** For the owner alone, not even for a superadmin. */
  ownerOnly?: boolean
  /**
   * Which count belongs to this entry. `applyBadges` looks it up and writes the result to `badge`;
   * an entry without a key passes through untouched.
   */
  badgeKey?: keyof NavBadges
  badge?: number
  /** Current on its own path only, never below it. */
  exact?: boolean
  /** The main one of the quick actions. */
  primary?: boolean
}

export interface NavGroupItem {
  kind: "group"
  /** Unique in the rail: it tells the open group from the others. */
  label: string
  icon: LucideIcon
  children: NavLeafItem[]
}

export interface NavSection {
  /**
   * Left out for a section without a heading.
   */
  title?: string
  items: (NavLeafItem | NavGroupItem)[]
}

/**
 * Builds a leaf. The permission key is spread in only when there is one, so the property is absent
 * and not merely undefined. `rules` comes last and would win over the fields before it.
 */
const page = (
  label: string,
  path: NavLeafItem["path"],
  icon: LucideIcon,
  /** An entry without one is for everybody, also for a role without any right, unless its rules say otherwise. */
  permissionKey: keyof PermissionFlags | undefined,
  rules: Partial<NavLeafItem> = {},
): NavLeafItem => ({ kind: "leaf", label, path, icon, ...(permissionKey && { permissionKey }), ...rules })

const group = (label: string, icon: LucideIcon, children: NavLeafItem[]): NavGroupItem => ({
  kind: "group",
  label,
  icon,
  children,
})

/**
 * Shared by the lender's rail and the full one, as is `treasury` below.
 */
const home = page("Inicio", "/dashboard", House, "canAccessDashboard")

const treasury = group("Tesorería", PiggyBank, [
  page("Resumen", "/dashboard/treasury/summary", LayoutDashboard, "canAccessBanks"),
  page("Bancos", "/dashboard/banks", Landmark, "canAccessBanks"),
  page("Billeteras", "/dashboard/wallets", Wallet, "canAccessWallets"),
])

/**
 * The order matters twice: the rail shows the entries in it, and whoever may not see their usual
 * landing page starts on the first leaf left to them. Paths must differ within a group, where they
 * serve as React keys, while a label such as "Resumen" may return in another group.
 */
const navSections: NavSection[] = [
  {
    items: [
      home,
      page("Salones y Mesas", "/dashboard/salones", UtensilsCrossed, "canAccessSalons", {
        requiresRestaurant: true,
      }),
    ],
  },
  {
    title: "Gestión",
    items: [
      group("Catálogos", Layers, [
        page("Productos", "/dashboard/inventory", Package, "canAccessInventory"),
        page("Empaques", "/dashboard/packaging", Boxes, "canAccessPackaging"),
        page("Categorías", "/dashboard/categories", Tag, "canAccessCategories"),
      ]),
      group("Terceros", Contact, [
        page("Clientes", "/dashboard/customers", Users, "canAccessCustomers"),
        page("Empleados", "/dashboard/employees", UserCog, "canAccessEmployees"),
        page("Transportistas", "/dashboard/carriers", Truck, "canAccessCarriers"),
      ]),
      group("Proveedores", Truck, [
        page("Listado", "/dashboard/suppliers", List, "canAccessSuppliers"),
        page("Compras", "/dashboard/purchases", ShoppingBag, "canAccessPurchase"),
      ]),
      page("Gastos", "/dashboard/expenses", Receipt, "canAccessExpenses"),
      page("Domiciliarios", "/dashboard/deliveries", Bike, "canAccessExpenses"),
    ],
  },
  {
    title: "Análisis",
    items: [
      group("Informes", ChartColumn, [
        page("Ventas", "/dashboard/reports", ChartLine, "canAccessSalesReport", { exact: true }),
        page("Cartera", "/dashboard/reports/credits", CreditCard, "canAccessCreditsReport"),
        page("Comparativa", "/dashboard/reports/comparative", ArrowLeftRight, "canAccessComparativeReport"),
        page("Resumen", "/dashboard/reports/daily-closure", Wallet, "canAccessDailyClosureReport"),
        page("Cajeros", "/dashboard/reports/cashiers", UsersRound, "canAccessCashierReport"),
        page("Clientes", "/dashboard/reports/clients", Users, "canAccessClientsReport"),
        page("Patrimonio", "/dashboard/reports/net-worth", Scale, "canAccessNetWorthReport", {
          requiresCloud: true,
        }),
        page("Agente", AGENT_ORDERS_REPORT_PATH, Bot, "isAdminLevel", {
          requiresSalesAgent: true,
          badgeKey: "agentOrders",
        }),
      ]),
      treasury,
    ],
  },
  {
    title: "Administración",
    items: [
      page("Permisos", "/dashboard/roles", ShieldCheck, "isAdmin"),
      page("Préstamo de inventario", "/dashboard/reports/inventory-loans", HandCoins, undefined, {
        ownerOnly: true,
        requiresCloud: true,
      }),
    ],
  },
]

/**
 * Being listed here is not enough: each path must also pass `isPathAllowedForMode` for a lender,
 * or the entry is filtered out again.
 */
const lenderNavItems: NavSection["items"] = [
  home,
  page("Clientes", "/dashboard/customers", Users, "canAccessCustomers"),
  treasury,
  page("Cartera", "/dashboard/loans", HandCoins, "isAdminLevel"),
  page("Planes de préstamo", "/dashboard/loan-plans", FileSliders, "isAdminLevel"),
]

/**
 * Labels serve as React keys where these are drawn, so they must differ. `primary` moves its entry
 * to the front there, whatever its place here.
 */
const quickActions: NavLeafItem[] = [
  page("Abrir P.O.S", "/pos", ShoppingCart, "canAccessPOS", {
    primary: true,
    // Where the page runs without `window.api`, the click does nothing instead of throwing.
    action: () => window.api?.pos.openWindow(),
  }),
  page("Ingresar compra", "/purchase", PackagePlus, "canAccessPurchase", {
    action: () => window.api?.purchase.openWindow(),
  }),
  page("Comandas", "/comandas", ClipboardList, "canAccessComandas", {
    requiresRestaurant: true,
    action: () => window.api?.comandas.openWindow(),
  }),
]

/**
 * A lender gets a single untitled section. The other modes share the full list, from which the
 * visibility rules later drop the restaurant's entries where they do not apply.
 */
export const navSectionsForMode = (mode: BusinessMode): NavSection[] =>
  mode === "lender" ? [{ items: lenderNavItems }] : navSections

/**
 * With no quick actions for a lender, `landingFor` finds no "/pos" among them and never asks for
 * the till.
 */
export const quickActionsForMode = (mode: BusinessMode): NavLeafItem[] =>
  mode === "lender" ? [] : quickActions
