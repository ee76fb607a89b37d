import type { ReadReply } from "../../common/sales/replies.ts"
import type { CashRegisterBalanceReply, CashRegisterLogRow } from "../../common/treasury/cash-register.ts"
import { type ActionReply, event, type Open, request, takes } from "../lines.ts"

export const treasuryMethods = {
  fixedExpensePeriods: {
    openWindow: request(
      "fixed-expense-periods:open-window",
      takes<Open<{ expenseId: number }>>,
      (expenseId: number) => [{ expenseId }],
    ),
    switchToInApp: request("fixed-expense-periods:switch-to-in-app", takes<Open<{ expenseId: number }>>),
    onOpenInApp: event("fixed-expense-periods:open-in-app", takes<(message: { expenseId: number }) => void>),
  },

  delivery: {
    openWindow: request("delivery:open-window", takes<Open<{ invoiceId: number }>>, (invoiceId: number) => [
      { invoiceId },
    ]),
    closeWindow: request("delivery:close-window", takes<() => unknown>),
  },

  cashRegister: {
    getBalance: request("cashRegister:getBalance", takes<() => CashRegisterBalanceReply>),
    getLogs: request(
      "cashRegister:getLogs",
      takes<(limit?: number) => ReadReply<"logs", CashRegisterLogRow[], CashRegisterLogRow[]>>,
    ),
    adjust: request(
      "cashRegister:adjust",
      takes<(count: { target_balance: number; reason?: string }) => ActionReply>,
    ),
    onUpdated: event("cash-register:updated", takes<() => void>),
  },
}

export const treasuryRawChannels = [
  request("offline:get-pos-items", takes<(filters: unknown) => unknown>),
  request("offline:get-pos-customers", takes<(filters: unknown) => unknown>),
  request("offline:get-pos-payment-banks", takes<() => unknown>),
  request("offline:get-transfer-destinations", takes<() => unknown>),
  request("offline:transfer-cash", takes<(payload: unknown) => unknown>),
  request("offline:get-banks", takes<(filters: unknown) => unknown>),
  request("offline:create-bank", takes<(payload: unknown) => unknown>),
  request("offline:update-bank", takes<(payload: unknown) => unknown>),
  request("offline:get-wallets", takes<(filters: unknown) => unknown>),
  request("offline:create-wallet", takes<(payload: unknown) => unknown>),
  request("offline:update-wallet", takes<(payload: unknown) => unknown>),
  request("offline-account:get-transfer-destinations", takes<(source: unknown) => unknown>),
  request("offline-account:transfer", takes<(payload: unknown) => unknown>),
  event("accounts:updated", takes<() => void>),
  request("offline:get-expenses", takes<(filters: unknown) => unknown>),
  request("offline:create-expense", takes<(payload: unknown) => unknown>),
  request("offline:void-expense", takes<(payload: unknown) => unknown>),
  request("offline:get-expense-payment-methods", takes<() => unknown>),
  request("offline:get-movements", takes<(filters: unknown) => unknown>),
]
