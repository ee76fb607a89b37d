import { AsyncLocalStorage } from "node:async_hooks"
import type { UserType } from "../../common/enumerations.ts"

/** Who acts: stamped into every row that an operation writes. */
export interface CurrentUser {
  /** The id of the `users` row; for an employee that of the mirror user, never the employee's own. */
  user_id: number
  name: string
  lastname: string
  full_name: string
  type: UserType
  account: "user" | "employee"
  /** Tells this sign-in from the account's others. */
  session?: string
}

const PRIVILEGED_TYPES: readonly UserType[] = ["owner", "superadmin"]
export const isPrivilegedUser = (user: { type: UserType }): boolean => PRIVILEGED_TYPES.includes(user.type)

const requestUser = new AsyncLocalStorage<CurrentUser>()
let processUser: CurrentUser | null = null

/** Binds the user to everything that `fn` starts, so that parallel requests never see each other's. */
export const runWithHttpUser = <T>(user: CurrentUser, fn: () => T): T => requestUser.run(user, fn)

/** The person signed in on this machine, for whoever acts outside a request. */
export const setCurrentUser = (user: CurrentUser): void => {
  processUser = user
}
export const clearCurrentUser = (): void => {
  processUser = null
}
/** Signs the account out of this machine, unless it is there with the given session. Answers whether it did. */
export const clearOtherSession = (userId: number, session: string | undefined): boolean => {
  if (processUser?.user_id !== userId || processUser.session === session) return false
  clearCurrentUser()
  return true
}

export const getCurrentUserOrNull = (): CurrentUser | null => requestUser.getStore() ?? processUser
export const hasCurrentUser = (): boolean => getCurrentUserOrNull() !== null

export function getCurrentUser(): CurrentUser {
  const user = getCurrentUserOrNull()
  if (!user) throw new Error("No hay un usuario con sesión iniciada")
  return user
}

/** The two columns in which a row names its author. */
export const stampOf = (user: Pick<CurrentUser, "full_name" | "user_id">) => ({
  created_by: user.full_name,
  created_by_id: user.user_id,
})
