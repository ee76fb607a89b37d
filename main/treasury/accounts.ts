import { sql } from "kysely"
import { type Decimal, roundMoney } from "../../common/amounts.ts"
import type { MoneySourceType } from "../../common/enumerations.ts"
import type { Tx } from "../database/data-source.ts"
import { lockRows, noteLocks } from "../database/row-locks.ts"

/** A place where money lies: a user's cash register, a bank or a wallet. */
export interface MoneyAccount {
  type: MoneySourceType
  id: number
}

const TABLES = { cash_register: "cash_register", bank: "banks", wallet: "wallets" } as const

/** Registers, then banks, then wallets: the order in which everybody locks them. */
const KINDS = Object.keys(TABLES) as MoneySourceType[]

export interface LockedAccount extends MoneyAccount {
  balance: number
  /** A cash register is never archived. */
  isArchived: boolean
}

/**
 * Locks every account of an operation at once, before the first write to any of them, and gives their
 * balances as they stand. An account that does not exist is absent from the answer.
 */
export async function lockAccounts(tx: Tx, accounts: Iterable<MoneyAccount>): Promise<LockedAccount[]> {
  const wanted = [...accounts]
  const locked: LockedAccount[] = []
  for (const type of KINDS) {
    const ids = wanted.filter((account) => account.type === type).map((account) => account.id)
    const rows: { id: number; balance: number; is_archived?: boolean }[] = await lockRows(
      tx,
      TABLES[type],
      ids,
    )
    locked.push(
      ...rows.map(({ id, balance, is_archived = false }) => ({ type, id, balance, isArchived: is_archived })),
    )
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
  const row = await tx
    .updateTable(TABLES[account.type])
    .set({
      balance: sql<number>`round(balance + ${roundMoney(change)}::numeric, 2)`,
      updated_at: sql<Date>`now()`,
    })
    .where("id", "=", account.id)
    .returning("balance")
    .executeTakeFirst()
  return row?.balance
}
