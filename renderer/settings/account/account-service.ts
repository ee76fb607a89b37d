import type { AccountRecord } from "../../../common/access/account.ts"
import { bridge } from "../../shell/bridge.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

export const getMe = () => payloadOf(api.get<AccountRecord>("/users/me"))

export const updateMe = (change: Pick<AccountRecord, "name" | "lastname" | "email">) =>
  payloadOf(api.put<AccountRecord>("/users/me", change))

/** The sign-in offers what works from now on, a typing error included. It may know the old address in capitals. */
export async function followNewEmail(before: string, email: string) {
  const { auth } = bridge()
  for (const account of await auth.getRememberedAccounts())
    if (account.toLowerCase() === before.toLowerCase()) await auth.forgetAccount(account)
  await auth.rememberAccount(email)
}

export const changePassword = (passwords: {
  current_password: string
  new_password: string
  confirm_password: string
}) => api.put("/users/me/password", passwords)
