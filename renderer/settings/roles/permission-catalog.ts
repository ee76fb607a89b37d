/*
 * Names and groups the permissions for the role screens and does the set arithmetic behind their
 * checkboxes. The catalogue is the one source: the flat key list, the total and the order on
 * screen derive from it. The toggles take a selection and return a new one, leaving the old
 * untouched, so a caller has to store what it gets back.
 */
import type { PermissionKey } from "../../../common/permission-keys.ts"

interface PermissionSection {
  label: string
  /**
   * Partial, as a section lists just its own keys. The compiler therefore does not notice a key
   * that no section lists; it would have no checkbox and be left out of the totals.
   */
  items: Partial<Record<PermissionKey, string>>
}

/** Whoever sees all sales charges and voids them too, and the till has its money buttons for nobody else. */
export const CHARGING_RIGHT = "Cobrar, anular y ver las ventas de todos"

/**
 * Shared by the label and by the note in noteOn, so that the note quotes the page exactly as the
 * checkbox names it.
 */
const EXPENSES_RIGHT = "Gastos y domiciliarios"

/** Every permission, named and grouped as in the dashboard's rail. */
export const PERMISSION_CATALOG: readonly PermissionSection[] = [
  {
    label: "General",
    items: {
      canAccessDashboard: "Inicio",
      canAccessPOS: "Abrir P.O.S",
      canViewAllSales: CHARGING_RIGHT,
      canAccessSettings: "Configuraciones",
    },
  },
  {
    label: "Catálogos",
    items: {
      canAccessInventory: "Productos",
      canAccessPackaging: "Empaques",
      canAccessCategories: "Categorías",
    },
  },
  {
    label: "Terceros",
    items: {
      canAccessCustomers: "Clientes",
      canAccessEmployees: "Empleados y sus cajas",
      canAccessCarriers: "Transportistas",
    },
  },
  {
    label: "Proveedores",
    items: { canAccessSuppliers: "Listado de proveedores", canAccessPurchase: "Compras" },
  },
  {
    label: "Gastos",
    items: { canAccessExpenses: EXPENSES_RIGHT, canAccessFixedExpenses: "Gastos fijos" },
  },
  { label: "Tesorería", items: { canAccessBanks: "Bancos", canAccessWallets: "Billeteras" } },
  {
    label: "Informes",
    items: {
      canAccessSalesReport: "Ventas",
      canAccessCreditsReport: "Cartera",
      canAccessComparativeReport: "Comparativa",
      canAccessDailyClosureReport: "Resumen",
      canAccessCashierReport: "Cajeros",
      canAccessClientsReport: "Clientes",
      canAccessNetWorthReport: "Patrimonio",
    },
  },
  { label: "Restaurante", items: { canAccessSalons: "Salones y Mesas", canAccessComandas: "Comandas" } },
]

/**
 * Keys come in the order in which the section's literal lists them, which is also the order of the
 * checkboxes. The cast is needed because Object.keys is typed as plain strings.
 */
export const sectionKeysOf = ({ items }: PermissionSection) => Object.keys(items) as PermissionKey[]

const ALL_PERMISSION_KEYS = PERMISSION_CATALOG.flatMap(sectionKeysOf)

/**
 * With the sections above, 4 + 3 + 3 + 2 + 2 + 2 + 7 + 2 = 25.
 */
export const TOTAL_PERMISSIONS = ALL_PERMISSION_KEYS.length

/** The granted keys, in the order in which they are stored. No operation changes the one that it is given. */
export type Selection = ReadonlySet<PermissionKey>

/** What a granted right gives beyond its name, or still lacks. */
export function noteOn(key: PermissionKey, selection: Selection): string | undefined {
  // Notes belong to granted rights alone, so this test has to come before the others.
  if (!selection.has(key)) return undefined
  if (key === "canAccessSettings") return "También puede quitar el margen mínimo."
  // Fixed expenses are a tab of the expenses' page.
  if (key === "canAccessFixedExpenses" && !selection.has("canAccessExpenses"))
    return `Necesita también «${EXPENSES_RIGHT}».`
  return undefined
}

/**
 * Counts over the given keys, not over the selection, so a granted key outside them does not raise
 * the result.
 */
export const countIn = (selection: Selection, keys: readonly PermissionKey[]) =>
  keys.filter((key) => selection.has(key)).length

export const countSelected = (selection: Selection) => countIn(selection, ALL_PERMISSION_KEYS)

/**
 * Both branches build a new Set. A key that is added goes to the end.
 */
export const togglePermission = (selection: Selection, key: PermissionKey): Selection =>
  selection.has(key) ? selection.difference(new Set([key])) : new Set([...selection, key])

export function getSectionState(selection: Selection, keys: readonly PermissionKey[]) {
  const count = countIn(selection, keys)
  // Zero is tested first, so an empty key list is "none" and not "all". With two keys, one granted
  // gives "partial" and both give "all".
  return count === 0 ? "none" : count === keys.length ? "all" : "partial"
}

export const getMasterState = (selection: Selection) => getSectionState(selection, ALL_PERMISSION_KEYS)

/**
 * Clears the section only when it is full; a partial one is filled first. Keys of other sections
 * stay, and the Set drops the duplicates of those granted already.
 */
export const toggleSection = (selection: Selection, keys: readonly PermissionKey[]): Selection =>
  getSectionState(selection, keys) === "all"
    ? selection.difference(new Set(keys))
    : new Set([...selection, ...keys])

/**
 * Starts from the catalogue alone, so unlike toggleSection it carries over nothing else from the
 * old selection.
 */
export const toggleAll = (selection: Selection): Selection =>
  new Set(getMasterState(selection) === "all" ? [] : ALL_PERMISSION_KEYS)
