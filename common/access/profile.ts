import type { UserType } from "../enumerations.ts"
import type { PermissionKey } from "../permission-keys.ts"

const BUSINESS_MODES = ["retail", "restaurant", "lender"] as const

/** How a business sells; it decides the till, the navigation and the pages of a window. */
export type BusinessMode = (typeof BUSINESS_MODES)[number]

/** The local server names no mode: a business that says nothing else is a shop. */
export const resolvePosMode = (value: unknown): BusinessMode =>
  BUSINESS_MODES.find((known) => known === value) ?? "retail"

export interface CompanyProfile {
  id: number
  name: string
  is_branch: boolean
  balance: number
  document_number: string | null
  address: string | null
  email: string | null
  phone_number: string | null
  created_at: string
  updated_at: string
  /** Only the cloud service says these. */
  is_active?: boolean
  electronic_billing_enabled?: boolean
  pos_mode?: string
  /** It sells from the stock of the main business. */
  receives_shared_inventory?: boolean
}

export interface UserProfile {
  /** For employees their own id, not that of the account that signs what they do: never compare the two. */
  id: number
  name: string
  /** Empty for employees. */
  lastname: string
  email: string
  type: UserType
  created_at: string
  can_view_profit: boolean
  can_view_cash: boolean
  can_view_product_margin: boolean
  can_view_product_profit: boolean
  permissions: PermissionKey[]
  /** Only the cloud service says these two. */
  can_charge_orders?: boolean
  branches_enabled?: boolean
}

/** What `GET /auth/profile` answers: the signed-in person and the company they work in. */
export interface ProfilePayload {
  company_profile: { primary: CompanyProfile | null; companies: CompanyProfile[] }
  user_profile: UserProfile
}

/** What a successful sign-in answers. */
export interface LoginResult {
  access_token: string
  user: { id: number; name: string; lastname: string; email: string; type: UserType }
}
