/*
 * Builds the columns that record who changed a row, timed by the database's clock.
 */
import { sql } from "kysely"
import type { CurrentUser } from "../access/acting-user.ts"

export const updatedBy = (user: CurrentUser) => ({
  updated_by: user.full_name,
  updated_by_id: user.user_id,
  updated_at: sql<Date>`now()`,
})
