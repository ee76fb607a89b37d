import type { EmployeeRecord } from "../../../common/access/staff.ts"
import type { CloudTicketFields } from "../../../common/sales/ticket-view.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { textFinder } from "../../shell/text-finder.ts"

export interface Assignee {
  userId: number
  name: string
}

type Assignment = Pick<CloudTicketFields, "assignedToUserId" | "assignedToName">

export const assigneeOf = ({
  assignedToUserId: userId,
  assignedToName: name,
}: Assignment): Assignee | null => (userId && name ? { userId, name } : null)

/** Only the cloud service keeps assignments. Null takes the order back. */
export const assignOrder = (saleId: number, userId: number | null) =>
  payloadOf(api.patch<Assignment>(`/sales/${saleId}/assign`, { user_id: userId }))

const employeeFinder = textFinder<EmployeeRecord>(({ name }) => [name])

/** Who could sign in to see the order, and has a name that holds the search text. */
export function candidatesAmong(
  employees: EmployeeRecord[],
  excluded: (number | null | undefined)[],
  search: string,
): Assignee[] {
  return employeeFinder(employees)(search).flatMap(({ user_id: userId, name, login_enabled, is_archived }) =>
    userId && login_enabled && !is_archived && !excluded.includes(userId) ? [{ userId, name }] : [],
  )
}
