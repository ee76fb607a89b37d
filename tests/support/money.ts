/*
 * Sets up cashiers in the database and reads money back in forms that a test can compare at once:
 * numbers, rows and lines of text. The user that addCashier returns is the key to the rest, since
 * the register, its log and the ledger are looked up by that user. Banks and wallets must exist
 * already and are addressed by table and id.
 */
import { type CurrentUser, runWithHttpUser } from "../../main/access/acting-user.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { getCashRegisterBalance, getCashRegisterLogsByUserId } from "../../main/treasury/cash-register.ts"
import { addUser } from "./shop.ts"

// Registers, banks and wallets as the tests of money set them up and read them back.

export async function addCashier(balance: number, base_amount = 0, name = "Ana"): Promise<CurrentUser> {
  const user = await addUser("owner", name)
  // The register points at its user, so the user is stored first.
  await getDataSource()
    .insertInto("cash_register")
    .values({ user_id: user.user_id, balance, base_amount })
    .execute()
  return user
}

/**
 * getCashRegisterBalance is given no user: it runs inside runWithHttpUser, which makes this user
 * the acting one for the call.
 */
export const cashOf = async (user: CurrentUser): Promise<number> =>
  (await runWithHttpUser(user, getCashRegisterBalance)).balance

/** One line for each row, oldest first. */
export const cashLogOf = async (user: Pick<CurrentUser, "user_id">): Promise<string[]> =>
  (await getCashRegisterLogsByUserId(getDataSource(), user.user_id))
    .map((row) => `${row.movementType} ${row.amount} ${row.description}`)
    .reverse()

/**
 * Rejects for an unknown id, so balanceOf fails too instead of giving undefined.
 */
export const accountRow = (table: "banks" | "wallets", id: number) =>
  getDataSource().selectFrom(table).selectAll().where("id", "=", id).executeTakeFirstOrThrow()

export const balanceOf = async (table: "banks" | "wallets", id: number): Promise<number> =>
  (await accountRow(table, id)).balance

export const archiveAccount = (table: "banks" | "wallets", id: number) =>
  getDataSource().updateTable(table).set({ is_archived: true }).where("id", "=", id).execute()

/** What the user wrote into the business's ledger, oldest first: "TRANSFER/TRANSFER 50 cash_register>bank text". */
export async function ledgerBy(user: Pick<CurrentUser, "user_id">): Promise<string[]> {
  const rows = await getDataSource()
    .selectFrom("financial_movements")
    .selectAll()
    .where("created_by_id", "=", user.user_id)
    .orderBy("id")
    .execute()
  // A missing source or destination leaves its side of the arrow empty, as in "50 >bank text".
  return rows.map(
    (row) =>
      `${row.movement_type}/${row.concept} ${row.amount} ${row.source_type ?? ""}>${row.destination_type ?? ""} ${row.description}`,
  )
}
