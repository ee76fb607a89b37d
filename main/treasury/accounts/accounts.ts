import { sql } from "kysely"
import { type Decimal, roundMoney } from "../../../common/amounts.ts"
import { MONEY_SOURCE_TYPES, type MoneySourceType } from "../../../common/enumerations.ts"
import type { Tx } from "../../database/data-source.ts"
import { lockRows, noteLocks } from "../../database/row-locks.ts"

/** A place where money lies: a user's cash register, a bank or a wallet. */
export interface MoneyAccount {
  type: MoneySourceType
  id: number
}

const TABLES = { cash_register: "cash_register", bank: "banks", wallet: "wallets" } as const

export interface LockedAccount extends MoneyAccount {
  balance: number
  /** Empty for a cash register, which goes by its user's name. */
  name: string
  /** Only a bank has one. */
  accountNumber: string | undefined
  /** A cash register is never archived. */
  isArchived: boolean
}

interface AccountRow {
  id: number
  balance: number
  name?: string
  account_number?: string
  is_archived?: boolean
}

/**
 * Locks every account of an operation at once, before the first write to any of them, and gives their
 * balances as they stand. An account that does not exist is absent from the answer.
 */
export async function lockAccounts(tx: Tx, accounts: Iterable<MoneyAccount>): Promise<LockedAccount[]> {
  const wanted = [...accounts]
  const locked: LockedAccount[] = []
  // Registers, then banks, then wallets: the order in which everybody locks them.
  for (const type of MONEY_SOURCE_TYPES) {
    const ids = wanted.filter((account) => account.type === type).map((account) => account.id)
    const rows: AccountRow[] = await lockRows(tx, TABLES[type], ids)
    for (const { id, balance, name = "", account_number, is_archived = false } of rows) {
      locked.push({ type, id, balance, name, accountNumber: account_number, isArchived: is_archived })
    }
  }
  return locked
}

/**
 * Adds the (signed) amount to the balance in the database itself, so that no change made meanwhile is
 * lost. Answers the new balance, or undefined when there is no such account.
 */
export async function changeBalance(
  tx: Tx,
  account: MoneyAccount,
  change: Decimal.Value,
): Promise<number | undefined> {
  noteLocks(tx, TABLES[account.type], [account.id])
  const row = await addToBalance(tx, account.type, change)
    .where("id", "=", account.id)
    .returning("balance")
    .executeTakeFirst()
  return row?.balance
}

/** The statement behind `changeBalance`, for a caller that finds the account in it. */
export const addToBalance = (tx: Tx, type: MoneySourceType, change: Decimal.Value) =>
  tx.updateTable(TABLES[type]).set({
    balance: sql<number>`round(balance + ${roundMoney(change)}::numeric, 2)`,
    updated_at: sql<Date>`now()`,
  })
