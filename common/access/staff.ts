import type { PermissionKey } from "../permission-keys.ts"

export interface RoleRecord {
  id: number
  name: string
  /** "#rrggbb" */
  color: string | null
  /** The key of an icon that the role editor offers. */
  icon: string | null
  permissions: PermissionKey[]
  /** Came with the installation, and stays. */
  is_system: boolean
  is_editable: boolean
  /** Goes to whoever is let in without a role. An older server and the cloud service don't tell. */
  is_default?: boolean
}

const DEFAULT_SYSTEM_ACCESS_ROLE_NAME = "Vendedor"

/** Who is let in without a role may sell and nothing more, whatever the shop calls that role now. */
export const findDefaultRole = <Role extends Pick<RoleRecord, "name" | "is_default">>(roles: Role[]) =>
  roles.find(({ is_default }) => is_default) ??
  roles.find(({ name }) => name.trim().toLowerCase() === DEFAULT_SYSTEM_ACCESS_ROLE_NAME.toLowerCase())

export interface ListedRole extends RoleRecord {
  /** How many employees hold it, archived ones left out. */
  employee_count: number
}

export interface EmployeeRecord {
  id: number
  name: string
  phone: string | null
  email: string | null
  address: string | null
  login_enabled: boolean
  username: string | null
  is_archived: boolean
  can_view_profit: boolean
  can_view_cash: boolean
  can_view_product_margin: boolean
  can_view_product_profit: boolean
  /** Kept by the cloud service alone. */
  can_charge_orders?: boolean
  created_by: string
  created_at: string
  last_login: string | null
  /** A username is set; whether a password is too, nobody is told. */
  has_credentials: boolean
  /** The account under which the employee acts: the `created_by_id` of what they record. */
  user_id: number | null
  role_id: number | null
  /** Of the employee's cash register; 0 without one. */
  cash_balance: number
  base_amount: number
}

export interface RegisterSummary {
  id: number
  balance: number
  base_amount: number
}
