/*
 * Rewrites the permissions of the built-in roles and adds a Vendedor role. Roles are found by
 * their trimmed, lowercased name. The way back removes Vendedor at most; the wider permissions of
 * the other two roles stay.
 */
import { sql } from "kysely"
import type { Migration } from "../migration.ts"

const administrador = [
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
  "canViewAllSales",
  "canAccessExpenses",
  "canAccessFixedExpenses",
  "canAccessSettings",
]
const cajero = [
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
]
/** What a Cajero held before, sorted: one that a user changed keeps its keys. */
const formerCajero = [
  "canAccessClientsReport",
  "canAccessCustomers",
  "canAccessExpenses",
  "canAccessPOS",
  "canAccessSalesReport",
]
const vendedor = ["canAccessPOS", "canAccessSalesReport"]

/**
 * Binds the list as one JSON text and casts it, so Postgres compares and stores it as jsonb.
 */
const json = (keys: string[]) => sql`${JSON.stringify(keys)}::jsonb`

export const ExpandFactoryRolesPermissions1791500000000: Migration = {
  async up(tx) {
    // Unlike Cajero below, this role is overwritten whatever it held.
    await sql`
      update roles set permissions = ${json(administrador)}, updated_at = now()
      where is_system and lower(btrim(name)) = 'administrador'`.execute(tx)
    // Comparing jsonb arrays depends on order, so the stored keys are sorted bytewise to match
    // formerCajero. The same five keys in another order still match; a sixth key prevents the
    // update. A value that is not an array becomes '[]', whose aggregate is null, so that role is
    // left alone.
    await sql`
      update roles set permissions = ${json(cajero)}, updated_at = now()
      where is_system and lower(btrim(name)) = 'cajero' and ${json(formerCajero)} = (
        select jsonb_agg(key order by key::text collate "C")
        from jsonb_array_elements(case jsonb_typeof(permissions) when 'array' then permissions else '[]' end) key
      )`.execute(tx)
    // A role already named "vendedor", in whatever case or padding, is kept as it is.
    await sql`
      insert into roles (name, color, icon, permissions, is_system, is_editable)
      values ('Vendedor', '#f59e0b', 'BadgeDollarSign', ${json(vendedor)}, true, true)
      on conflict (lower(btrim(name))) do nothing`.execute(tx)
  },
  async down(tx) {
    // The role survives while an employee still holds it.
    await sql`
      delete from roles
      where is_system and lower(btrim(name)) = 'vendedor'
        and not exists (select from employees where role_id = roles.id)`.execute(tx)
  },
}
