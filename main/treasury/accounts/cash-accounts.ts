/*
 * Takes a snapshot of all cash registers and of the banks and wallets that are not archived, with
 * a total for each kind and a grand total. The database builds the three lists as JSON, sorted by
 * name, and the sums are then made here from those same lists, so totals and rows cannot disagree.
 */
import { sql } from "kysely"
import { sum } from "../../../common/amounts.ts"
import type { CashAccountsSnapshot } from "../../../common/treasury/cash-accounts.ts"
import { type DataSource, getDataSource, type Tx } from "../../database/data-source.ts"
import { PERSON_NAME } from "../../identity/person-name.ts"

type Accounts = Omit<CashAccountsSnapshot, "totals">

/** One statement, so that money on its way from one account to another is seen exactly once. */
const ACCOUNTS = sql<Accounts>`
  select
    (select coalesce(json_agg(
        json_build_object('id', register.id, 'userName', coalesce(holder, 'Sin asignar'), 'balance', balance)
        order by holder, register.id), '[]')
      from cash_register register
      left join (
        select users.id, nullif(${PERSON_NAME}, '') as holder
        from users left join employees on employees.user_id = users.id
      ) holders on holders.id = register.user_id) as "cashRegisters",
    (select coalesce(json_agg(
        json_build_object('id', id, 'name', name, 'accountNumber', account_number, 'balance', balance)
        order by name, id), '[]')
      from banks where not is_archived) as banks,
    (select coalesce(json_agg(json_build_object('id', id, 'name', name, 'balance', balance) order by name, id), '[]')
      from wallets where not is_archived) as wallets`

const totalOf = (accounts: { balance: number }[]) => sum(accounts.map(({ balance }) => balance)).toNumber()

/**
 * Passing a transaction makes the snapshot include that transaction's own uncommitted changes.
 */
export async function fetchCashAccounts(
  source: DataSource | Tx = getDataSource(),
): Promise<CashAccountsSnapshot> {
  // The outer select has no `from`, so it gives exactly one row even in an empty shop, where each
  // `coalesce` supplies an empty list.
  const accounts = (await ACCOUNTS.execute(source)).rows[0]!
  const totals = {
    cashRegisters: totalOf(accounts.cashRegisters),
    banks: totalOf(accounts.banks),
    wallets: totalOf(accounts.wallets),
  }
  return { ...accounts, totals: { ...totals, grand: sum(Object.values(totals)).toNumber() } }
}
