/*
 * Sends expenses to the server, lists them by search and dates, and voids them by id; each call
 * goes through payloadOf, and voiding yields a message, not a record.
 */
import type { ExpenseBody, ExpenseList, ExpenseRecord } from "../../common/treasury/expenses.ts"
import { api, payloadOf } from "../shell/http/api.ts"

export const createExpense = (expense: ExpenseBody) =>
  payloadOf(api.post<ExpenseRecord>("/expenses", expense))

export const getExpenses = (params: { search: string; date_from: string; date_to: string }) =>
  payloadOf(api.get<ExpenseList>("/expenses", { params }))

export const voidExpense = (id: number) => payloadOf(api.post<{ message: string }>(`/expenses/${id}/void`))
