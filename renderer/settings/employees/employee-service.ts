import { useQuery } from "@tanstack/react-query"
import type { EmployeeRecord, ListedRole } from "../../../common/access/staff.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { LEGACY_EMPLOYEE_PERMISSIONS } from "../../../common/permission-keys.ts"
import type { CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { getEmployee, getEmployees } from "../../shell/staff/employees.ts"

export const EMPLOYEES_PATH = "/dashboard/employees"

/** What each tab of an employee's page is given. */
export interface EmployeePanelProps {
  employee: EmployeeRecord
  role: ListedRole | undefined
  /** Whoever is archived stays as they are. */
  readOnly: boolean
}

/** Those who work here, the newest first; with the flag, also those who no longer do. */
export const useEmployees = (includeArchived = false) =>
  useQuery({ queryKey: ["employees", includeArchived], queryFn: () => getEmployees(includeArchived) })

/** Gives the answer once this window shows what it changed. */
async function changing<Answer>(reply: Parameters<typeof payloadOf<Answer>>[0]): Promise<Answer> {
  const answer = await payloadOf(reply)
  await refresh("staff")
  return answer
}

export interface Contact {
  name: string
  phone: string
  email: string
  address: string
}

export type NewEmployee = Contact & {
  role_id: number | null
  login_enabled: boolean
  username?: string
  password?: string
}

export const createEmployee = (employee: NewEmployee) =>
  changing(api.post<EmployeeRecord>("/employees", employee))

/** Rewrites the contact data whole; without a `role_id` the role stays. */
export const updateEmployee = (id: number, changes: Contact & { role_id?: number | null }) =>
  changing(api.put<EmployeeRecord>(`/employees/${id}`, changes))

export const contactOf = ({ name, phone, email, address }: EmployeeRecord): Contact => ({
  name,
  phone: phone ?? "",
  email: email ?? "",
  address: address ?? "",
})

/** The contact data must be sent along: it is read just before, so that none of it goes back to an older state. */
export const giveRole = async (id: number, role_id: number | null) =>
  updateEmployee(id, { ...contactOf(await getEmployee(id)), role_id })

export const archiveEmployee = (id: number) => changing(api.put<EmployeeRecord>(`/employees/${id}/archive`))

export const restoreEmployee = (id: number) => changing(api.put<EmployeeRecord>(`/employees/${id}/restore`))

export const updateCredentials = (id: number, credentials: { username: string; password?: string }) =>
  changing(api.put<EmployeeRecord>(`/employees/${id}/credentials`, credentials))

export const toggleLogin = (id: number, enabled: boolean) =>
  changing(api.put<EmployeeRecord>(`/employees/${id}/toggle-login`, { enabled }))

export type ProfitSwitches = Pick<
  EmployeeRecord,
  "can_view_profit" | "can_view_product_margin" | "can_view_product_profit"
>

export const updateProfitVisibility = (id: number, switches: Partial<ProfitSwitches>) =>
  changing(api.put<EmployeeRecord>(`/employees/${id}/profit-visibility`, switches))

export const updateCashVisibility = (id: number, can_view_cash: boolean) =>
  changing(api.put<EmployeeRecord>(`/employees/${id}/cash-visibility`, { can_view_cash }))

/** Only the cloud service keeps it. */
export const updateChargePermission = (id: number, can_charge_orders: boolean) =>
  changing(api.put<unknown>(`/employees/${id}/charge-permission`, { can_charge_orders }))

export const updateEmployeeCashBase = (id: number, base_amount: number) =>
  changing(api.put<{ message?: string }>(`/employees/${id}/cash-register/base`, { base_amount }))

const LATEST_MOVEMENTS = 200

/** The latest movements of an employee's register, read anew by whoever starts to show them. */
export const useEmployeeCashLogs = (id: number) =>
  useQuery({
    queryKey: ["employee-cash-logs", id],
    queryFn: () =>
      payloadOf(
        api.get<CashRegisterLogRow[]>(`/employees/${id}/cash-register/logs`, {
          params: { limit: LATEST_MOVEMENTS },
        }),
      ),
    staleTime: 0,
    meta: { inSnapshot: false },
  })

/** None, too, where the role is gone. */
export const resolveEmployeeRole = ({ role_id }: EmployeeRecord, roles: readonly ListedRole[]) =>
  roles.find(({ id }) => id === role_id)

/** What an employee may do by their role, or without one. */
export const keysOf = (employee: EmployeeRecord, role: ListedRole | undefined) =>
  employee.role_id === null ? LEGACY_EMPLOYEE_PERMISSIONS : (role?.permissions ?? [])

/**
 * The way to the money in a register, which outlives the sign-in of its holder: only who may sign in has theirs closed.
 * An ordinary closing leaves its base there.
 */
export function wayToMoney({ cash_balance, login_enabled, is_archived }: EmployeeRecord): string | undefined {
  if (cash_balance <= 0) return undefined
  const money = formatCurrency(cash_balance)
  if (login_enabled && !is_archived) return `Su caja tiene ${money}: muévelos antes con «Cerrar caja».`
  const steps = [is_archived && "restáuralo", !login_enabled && "habilita el acceso"].filter(Boolean)
  return `Su caja conserva ${money}: ${steps.join(" y ")} para cerrarla.`
}
