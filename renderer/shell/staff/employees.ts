import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { api, payloadOf } from "../http/api.ts"

/** The newest first. */
export const getEmployees = (includeArchived = false) =>
  payloadOf(
    api.get<EmployeeRecord[]>("/employees", { params: { includeArchived: includeArchived || undefined } }),
  )
