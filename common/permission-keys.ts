/** The rights that a role can grant, in the order in which the role editor lists them. */
export const PERMISSION_KEYS = [
  "canAccessDashboard",
  "canAccessPOS",
  "canAccessInventory",
  "canAccessPackaging",
  "canAccessCategories",
  "canAccessBanks",
  "canAccessWallets",
  "canAccessCustomers",
  "canAccessEmployees",
  "canAccessCarriers",
  "canAccessSuppliers",
  "canAccessPurchase",
  "canAccessSalesReport",
  "canAccessCreditsReport",
  "canAccessComparativeReport",
  "canAccessDailyClosureReport",
  "canAccessCashierReport",
  "canAccessClientsReport",
  "canAccessNetWorthReport",
  "canViewAllSales",
  "canAccessExpenses",
  "canAccessFixedExpenses",
  "canAccessSettings",
  "canAccessSalons",
  "canAccessComandas",
] as const

export type PermissionKey = (typeof PERMISSION_KEYS)[number]

const PERMISSION_KEY_SET: ReadonlySet<unknown> = new Set(PERMISSION_KEYS)

export const isValidPermissionKey = (key: unknown): key is PermissionKey => PERMISSION_KEY_SET.has(key)

/** The valid keys of any input, each once, in the order given. */
export const sanitizePermissionKeys = (input: unknown): PermissionKey[] =>
  Array.isArray(input) ? [...new Set(input.filter(isValidPermissionKey))] : []

/** What an employee without a role may do. */
export const LEGACY_EMPLOYEE_PERMISSIONS: readonly PermissionKey[] = [
  "canAccessPOS",
  "canAccessInventory",
  "canAccessPackaging",
  "canAccessCategories",
  "canAccessCustomers",
  "canAccessCarriers",
  "canAccessSalesReport",
  "canAccessCreditsReport",
  "canAccessComparativeReport",
  "canAccessClientsReport",
  "canAccessExpenses",
  "canAccessFixedExpenses",
]
