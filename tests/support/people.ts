/*
 * Builds the profiles of a shop's people in memory, without a database. A Person picks the
 * permissions in ROLES, userOf puts them into a user, and profileOf adds the company around it.
 * The owner holds all the permission keys.
 */
import type { ProfilePayload, UserProfile } from "../../common/access/profile.ts"
import { PERMISSION_KEYS, type PermissionKey } from "../../common/permission-keys.ts"

/** The people of a shop: its owner, and an employee of each factory role. */
export type Person = "owner" | "administrador" | "cajero" | "vendedor"

const CASHIER_KEYS: PermissionKey[] = [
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

/**
 * Taken away from the full list, so a key added to PERMISSION_KEYS reaches the administrador
 * unless it is named here. The cajero and the vendedor get a new key only when it is added to
 * their own lists.
 */
const NOT_OF_ADMINISTRADOR: PermissionKey[] = [
  "canAccessNetWorthReport",
  "canAccessSalons",
  "canAccessComandas",
]

const ROLES: Record<Exclude<Person, "owner">, PermissionKey[]> = {
  administrador: PERMISSION_KEYS.filter((key) => !NOT_OF_ADMINISTRADOR.includes(key)),
  cajero: CASHIER_KEYS,
  vendedor: ["canAccessPOS", "canAccessSalesReport"],
}

const owner: UserProfile = {
  id: 1,
  name: "Marcela",
  lastname: "Ríos",
  email: "marcela@ellaurel.example",
  type: "owner",
  created_at: "2025-01-10T13:00:00.000Z",
  can_view_profit: true,
  can_view_cash: true,
  can_view_product_margin: true,
  can_view_product_profit: true,
  permissions: [...PERMISSION_KEYS],
}

/**
 * The three employees share id, name and email and differ in their permissions alone, so they
 * can't be told apart by id. The owner and the permission lists are handed out uncopied: a test
 * that changes them changes them for later calls in the same process.
 */
export const userOf = (person: Person): UserProfile =>
  person === "owner"
    ? owner
    : {
        ...owner,
        id: 7,
        name: "Julián Peña",
        lastname: "",
        email: "julian",
        type: "employee",
        can_view_profit: false,
        can_view_cash: false,
        can_view_product_margin: false,
        can_view_product_profit: false,
        permissions: ROLES[person],
      }

export const profileOf = (person: Person): ProfilePayload => {
  // Made anew on each call, but primary and the entry in companies are one object.
  const company = {
    id: 1,
    name: "Mercado El Laurel",
    is_branch: false,
    balance: 0,
    document_number: "900123456-7",
    address: "Calle 12 # 4-30, Pasto",
    email: "hola@ellaurel.example",
    phone_number: "3001234567",
    created_at: "2025-01-10T13:00:00.000Z",
    updated_at: "2025-01-10T13:00:00.000Z",
  }
  return { company_profile: { primary: company, companies: [company] }, user_profile: userOf(person) }
}
