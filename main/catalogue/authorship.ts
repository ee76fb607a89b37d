import { sql } from "kysely"
import type { CurrentUser } from "../access/acting-user.ts"

export const createdBy = (user: CurrentUser) => ({ created_by: user.full_name, created_by_id: user.user_id })

export const updatedBy = (user: CurrentUser) => ({
  updated_by: user.full_name,
  updated_by_id: user.user_id,
  updated_at: sql<Date>`now()`,
})
