import type { ExpenseBody, ExpenseRecord } from "../../common/treasury/expenses.ts"
import type { PaymentSources } from "../../common/treasury/payment-sources.ts"
import { api, payloadOf } from "../shell/http/api.ts"

export const getExpensePaymentMethods = () => payloadOf(api.get<PaymentSources>("/expenses/payment-methods"))

export const createExpense = (expense: ExpenseBody) =>
  payloadOf(api.post<ExpenseRecord>("/expenses", expense))
