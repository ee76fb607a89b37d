import type { ExpenseBody, ExpenseList, ExpenseRecord } from "../../common/treasury/expenses.ts"
import type { PaymentSources } from "../../common/treasury/payment-sources.ts"
import { api, payloadOf } from "../shell/http/api.ts"

export const getExpensePaymentMethods = () => payloadOf(api.get<PaymentSources>("/expenses/payment-methods"))

export const createExpense = (expense: ExpenseBody) =>
  payloadOf(api.post<ExpenseRecord>("/expenses", expense))

export const getExpenses = (params: { search: string; date_from: string; date_to: string }) =>
  payloadOf(api.get<ExpenseList>("/expenses", { params }))

export const voidExpense = (id: number) => payloadOf(api.post<{ message: string }>(`/expenses/${id}/void`))
