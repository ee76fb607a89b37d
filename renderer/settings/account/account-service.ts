import type { AccountRecord } from "../../../common/access/account.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

export const getMe = () => payloadOf(api.get<AccountRecord>("/users/me"))

export const updateMe = (change: Pick<AccountRecord, "name" | "lastname" | "email">) =>
  payloadOf(api.put<AccountRecord>("/users/me", change))

export const changePassword = (passwords: {
  current_password: string
  new_password: string
  confirm_password: string
}) => api.put("/users/me/password", passwords)
