/*
 * Exercises the account listing through the REST server, signed in as the owner, on a test
 * database. One case reads an empty shop; the other creates accounts of each kind, makes two
 * transfers out of one wallet and then compares the listing, its totals and the audit of the
 * books.
 */
import { expect, test } from "vitest"
import { auditBooks } from "../../../tests/support/books.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addCashier, archiveAccount } from "../../../tests/support/fixtures/money.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
const call = await startRestServer()

/**
 * Gives back the payload alone, so a refused request shows up only in the expectations that
 * follow.
 */
const send = async (signature: `${string} /${string}`, body?: unknown) =>
  (await call(signature, { as: OWNER, body })).reply.payload

test("a shop without accounts has nothing anywhere", async () => {
  expect(await send("GET /treasury/accounts")).toEqual({
    cashRegisters: [],
    banks: [],
    wallets: [],
    totals: { cashRegisters: 0, banks: 0, wallets: 0, grand: 0 },
  })
})

test("every account in use is listed by name, and a transfer changes neither the total nor the books", async () => {
  // A register without a user has no holder name; it is listed as "Sin asignar", after the named
  // ones.
  await getDataSource().insertInto("cash_register").values({ user_id: null, balance: 0 }).execute()
  // Zoe is created before Ana, so an order by id instead of by name would fail below.
  const zoe = await addCashier(0, 0, "Zoe")
  await addCashier(0, 0, "Ana")
  const bank = await send("POST /banks", { name: "Popular", account_number: "77", initial_balance: 0.1 })
  const wallet = await send("POST /wallets", { name: "Fondo", initial_balance: 100.2 })
  const empty = await send("POST /wallets", { name: "Ahorro" })
  // Its 9 must be missing from the wallets and from the totals alike.
  await archiveAccount("wallets", (await send("POST /wallets", { name: "Vieja", initial_balance: 9 })).id)

  const from = { sourceType: "wallet", sourceId: wallet.id }
  await send("POST /accounts/transfer", {
    ...from,
    destinationType: "bank",
    destinationId: bank.id,
    amount: 30,
  })
  await send("POST /accounts/transfer", {
    ...from,
    destinationType: "user",
    destinationId: zoe.user_id,
    amount: 20,
  })

  // The wallet keeps 100.2 - 30 - 20 = 50.2 and the bank has 0.1 + 30 = 30.1; with Zoe's 20 that
  // is 100.3, the sum of the two opening balances.
  expect(await send("GET /treasury/accounts")).toMatchObject({
    cashRegisters: [
      { userName: "Ana Ruiz", balance: 0 },
      { userName: "Zoe Ruiz", balance: 20 },
      { userName: "Sin asignar", balance: 0 },
    ],
    banks: [{ id: bank.id, name: "Popular", accountNumber: "77", balance: 30.1 }],
    wallets: [
      { id: empty.id, name: "Ahorro", balance: 0 },
      { id: wallet.id, name: "Fondo", balance: 50.2 },
    ],
    totals: { cashRegisters: 20, banks: 30.1, wallets: 50.2, grand: 100.3 },
  })
  expect(await auditBooks()).toEqual({})
})
