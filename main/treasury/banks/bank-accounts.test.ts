/*
 * Exercises bank and wallet accounts through a running REST server and a test database: creation,
 * edits, corrections, transfers, the change kept in a drawer, and the movement lists. Requests go
 * through `send`, and fixtures then read balances, register logs and ledger rows directly, so a
 * test checks what was stored as well as what was answered. Many tests tell accounts apart by
 * their amounts, so changing a fixture's balance usually changes the expected result too.
 */
import { describe, expect, test } from "vitest"
import type { TreasuryMovement } from "../../../common/treasury/bank-accounts.ts"
import type { TransferDestination } from "../../../common/treasury/cash-close.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import {
  accountRow,
  addCashier,
  archiveAccount,
  balanceOf,
  cashLogOf,
  cashOf,
  ledgerBy,
} from "../../../tests/support/fixtures/money.ts"
import { addBank, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"

useTestDatabase()
const call = await startRestServer()

/**
 * Requests act as the owner unless a third argument says otherwise, so refusals in the validation
 * tests don't come from a missing key.
 */
const send = (signature: `${string} /${string}`, body?: unknown, as: AccessTokenClaims = OWNER) =>
  call(signature, { as, body })
/**
 * Drops the status and keeps the payload, so use `send` where a refusal is expected.
 */
const read = async (path: `/${string}`) => (await send(`GET ${path}`)).reply.payload

test("a wallet is offered the other wallets, the banks and the registers; a bank no register; nobody an archived account", async () => {
  await addCashier(1)
  const luis = await addCashier(40, 0, "Luis")
  // A second register row for Luis. The list below must still offer him once, with the 40 of his
  // first register and not 999.
  await getDataSource().insertInto("cash_register").values({ user_id: luis.user_id, balance: 999 }).execute()
  // The balances 1 to 5 double as labels: "wallet 3" below can only be the wallet created with 3.
  const [wallet, bank] = [await addWallet(1), await addBank(2)]
  await addWallet(3)
  await archiveAccount("wallets", await addWallet(4))
  await archiveAccount("banks", await addBank(5))
  const offered = async (query: string) =>
    (await read(`/accounts/transfer-destinations?${query}`)).destinations.map(
      ({ type, balance }: TransferDestination) => `${type} ${balance}`,
    )
  // Wallet 1 is left out as the source itself, wallet 4 and bank 5 as archived. The order is part
  // of the expectation here.
  expect(await offered(`sourceType=wallet&sourceId=${wallet}`)).toEqual(["wallet 3", "bank 2", "user 40"])
  // Sorted first, so this checks only which accounts are offered, not their order. Luis's register
  // is absent because the source is a bank.
  expect((await offered(`sourceType=bank&sourceId=${bank}`)).sort()).toEqual(["wallet 1", "wallet 3"])
})

test("an account's opening balance enters the ledger, and an edit never touches it", async () => {
  const ana = await addUser()
  // Leaves out `available_in_pos`, which matters when the same object is sent again in the edit
  // below.
  const bank = { name: "Caja Social", account_number: "77" }
  const created = await send(
    "POST /banks",
    { ...bank, initial_balance: 150_000, available_in_pos: true },
    ana,
  )
  expect(created).toMatchObject({
    status: 201,
    reply: { payload: { account_type: "savings", balance: 150_000 } },
  })
  // Without `initial_balance` the wallet opens at 0 and writes no movement, so three accounts give
  // only two ledger rows.
  await send("POST /wallets", { name: "Vacía" }, ana)
  await send("POST /wallets", { name: "Fondo", initial_balance: 5 }, ana)
  expect(await ledgerBy(ana)).toEqual([
    "INCOME/INITIAL_BALANCE 150000 >bank Saldo inicial de cuenta bancaria: Caja Social",
    "INCOME/INITIAL_BALANCE 5 >wallet Saldo inicial de billetera: Fondo",
  ])
  // The schema has no `balance`, so the 1 is dropped and 150,000 stays. The missing
  // `available_in_pos` takes its default and turns the earlier true into false.
  await send(`PUT /banks/${created.reply.payload.id}`, { ...bank, account_type: "checking", balance: 1 })
  expect((await read("/banks"))[0]).toMatchObject({
    account_type: "checking",
    available_in_pos: false,
    balance: 150_000,
  })
  // Name and number both match the account created above, which is what makes it a duplicate.
  expect(refusalOf(await send("POST /banks", bank))).toBe(
    "409 Ya existe una cuenta bancaria con el mismo nombre y número",
  )
})

test("an archived account keeps its name, and takes neither edit nor correction", async () => {
  const id = await addWallet()
  await archiveAccount("wallets", id)
  const { name } = await accountRow("wallets", id)
  expect(await read("/wallets")).not.toContainEqual(expect.objectContaining({ id }))
  // The name is still taken although the list no longer shows the wallet that holds it.
  expect(refusalOf(await send("POST /wallets", { name }))).toBe(
    "400 Ya existe una billetera con el mismo nombre",
  )
  // The update matches only accounts that are not archived, so an archived one gets the same
  // answer as an unknown id.
  expect(refusalOf(await send(`PUT /wallets/${id}`, { name: "x" }))).toBe("404 Billetera no encontrada")
  // Valid in itself, so that the archived state is the only reason left for the refusal.
  const correction = { amount: 1, description: "x", movement_type: "INCOME" }
  expect(refusalOf(await send(`POST /wallets/${id}/adjustments`, correction))).toBe(
    "422 La billetera está archivada.",
  )
})

/**
 * The description is 282 characters long with its outer spaces and 280 without them. It is
 * accepted below, so the limit applies to the trimmed text.
 */
const CORRECTION = { amount: 100, description: ` ${"x".repeat(280)} `, movement_type: "EXPENSE" }

test("a correction may empty an account, and is the owner's alone", async () => {
  const path = `POST /banks/${await addBank(100)}/adjustments` as const
  // Holds the banks key and sends an empty body: the 403 comes from the owner rule, and before any
  // field is validated.
  const { claims } = await addStaff("Tesorera", ["canAccessBanks"])
  expect(refusalOf(await send(path, {}, claims))).toBe(
    "403 Solo un administrador puede crear correcciones de caja.",
  )
  // Taking 100 from a balance of 100 is allowed and leaves 0; the cases below show that 100.01 is
  // not.
  expect(await send(path, CORRECTION)).toMatchObject({
    status: 201,
    reply: {
      payload: {
        bank: { balance: 0 },
        movement: { amount: 100, concept: "ADJUSTMENT", source_type: "bank" },
      },
    },
  })
})

// Each case replaces one field of a valid correction, so the message belongs to that field. The
// text "100" is refused although it reads as a number, and 0.004 is refused although it is above
// zero, being less than half a cent.
test.each([
  [{ amount: "100" }, "422 El monto debe ser mayor a cero."],
  [{ amount: 0.004 }, "422 El monto debe ser mayor a cero."],
  [{ description: "x".repeat(281) }, "422 La descripción es obligatoria (máx. 280 caracteres)."],
  [{ movement_type: "TRANSFER" }, "422 El tipo de movimiento debe ser INCOME o EXPENSE."],
  [{ amount: 100.01 }, "422 El monto excede el saldo disponible del banco."],
])("a correction is refused (%#)", async (body, refusal) => {
  const bank = await addBank(100)
  expect(refusalOf(await send(`POST /banks/${bank}/adjustments`, { ...CORRECTION, ...body }))).toBe(refusal)
  // A refused correction must leave the balance as it was.
  expect(await balanceOf("banks", bank)).toBe(100)
})

// The bodies for unknown ids are valid, so those cases get past validation to the lookup. The two
// 404 texts for a bank differ in their final full stop because the correction and the edit each
// have their own message.
test.each([
  ["POST /banks/999999/adjustments", CORRECTION, "404 Cuenta bancaria no encontrada."],
  ["PUT /banks/999999", { name: "x", account_number: "1" }, "404 Cuenta bancaria no encontrada"],
  [
    "POST /wallets",
    { name: "x", initial_balance: "NaN" },
    "400 El saldo inicial debe ser un número mayor o igual a cero",
  ],
  ["GET /accounts/transfer-destinations?sourceType=user", undefined, "400 sourceType debe ser wallet o bank"],
  [
    "GET /accounts/transfer-destinations?sourceType=bank&sourceId=0",
    undefined,
    "400 sourceId debe ser un número válido",
  ],
  ["GET /financial-movements", undefined, "400 account_type es requerido"],
  ["GET /financial-movements?account_type=bank", undefined, "400 account_id debe ser un número válido"],
  ["GET /treasury/movements?from=ayer", undefined, "400 from/to debe ser una fecha válida"],
] as const)("%s is refused", async (signature, body, refusal) => {
  expect(refusalOf(await send(signature, body))).toBe(refusal)
})

describe("a transfer between accounts", () => {
  test("writes an expense and an income with the same sides, and logs in a register", async () => {
    const [ana, luis, wallet] = [await addUser(), await addUser("employee"), await addWallet(300)]
    const { name } = await accountRow("wallets", wallet)
    const body = {
      sourceType: "wallet",
      sourceId: wallet,
      destinationType: "user",
      destinationId: luis.user_id,
      amount: 150.5,
    }
    expect((await send("POST /accounts/transfer", body, ana)).reply.payload).toEqual({
      message: "Traslado de 150.50 a Luis Ruiz completado exitosamente",
    })
    // 300 - 150.5 leaves 149.5 in the wallet, and the register gains the same 150.5.
    expect([await balanceOf("wallets", wallet), await cashOf(luis)]).toEqual([149.5, 150.5])
    expect(await cashLogOf(luis)).toEqual([`CASH_TRANSFER_IN 150.5 Traslado desde ${name}`])
    // One transfer gives two rows with the same source and destination; only type and description
    // tell them apart. A user as destination is stored as `external`.
    expect(await ledgerBy(ana)).toEqual([
      "EXPENSE/TRANSFER 150.5 wallet>external Traslado a Luis Ruiz",
      `INCOME/TRANSFER 150.5 wallet>external Traslado desde ${name}`,
    ])
  })

  // Each case overrides part of a transfer whose destination, 999,999, doesn't exist. The empty
  // override therefore tests the missing destination. An unknown source or too little money is
  // reported first, although the destination is missing in those cases too.
  test.each([
    [{ amount: "NaN" }, "400 El monto debe ser mayor a cero"],
    [{ sourceType: "cash_register" }, "400 sourceType inválido"],
    [{ sourceId: 999_999 }, "500 Cuenta origen no encontrada"],
    [{ amount: 500 }, "500 Saldo insuficiente. Disponible: 300.00"],
    [{}, "500 Cuenta destino no encontrada"],
    [{ destinationType: "user" }, "500 Cuenta destino no encontrada"],
  ])("of %j is refused", async (sent, refusal) => {
    const sourceId = await addBank(300)
    const body = {
      sourceType: "bank",
      sourceId,
      destinationType: "wallet",
      destinationId: 999_999,
      amount: 1,
      ...sent,
    }
    expect(refusalOf(await send("POST /accounts/transfer", body))).toBe(refusal)
    expect(await balanceOf("banks", sourceId)).toBe(300)
  })

  test("takes money out of an archived account, but puts none into it, nor does a register", async () => {
    const [bank, archived, ana] = [await addBank(300), await addWallet(50), await addCashier(100)]
    await archiveAccount("wallets", archived)
    // Names no source: the two requests to `/pos-data` draw on the register of the acting cashier
    // instead.
    const into = { destinationType: "wallet", destinationId: archived, amount: 10 }
    for (const refused of [
      await send("POST /accounts/transfer", { ...into, sourceType: "bank", sourceId: bank }),
      await send("POST /pos-data/transfer-cash", into, ana),
      await send("POST /pos-data/close-cash", { ...into, reconcile: true, counted_amount: 90 }, ana),
    ]) {
      expect(refusalOf(refused)).toBe("500 La cuenta destino está archivada")
    }
    // The register still holds 100 although the close was sent with a count of 90, so a refused
    // close leaves no adjustment behind.
    expect(await cashOf(ana)).toBe(100)

    const out = { sourceType: "wallet", sourceId: archived, destinationType: "bank", destinationId: bank }
    // Moves the whole balance out: 300 + 50 = 350 in the bank, 0 in the wallet. That the bank
    // still had its 300 also shows that the refused transfer took nothing.
    await send("POST /accounts/transfer", { ...out, amount: 50 })
    expect([await balanceOf("banks", bank), await balanceOf("wallets", archived)]).toEqual([350, 0])
  })

  test("needs the key of the account that it leaves", async () => {
    // Holds the wallets key only. Paying into a bank must work without the banks key, while taking
    // money out of one must not.
    const { claims } = await addStaff("Billetero", ["canAccessWallets"])
    const [wallet, bank] = [await addWallet(5), await addBank(5)]
    const transfer = async (
      sourceType: string,
      sourceId: number,
      destinationType: string,
      destinationId: number,
    ) =>
      (
        await send(
          "POST /accounts/transfer",
          { sourceType, sourceId, destinationType, destinationId, amount: 5 },
          claims,
        )
      ).status
    // The calls run in this order. The bank holds 10 by the second one, so its 403 is about the
    // key and not about funds.
    expect([
      await transfer("wallet", wallet, "bank", bank),
      await transfer("bank", bank, "wallet", wallet),
    ]).toEqual([200, 403])
  })
})

test("the change that the owner's drawer keeps comes from somewhere, and is never added twice", async () => {
  const ana = await addCashier(37_000)
  const wallet = await addWallet(120_000)
  // `wallet_id` is sent whatever the origin, so an origin other than "wallet" must leave the
  // wallet alone by itself.
  const keep = (base_amount: number, origin?: string, seen_base?: number) =>
    send("PUT /cash-register/base", { base_amount, origin, wallet_id: wallet, seen_base }, ana)
  const stands = async () => [await cashOf(ana), await balanceOf("wallets", wallet)]

  expect(refusalOf(await keep(100_000))).toBe("400 Elige de dónde sale el sencillo")
  // The base starts at 0, so the whole 120,001 would have to come from a wallet that holds
  // 120,000.
  expect(refusalOf(await keep(120_001, "wallet"))).toContain("Saldo insuficiente")
  expect(await stands()).toEqual([37_000, 120_000])
  // The first pass moves 100,000: 37,000 becomes 137,000 and 120,000 becomes 20,000. In the second
  // the base is already 100,000, the difference is 0 and nothing moves.
  for (const _ of ["once", "again"]) {
    expect((await keep(100_000, "wallet")).reply.payload).toEqual({ balance: 137_000, baseAmount: 100_000 })
    expect(await stands()).toEqual([137_000, 20_000])
  }
  // Only what is more than before moves.
  await keep(150_000, "drawer")
  // The step to 150,000 books 50,000 into the register, giving 187,000. Origin "balance" then
  // raises the base by 10,000 without moving or booking money.
  await keep(160_000, "balance")
  expect(await stands()).toEqual([187_000, 20_000])
  // A zero too many is taken back to where it came from.
  await keep(1_600_000, "drawer")
  await keep(160_000, "drawer")
  // Takes the last 20,000 out of the wallet, and the next call pays it back, so both balances end
  // where they were.
  await keep(180_000, "wallet")
  await keep(160_000, "wallet")
  expect(await stands()).toEqual([187_000, 20_000])
  // Another machine changed it: what is more or less now is not what was asked. A repeat changes nothing.
  expect(refusalOf(await keep(100_000, "drawer", 0))).toContain("409 El sencillo de esta caja cambió")
  // The base is already 160,000, so there is no difference, and the outdated `seen_base` of 0
  // isn't checked.
  expect((await keep(160_000, "drawer", 0)).reply.payload).toEqual({ balance: 187_000, baseAmount: 160_000 })
  await keep(90_000, "balance")
  expect(await stands()).toEqual([187_000, 20_000])

  const into = { destinationType: "wallet", destinationId: wallet }
  await send("POST /pos-data/close-cash", { reconcile: true, counted_amount: 187_000, ...into }, ana)
  // The close leaves the base of 90,000 in the drawer and sends the other 97,000 to the wallet,
  // which held 20,000.
  expect(await stands()).toEqual([90_000, 117_000])
  const { claims } = await addStaff("Zoe", ["canAccessWallets"])
  // The empty body would fail validation too; the 403 shows that the right is checked first.
  expect(refusalOf(await send("PUT /cash-register/base", {}, claims))).toContain("403")
})

test("the lists of movements keep to their bounds and pages, and name both sides", async () => {
  const [bank, ana] = [await addBank(), await addCashier(0)]
  const register = (await call("GET /cash-sources", { as: ana })).reply.payload.cash_registers[0].id
  // Row by row these get the amounts 1 to 4 and the days 1 to 4 January 2020, so an amount
  // identifies its row. The id 999,999 stands for an account that no longer has a name to look up.
  const sides = [
    ["bank", bank, "cash_register", register],
    ["cash_register", 999_999, "bank", bank],
    ["bank", 999_999, "external", ana.user_id],
    // So freight is stored that was paid in cash.
    ["cash_register", null, null, null],
  ] as const
  await getDataSource()
    .insertInto("financial_movements")
    .values(
      sides.map(([source_type, source_id, destination_type, destination_id], index) => ({
        ...{ source_type, source_id, destination_type, destination_id },
        ...({ movement_type: "TRANSFER", concept: "TRANSFER", created_by: "Ana", created_by_id: 1 } as const),
        amount: index + 1,
        created_at: `2020-01-0${index + 1}T20:00:00Z`,
      })),
    )
    .execute()
  const { name } = await accountRow("banks", bank)
  // The last row is from 20:00 UTC on the 4th, so a bound without a time has to reach to the end
  // of that day.
  const listed: TreasuryMovement[] = await read("/treasury/movements?to=2020-01-04")
  // Newest first, so the rows come in the reverse order of `sides`. An unknown bank or register
  // falls back to the name of its kind; `external` has no such name and gives null.
  expect(listed.map((row) => [row.source_name, row.destination_name])).toEqual([
    ["Ana", null],
    ["Banco", null],
    ["Caja de cajero", name],
    [name, "Ana Ruiz"],
  ])
  const amounts = async (query: string) =>
    (await read(`/financial-movements?account_type=bank&account_id=${bank}${query}`)).map(
      (row: TreasuryMovement) => row.amount,
    )
  // The bank is the source of row 1 and the destination of row 2; row 3 names another bank.
  expect(await amounts("")).toEqual([2, 1])
  expect(await amounts("&from=2020-01-02T20:00:00.000Z")).toEqual([2])
  // 15:00 at -05:00 is 20:00 UTC, the exact moment of row 1, so the bound is inclusive and its
  // offset is respected.
  expect(await amounts("&to=2020-01-01T15:00:00-05:00")).toEqual([1])
  expect(await amounts("&limit=1&offset=1")).toEqual([1])
})
