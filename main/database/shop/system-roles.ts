import { sql } from "kysely"
import { PERMISSION_KEYS, type PermissionKey } from "../../../common/permission-keys.ts"
import type { Tx } from "../data-source.ts"

interface SystemRole {
  name: string
  icon: string
  color: string
  permissions: PermissionKey[]
  is_system: true
  is_editable: boolean
}

/** The roles that every installation starts with. */
export function buildSystemRoleSeeds(): SystemRole[] {
  return [
    {
      name: "Administrador",
      icon: "ShieldCheck",
      color: "#6366f1",
      permissions: [...PERMISSION_KEYS],
      is_system: true,
      is_editable: false,
    },
    {
      name: "Cajero",
      icon: "Receipt",
      color: "#10b981",
      permissions: [
        "canAccessPOS",
        "canAccessInventory",
        "canAccessPackaging",
        "canAccessCategories",
        "canAccessCustomers",
        "canAccessPurchase",
        "canAccessSalesReport",
        "canAccessCreditsReport",
        "canAccessDailyClosureReport",
        "canAccessClientsReport",
        "canAccessExpenses",
        "canViewAllSales",
      ],
      is_system: true,
      is_editable: true,
    },
    {
      name: "Vendedor",
      icon: "BadgeDollarSign",
      color: "#f59e0b",
      permissions: ["canAccessPOS", "canAccessSalesReport"],
      is_system: true,
      is_editable: true,
    },
  ]
}

/** A role that already has the name, in any letter case, stays as it is. */
export async function seedSystemRoles(tx: Tx): Promise<void> {
  for (const role of buildSystemRoleSeeds()) {
    await tx
      .insertInto("roles")
      .values({ ...role, permissions: JSON.stringify(role.permissions) })
      .onConflict((conflict) => conflict.expression(sql`lower(btrim(name))`).doNothing())
      .execute()
  }
}
