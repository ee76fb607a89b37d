/*
 * Moves the money of expenses, both when they are paid and when they are voided. The chosen action
 * supplies the heading and the movement types. Cash registers then go through moveCash, while
 * other accounts have their balance changed here and get rows in the financial ledger. Paying adds
 * the expense rows after the money has moved, in the caller's transaction, so neither remains
 * without the other.
 */
import { sum } from "../../../common/amounts.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Expense } from "../../database/tables.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { changeBalance, type LockedAccount, type MoneyAccount } from "../accounts/accounts.ts"
import { writeFinancialMovements } from "../accounts/ledger.ts"
import { moveCash } from "../register/cash-register.ts"

type Entry = Pick<Expense, "amount" | "description">

/**
 * The two actions mirror each other: cash goes OUT and comes back IN, and in the ledger an EXPENSE
 * is answered by an INCOME.
 */
const ACTIONS = {
  expense: {
    heading: "Gasto",
    cash: { movementType: "EXPENSE", direction: "OUT" },
    ledger: { movementType: "EXPENSE", concept: "EXPENSE_PAYMENT" },
  },
  void: {
    heading: "Anulación de gasto",
    cash: { movementType: "VOID_EXPENSE", direction: "IN" },
    ledger: { movementType: "INCOME", concept: "REFUND" },
  },
} as const

/** Takes expenses out of their account, or gives them back, with one row each in that account's log. */
export async function createExpenseMovements(
  tx: Tx,
  action: keyof typeof ACTIONS,
  account: MoneyAccount,
  entries: Entry[],
): Promise<void> {
  const { heading, cash, ledger } = ACTIONS[action]
  const rows = entries.map(({ amount, description }) => ({
    amount,
    description: `${heading}: ${description}`,
  }))
  // A register ends here, with no row in the financial ledger. The movements are marked as
  // affecting the balance, so no separate balance change follows.
  if (account.type === "cash_register") {
    await moveCash(
      tx,
      account.id,
      rows.map((row) => ({ ...row, ...cash, affectsBalance: true })),
    )
    return
  }
  // The balance changes once by the total while the ledger gets a row for each entry. Expenses of
  // 200 and 300 paid from a bank lower it by 500 and leave two rows with that bank as source;
  // voiding them names it as destination.
  const total = sum(rows.map((row) => row.amount))
  const paying = action === "expense"
  await changeBalance(tx, account, paying ? total.neg() : total)
  await writeFinancialMovements(
    tx,
    rows.map((row) => ({ ...row, ...ledger, [paying ? "source" : "destination"]: account })),
    getCurrentUser(),
  )
}

/** Pays from a source that the caller has locked and found sufficient. */
export async function payExpenses(
  tx: Tx,
  source: LockedAccount,
  entries: (Entry & Partial<Pick<Expense, "is_fixed" | "fixed_expense_period_id">>)[],
): Promise<Expense[]> {
  await createExpenseMovements(tx, "expense", source, entries)
  // Type, id and name of the source are copied into each expense, so the row itself tells where
  // the money came from.
  const paid = {
    source_type: source.type,
    source_id: source.id,
    source_name: source.name,
    ...stampOf(getCurrentUser()),
  }
  return tx
    .insertInto("expenses")
    .values(entries.map((entry) => ({ ...entry, ...paid })))
    .returningAll()
    .execute()
}
