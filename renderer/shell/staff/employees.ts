import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { api, payloadOf } from "../http/api.ts"

/** As it stands now: the till of an employee goes on selling while its owner looks at an older balance. */
export const getEmployee = (id: number) => payloadOf(api.get<EmployeeRecord>(`/employees/${id}`))

/** The newest first. */
export const getEmployees = (includeArchived = false) =>
  payloadOf(
    api.get<EmployeeRecord[]>("/employees", { params: { includeArchived: includeArchived || undefined } }),
  )
