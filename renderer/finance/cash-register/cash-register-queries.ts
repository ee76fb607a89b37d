import { type QueryKey, useQuery } from "@tanstack/react-query"
import { useEffect } from "react"
import type { RegisterSummary } from "../../../common/access/staff.ts"
import type { OwnBaseBody } from "../../../common/treasury/cash-register.ts"
import { bridge } from "../../shell/bridge.ts"
import { api } from "../../shell/http/api.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { getEmployee } from "../../shell/staff/employees.ts"

export const CASH_REGISTER_QUERY_KEY = ["cash-register-balance"] as const
const CASH_REGISTER_LOGS_KEY = ["cash-register-logs"] as const
const LATEST_MOVEMENTS = 200

export async function fetchBalance() {
  const { success, balance, baseAmount, message } = await bridge().cashRegister.getBalance()
  if (!success) throw new Error(message)
  return { balance, baseAmount }
}

/** An employee's register, as it stands now. */
export async function fetchEmployeeBalance(employeeId: number) {
  const { cash_balance, base_amount } = await getEmployee(employeeId)
  return { balance: cash_balance, baseAmount: base_amount }
}

export const putOwnBase = (body: OwnBaseBody) => api.put("/cash-register/base", body)

export const putEmployeeBase = (employeeId: number, base_amount: number) =>
  api.put<{ message?: string; cash_register?: RegisterSummary }>(
    `/employees/${employeeId}/cash-register/base`,
    { base_amount },
  )

async function fetchCashRegisterLogs() {
  const { success, logs, message } = await bridge().cashRegister.getLogs(LATEST_MOVEMENTS)
  if (!success) throw new Error(message)
  return logs
}

/** Cash may move in another window of this machine. */
function useRefreshWhenCashMoves(queryKey: QueryKey) {
  useEffect(
    () => window.api?.cashRegister.onUpdated(() => queryClient.invalidateQueries({ queryKey })),
    [queryKey],
  )
}

/** The signed-in user's own register; `register` is absent until a read has succeeded. */
export function useCashRegister() {
  useRefreshWhenCashMoves(CASH_REGISTER_QUERY_KEY)
  const { data, isLoading, refetch } = useQuery({
    queryKey: CASH_REGISTER_QUERY_KEY,
    queryFn: fetchBalance,
    staleTime: 60_000,
  })
  return { register: data, isLoading, refetch }
}

/** Its latest movements, newest first; read anew by whoever starts to show them. */
export function useCashRegisterLogs() {
  useRefreshWhenCashMoves(CASH_REGISTER_LOGS_KEY)
  return useQuery({ queryKey: CASH_REGISTER_LOGS_KEY, queryFn: fetchCashRegisterLogs, staleTime: 0 })
}
