/*
 * Lists, reads, creates and edits bank and wallet accounts with one set of functions, which look
 * up table, validation and messages in `KINDS` by account kind. A balance is set here only at
 * creation, together with its ledger movement in one transaction. Duplicates are left to the
 * database to detect and are then turned into the message of that kind.
 */
import { sql } from "kysely"
import { z } from "zod"
import { parseAmount } from "../../../common/amounts.ts"
import { conflict, invalidInput, notFound } from "../../../common/business-error.ts"
import type { BankRecord, WalletRecord } from "../../../common/treasury/bank-accounts.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import type { Bank, Filled, Wallet } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { refuseDuplicates } from "../../database/unique-violation.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { parseBody, requiredText } from "../../service-access/rest/request-values.ts"
import { writeFinancialMovement } from "../accounts/ledger.ts"

type Body = Record<string, unknown>

const name = requiredText("El nombre es obligatorio")

/** Banks and wallets are kept alike; this is all in which they differ. */
const KINDS = {
  bank: {
    table: "banks",
    schema: z.object({
      name,
      account_number: requiredText("El número de cuenta es obligatorio"),
      account_type: z.enum(["savings", "checking"], "El tipo de cuenta no es válido").optional(),
      available_in_pos: z.boolean("available_in_pos debe ser un valor booleano").default(false),
    } satisfies Filled<Bank, "balance">),
    opening: "Saldo inicial de cuenta bancaria",
    missing: "Cuenta bancaria no encontrada",
    taken: () => conflict("Ya existe una cuenta bancaria con el mismo nombre y número"),
  },
  wallet: {
    table: "wallets",
    schema: z.object({ name } satisfies Filled<Wallet, "balance">),
    opening: "Saldo inicial de billetera",
    missing: "Billetera no encontrada",
    // An `invalidInput`, which reaches the client as 400, where a duplicate bank answers 409.
    taken: () => invalidInput("Ya existe una billetera con el mismo nombre"),
  },
} as const

export type AccountKind = keyof typeof KINDS
type AccountRecord = BankRecord | WalletRecord

/**
 * The id settles the order of accounts created at the same moment.
 */
export async function listAccounts(kind: AccountKind): Promise<AccountRecord[]> {
  const accounts = await getDataSource()
    .selectFrom(KINDS[kind].table)
    .selectAll()
    .where("is_archived", "=", false)
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  return accounts.map(withIsoMoments)
}

/**
 * Finds archived accounts too, unlike the list, and throws if the id is unknown. Reading through
 * `tx` shows what the caller's transaction has already changed.
 */
export const readAccount = async (tx: Tx, kind: AccountKind, id: number): Promise<AccountRecord> =>
  withIsoMoments(
    await tx.selectFrom(KINDS[kind].table).selectAll().where("id", "=", id).executeTakeFirstOrThrow(),
  )

/** What it holds from the start enters the ledger like any other money. */
export function createAccount(kind: AccountKind, body: Body): Promise<AccountRecord> {
  const { table, schema, opening, taken } = KINDS[kind]
  const fields = parseBody(schema, body)
  // Read apart from the schema, which doesn't know this field; absent or null counts as 0.
  const balance = parseAmount(body.initial_balance ?? 0, {
    zeroAllowed: true,
    message: "El saldo inicial debe ser un número mayor o igual a cero",
  })
  const user = getCurrentUser()
  const creation = inTransaction(async (tx) => {
    const account = await tx
      .insertInto(table)
      .values({ ...fields, balance, ...stampOf(user) })
      .returningAll()
      .executeTakeFirstOrThrow()
    // An account opened at 0 gets no movement. A failure while writing one also undoes the insert,
    // so no opening balance stands without its ledger row.
    if (balance > 0) {
      await writeFinancialMovement(
        tx,
        {
          amount: balance,
          movementType: "INCOME",
          concept: "INITIAL_BALANCE",
          description: `${opening}: ${account.name}`,
          destination: { type: kind, id: account.id },
        },
        user,
      )
    }
    return withIsoMoments(account)
  })
  return refuseDuplicates(creation, taken())
}

/** Never the balance: that changes only with a movement. */
export async function updateAccount(kind: AccountKind, id: number, body: Body): Promise<AccountRecord> {
  const { table, schema, missing, taken } = KINDS[kind]
  // Fields that the schema gives a default are overwritten even when the body omits them: a bank
  // edit without `available_in_pos` sets it to false.
  const change = getDataSource()
    .updateTable(table)
    .set({ ...parseBody(schema, body), updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .where("is_archived", "=", false)
    .returningAll()
    .executeTakeFirst()
  const account = await refuseDuplicates(change, taken())
  // No row came back: the id is unknown or the account is archived, and the caller can't tell
  // which.
  if (!account) throw notFound(missing)
  return withIsoMoments(account)
}
