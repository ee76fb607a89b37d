/*
 * Describes the lines for money outside the sale itself: the cash register, banks and wallets,
 * transfers, expenses and deliveries, and the lists that a till loads. The named methods cover
 * windows and the register, while records are read and written through the unnamed list. Two
 * events, `cash-register:updated` and `accounts:updated`, carry no value. They say that something
 * changed, and a listener has to send a request of its own to learn the new figures.
 */
import type { DayText } from "../../common/business-day.ts"
import type { MoneySourceType } from "../../common/enumerations.ts"
import type { ReadReply } from "../../common/sales/replies.ts"
import type {
  AccountTransferBody,
  BankPayload,
  BankRecord,
  FinancialMovementRecord,
  WalletPayload,
  WalletRecord,
} from "../../common/treasury/bank-accounts.ts"
import type {
  CashDestinations,
  SeenBalance,
  TransferDestination,
  TransferTarget,
} from "../../common/treasury/cash-close.ts"
import type { CashRegisterBalanceReply, CashRegisterLogRow } from "../../common/treasury/cash-register.ts"
import type { ExpenseBody, ExpenseList, ExpenseRecord } from "../../common/treasury/expenses.ts"
import type { PaymentSources } from "../../common/treasury/payment-sources.ts"
import type { PosCatalogItem, PosCustomer, PosPaymentBank } from "../../common/treasury/till-data.ts"
import { type ActionReply, event, type Open, request, takes } from "../lines.ts"

/**
 * `openWindow(4)` for an expense is packed as `[{ expenseId: 4 }]`, but `switchToInApp` has no
 * `pack` and takes that object directly. `adjust` carries the target balance, not the difference,
 * together with the fields of `SeenBalance`. Channel spellings differ within the register group,
 * `cashRegister:` for requests and `cash-register:` for the event, and both ends have to match
 * them exactly.
 */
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
    closeWindow: request("delivery:close-window", takes<() => void>),
  },

  cashRegister: {
    getBalance: request("cashRegister:getBalance", takes<() => CashRegisterBalanceReply>),
    getLogs: request(
      "cashRegister:getLogs",
      takes<(limit?: number) => ReadReply<"logs", CashRegisterLogRow[], CashRegisterLogRow[]>>,
    ),
    adjust: request(
      "cashRegister:adjust",
      takes<(count: { target_balance: number; reason?: string } & SeenBalance) => ActionReply>,
    ),
    onUpdated: event("cash-register:updated", takes<() => void>),
  },
}

/**
 * The list mixes kinds: `accounts:updated` is an event, so code that walks it has to go by `kind`.
 * The two requests for transfer destinations differ too. The `offline:` one takes nothing and may
 * lack any of its fields, while the `offline-account:` one needs the source's type and id and has
 * `destinations` in its reply. Expense filters go by position, so a search by date alone passes
 * undefined first.
 */
export const treasuryRawChannels = [
  request("offline:get-pos-items", takes<() => PosCatalogItem[]>),
  request("offline:get-pos-customers", takes<() => PosCustomer[]>),
  request("offline:get-pos-payment-banks", takes<() => PosPaymentBank[]>),
  request("offline:get-transfer-destinations", takes<() => ActionReply & Partial<CashDestinations>>),
  request("offline:transfer-cash", takes<(transfer: TransferTarget & { amount: number }) => ActionReply>),
  request("offline:get-banks", takes<() => BankRecord[]>),
  request("offline:create-bank", takes<(bank: BankPayload) => BankRecord>),
  request("offline:update-bank", takes<(id: number, bank: BankPayload) => BankRecord>),
  request("offline:get-wallets", takes<() => WalletRecord[]>),
  request("offline:create-wallet", takes<(wallet: WalletPayload) => WalletRecord>),
  request("offline:update-wallet", takes<(id: number, wallet: WalletPayload) => WalletRecord>),
  request(
    "offline-account:get-transfer-destinations",
    takes<
      (
        type: AccountTransferBody["sourceType"],
        id: number,
      ) => ActionReply & { destinations: TransferDestination[] }
    >,
  ),
  request("offline-account:transfer", takes<(transfer: AccountTransferBody) => ActionReply>),
  event("accounts:updated", takes<() => void>),
  request("offline:get-expenses", takes<(search?: string, from?: DayText, to?: DayText) => ExpenseList>),
  request("offline:create-expense", takes<(expense: ExpenseBody) => ExpenseRecord>),
  request("offline:void-expense", takes<(id: number) => { message: string }>),
  request("offline:get-expense-payment-methods", takes<() => PaymentSources>),
  request("offline:get-movements", takes<(type: MoneySourceType, id: number) => FinancialMovementRecord[]>),
]
