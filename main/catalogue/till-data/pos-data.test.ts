/*
 * Runs the till's routes, and the cash register routes next to them, against a real REST server
 * and a test database. The first part covers what a till loads, the rest how cash leaves a
 * register: by transfer, by closing and by an owner's adjustment. Tests that move money compare
 * the balance with the register's log, and some with the ledger too, so that a refusal is shown to
 * leave no trace in them.
 */
import { describe, expect, test } from "vitest"
import { REGISTER_CHANGED } from "../../../common/treasury/cash-close.ts"
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"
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
import { addBank, addCustomer, addProduct, addUser, addWallet } from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
/**
 * Started once while the file loads and shared by the tests, which each add the users and accounts
 * that they need.
 */
const call = await startRestServer()

describe("what a till loads", () => {
  test("the catalogue: newest base first, presentations after their base, stock in the unit sold", async () => {
    const [box, half] = await getDataSource()
      .insertInto("packagings")
      .values([24, 6].map((value) => ({ name: `Caja x${value}`, value, created_by: "Ana" })))
      .returning("id")
      .execute()
    // The base has 30 units and is sold by the box of 24, so it shows 30 / 24 = 1.25. The
    // six-pack's own stock of 0 does not matter: it draws on the base and shows 30 / 6 = 5.
    const beer = await addProduct({ name: "Cerveza", stock: 30, packaging_id: box!.id })
    await addProduct({ name: "Sixpack", parent_id: beer, packaging_id: half!.id, stock: 0 })
    await addProduct({ name: "Oculta", parent_id: beer, show_in_pos: false })
    // The base is hidden but its presentation is not, so "Media docena" is still listed. With 7
    // units, 7 / 6 gives 1 whole pack.
    const rice = await addProduct({ name: "Bulto", stock: 7, show_in_pos: false })
    await addProduct({ name: "Media docena", parent_id: rice, packaging_id: half!.id })
    // Archiving a base takes its presentations along: "Huérfana" must not appear.
    const gone = await addProduct({ name: "Archivado", archived: true, stock: 0 })
    await addProduct({ name: "Huérfana", parent_id: gone })
    const combo = await addProduct({ name: "Combo", product_type: "COMBO" })
    // Two of each component go into a combo. The beer is enough for 15 and the rice for 7 / 2, so
    // 3 whole ones. The archived component has no stock and would bring this to 0 if it counted.
    await getDataSource()
      .insertInto("combo_components")
      .values(
        [beer, rice, gone].map((id) => ({ combo_product_id: combo, component_product_id: id, quantity: 2 })),
      )
      .execute()
    await getDataSource()
      .insertInto("product_prices")
      .values([900, 700].map((sale_price) => ({ product_id: beer, sale_price, created_by: "Ana" })))
      .execute()

    const items: PosCatalogItem[] = (await call("GET /pos-data/items", { as: OWNER })).reply.payload
    // The order follows the base and not the row itself: rice was added after beer, so its
    // presentation stands ahead of both beer rows although its base is not shown.
    expect(items.map(({ name, stock }) => `${name} ${stock}`)).toEqual([
      "Combo 3",
      "Media docena 1",
      "Cerveza 1.25",
      "Sixpack 5",
    ])
    // The short list, for a till that knows the goods, counts them alike.
    expect((await call("GET /pos-data/stock", { as: OWNER })).reply.payload).toEqual(
      expect.arrayContaining(items.map(({ id, stock, parent }) => [id, stock, parent?.stock ?? null])),
    )
    expect(items[2]).toMatchObject({
      bar_code: "",
      parent: null,
      prices: [{ sale_price: 900 }, { sale_price: 700 }],
    })
    // The parent's stock is given in single units, 30, and not in boxes as in the parent's own
    // row.
    expect(items[3]).toMatchObject({
      parent: { id: beer, stock: 30 },
      packaging: { value: 6, is_auto: false },
    })
  })

  test("customers, banks and destinations", async () => {
    // The register holds 80 with a base of 100. That is 20 short, and the summary must give 0 as
    // available, not -20.
    const ana = await addCashier(80, 100)
    const read = async (path: `/${string}`) => (await call(`GET ${path}`, { as: ana })).reply.payload
    const id = await addCustomer({ is_archived: true })
    const current = await addCustomer({ phone: "3105557788" })
    const shown = { available_in_pos: true }
    // Three banks: one shown at the till, one shown but archived below, and one not shown. Only
    // the first takes payments, while the first and the third can receive a transfer, which makes
    // the two destinations counted further down.
    const [atTill, archived] = [await addBank(5, shown), await addBank(0, shown), await addBank()]
    await archiveAccount("banks", archived)
    const { name } = await accountRow("banks", atTill)

    // Archived customers are sent as well, and the flag tells the till which they are.
    expect(await read("/pos-data/customers")).toEqual([
      {
        ...{ id: current, name: "Marta Gil", address: "", advance_balance: 0 },
        ...{ phone: "3105557788", is_archived: false },
      },
      { id, name: "Marta Gil", address: "", advance_balance: 0, phone: null, is_archived: true },
    ])
    expect(await read("/pos-data/payment-banks")).toEqual([{ id: atTill, name }])
    expect(await read("/pos-data/cash-summary")).toEqual({
      balance: 80,
      base_amount: 100,
      available_to_move: 0,
    })
    const luis = await addStaff("Luis", [])
    const gone = await addStaff("Archivado", [])
    await call(`PUT /employees/${gone.employeeId}/archive`, { as: OWNER })
    // The holder named by `from` is left out, since cash cannot go to where it comes from: "own"
    // leaves out Ana, who asks, and Luis's employee id leaves out Luis. The archived employee is
    // in none of the lists.
    const holders = async (from: string) => {
      const { destinations } = await read(`/pos-data/transfer-destinations?from=${from}`)
      return destinations.users.map(({ name }: { name: string }) => name)
    }
    expect([await holders("own"), await holders(String(luis.employeeId)), await holders("")]).toEqual([
      ["Luis"],
      ["Ana Ruiz"],
      ["Ana Ruiz", "Luis"],
    ])
    const { destinations } = await read("/pos-data/transfer-destinations")
    expect(destinations.banks).toHaveLength(2)
    const sources = await read("/cash-sources")
    expect(sources.banks).toContainEqual({ id: atTill, name: `${name} - 1`, balance: 5, type: "bank" })
    expect(sources.cash_registers).toMatchObject([
      { name: "Caja de Ana Ruiz", balance: 80, type: "cash_register" },
    ])
  })
})

describe("transfers of cash", () => {
  test("to a user without a register: both logs and the ledger tell of it, to the cent", async () => {
    const [ana, luis] = [await addCashier(300), await addUser("employee")]
    // Half a cent is rounded up, so 10.01 moves. Both balances, both logs and the ledger must
    // carry that same amount: 300 - 10.01 = 289.99.
    const body = { amount: 10.005, destinationType: "user", destinationId: luis.user_id }
    const { reply } = await call("POST /pos-data/transfer-cash", { as: ana, body })
    expect(reply.payload).toEqual({ message: "Traslado completado exitosamente" })
    expect([await cashOf(ana), await cashOf(luis)]).toEqual([289.99, 10.01])
    expect(await cashLogOf(ana)).toEqual(["CASH_TRANSFER_OUT 10.01 Traslado a Luis Ruiz"])
    expect(await cashLogOf(luis)).toEqual(["CASH_TRANSFER_IN 10.01 Traslado desde Caja de Ana Ruiz"])
    // One movement makes a line in each of the two registers' logs but a single entry in the
    // ledger.
    expect(await ledgerBy(ana)).toEqual([
      "TRANSFER/TRANSFER 10.01 cash_register>external Traslado de efectivo a Luis Ruiz",
    ])
  })

  // An amount of 0.004 rounds to 0 and is refused as such. The cases about the amount name no type
  // of destination, so they also show that the amount and the balance are judged before the
  // destination is looked for. A type that is not known is answered like a bank that does not
  // exist.
  test.each([
    [{ amount: 0.004 }, "400 El monto debe ser mayor a cero"],
    [{ amount: "NaN" }, "400 El monto debe ser mayor a cero"],
    [{ amount: 300.01 }, "500 Saldo insuficiente en caja. Disponible: 300.00"],
    [{ destinationType: "user" }, "500 Usuario destino no encontrado"],
    [{ destinationType: "wallet" }, "500 Wallet destino no encontrado"],
    [{ destinationType: "users; --" }, "500 Banco destino no encontrado"],
  ])("%j is refused", async (sent, refusal) => {
    const ana = await addCashier(300)
    // The id belongs to no account, and the case's own fields go over these defaults.
    const body = { amount: 1, destinationId: 999_999, ...sent }
    expect(refusalOf(await call("POST /pos-data/transfer-cash", { as: ana, body }))).toBe(refusal)
    // The balance and an empty log together show that nothing was written before the refusal.
    expect([await cashOf(ana), await cashLogOf(ana)]).toEqual([300, []])
  })
})

describe("closing a register with a base of 100", () => {
  // Each row gives the balance on the books, the cash counted, what must move and the log. What
  // moves is the count less the base: 120 - 100 = 20. A difference is logged first. With 150 on
  // the books and 170 counted, the 70 leave in two steps, the 50 that the books had above the base
  // and then the surplus of 20. With 50 on the books there was nothing above the base, so one
  // transfer of 20 is enough.
  test.each([
    [150, 150, 50, ["CASH_TRANSFER_OUT 50"]],
    [150, 120, 20, ["CASH_SHORTAGE 30", "CASH_TRANSFER_OUT 20"]],
    [150, 170, 70, ["CASH_OVERAGE 20", "CASH_TRANSFER_OUT 50", "CASH_TRANSFER_OUT 20"]],
    [150, 100, 0, ["CASH_SHORTAGE 50"]],
    [50, 120, 20, ["CASH_OVERAGE 70", "CASH_TRANSFER_OUT 20"]],
    [-50, 100, 0, ["CASH_OVERAGE 150"]],
  ])("%d expected and %d counted moves %d and leaves the base", async (system, counted, moved, rows) => {
    const [ana, wallet] = [await addCashier(system, 100), await addWallet()]
    const body = {
      reconcile: true,
      counted_amount: counted,
      destinationType: "wallet",
      destinationId: wallet,
    }
    expect((await call("POST /pos-data/close-cash", { as: ana, body })).reply.payload).toEqual({
      message: "Cierre de caja completado exitosamente",
      moved_amount: moved,
      difference: counted - system,
      new_balance: 100,
    })
    // Only the kind and the amount are compared; the limit of 2 drops the description that follows
    // them.
    expect((await cashLogOf(ana)).map((line) => line.split(" ", 2).join(" "))).toEqual(rows)
    expect([await cashOf(ana), await balanceOf("wallets", wallet)]).toEqual([100, moved])
  })

  test("moves nothing into itself, nor to who no longer works here", async () => {
    const ana = await addCashier(150, 100)
    const gone = await addStaff("Jubilado", [])
    await call(`PUT /employees/${gone.employeeId}/archive`, { as: OWNER })
    // The destination is a user, so passing Ana's own claims aims the cash at the register that it
    // comes from.
    const close = async ({ user_id }: { user_id: number }, amounts: object) => {
      const body = { ...amounts, destinationType: "user", destinationId: user_id }
      return refusalOf(await call("POST /pos-data/close-cash", { as: ana, body }))
    }
    const same = "500 El origen y el destino son la misma cuenta"
    expect([
      await close(ana, { reconcile: true, counted_amount: 170 }),
      await close(ana, { amount_to_transfer: 50 }),
      await close(gone.claims, { amount_to_transfer: 50 }),
    ]).toEqual([same, same, "500 La cuenta destino está archivada"])
    // The first attempt counted 170 against 150, yet no overage of 20 may remain in the log: the
    // difference and the transfer are recorded together or not at all.
    expect([await cashOf(ana), await cashLogOf(ana), await ledgerBy(ana)]).toEqual([150, [], []])
  })

  test("without counting, the base may leave too", async () => {
    const [ana, bank] = [await addCashier(150, 100), await addBank()]
    // All 150 leave, including the base of 100. Nothing is counted here, so the difference is 0
    // and the register ends at 0 instead of at its base.
    const body = { amount_to_transfer: 150, destinationType: "bank", destinationId: bank }
    const { reply } = await call("POST /pos-data/close-cash", { as: ana, body })
    expect(reply.payload).toMatchObject({ moved_amount: 150, difference: 0, new_balance: 0 })
    expect(await balanceOf("banks", bank)).toBe(150)
  })

  // Books and base are both 100. Counting 100 therefore leaves neither a difference nor cash to
  // move, and 99.99 no longer covers the base. A count of 130 passes those checks and fails only
  // at the destination, so its overage of 30 must not stay behind either. A count sent as text is
  // refused, not converted.
  test.each([
    [{ reconcile: true, counted_amount: "100" }, "400 counted_amount inválido"],
    [
      { reconcile: true, counted_amount: 100, destinationId: null },
      "400 Destino requerido para conciliar caja",
    ],
    [
      { reconcile: true, counted_amount: 99.99 },
      "400 El efectivo contado no alcanza para cubrir el fondo fijo",
    ],
    [{ reconcile: true, counted_amount: 100 }, "400 Nada que registrar"],
    [{ reconcile: true, counted_amount: 130 }, "500 Banco destino no encontrado"],
    [{ amount_to_transfer: -1 }, "400 amount_to_transfer inválido"],
    [{ amount_to_transfer: 0, destinationType: "" }, "400 Nada que registrar"],
    [{ amount_to_transfer: 1, destinationType: "" }, "400 Destino requerido para transferir"],
    [{ amount_to_transfer: 100.01 }, "400 No se puede transferir más del saldo disponible en la caja"],
  ])("%j is refused and leaves nothing behind", async (sent, refusal) => {
    const ana = await addCashier(100, 100)
    const body = { destinationType: "bank", destinationId: 999_999, ...sent }
    expect(refusalOf(await call("POST /pos-data/close-cash", { as: ana, body }))).toBe(refusal)
    expect([await cashOf(ana), await cashLogOf(ana), await ledgerBy(ana)]).toEqual([100, [], []])
  })
})

test("everybody reads the own register, and only an owner adjusts it", async () => {
  const [ana, luis] = [await addCashier(5, 2), await addUser("employee")]
  // `seen_balance` is the balance that the user had in view. When it is left out, the adjustment
  // goes through without that comparison.
  const adjust = (as: typeof ana, target_balance: unknown, seen_balance?: number) =>
    call("POST /cash-register/adjust", { as, body: { target_balance, seen_balance } })
  expect(refusalOf(await adjust(luis, 1))).toBe("403 Solo el propietario puede ajustar el saldo de la caja")
  expect(refusalOf(await adjust(ana, "1"))).toBe(
    "400 El saldo objetivo debe ser un número mayor o igual a cero",
  )
  // The register goes from 5 to 9 and then to 0, so zero is a valid target. An adjustment that
  // still believes in 9 is then refused as out of date.
  for (const target of [9, 0]) await adjust(ana, target)
  expect(refusalOf(await adjust(ana, 3, 9))).toBe(`409 ${REGISTER_CHANGED}`)
  const read = async (as: typeof ana, path: string) =>
    (await call(`GET /cash-register/${path}`, { as })).reply.payload
  expect(await read(ana, "balance")).toEqual({ balance: 0, baseAmount: 2, updatedAt: expect.any(String) })
  // The newest line comes first: the step from 9 to 0 is written as 9 going out, not as the
  // target.
  expect(await read(ana, "logs?limit=1")).toMatchObject([{ direction: "OUT", amount: 9 }])
  // A negative limit is answered with an empty list and not with an error.
  expect(await read(luis, "logs?limit=-1")).toEqual([])
})

test("a dismissed employee's token neither empties the register nor writes its cash off as missing", async () => {
  // The claims are kept from before the dismissal and used again after it, as a token that is
  // still in circulation would be.
  const { claims, employeeId } = await addStaff("Despedido", ["canViewAllSales"])
  await call(`POST /employees/${employeeId}/cash-register/adjust`, {
    as: OWNER,
    body: { target_balance: 500 },
  })
  // One body serves both routes. Counting 0 would otherwise book the remaining 499 as a shortage.
  const body = {
    destinationType: "wallet",
    destinationId: await addWallet(),
    amount: 1,
    reconcile: true,
    counted_amount: 0,
  }
  const send = (path: string) => call(`POST /pos-data/${path}`, { as: claims, body })
  // The first transfer must succeed, so that the later 403 can only come from the dismissal and
  // not from a right that was lacking from the start.
  expect((await send("transfer-cash")).status).toBe(200)
  await call(`PUT /employees/${employeeId}/archive`, { as: OWNER })
  for (const path of ["transfer-cash", "close-cash"])
    expect(refusalOf(await send(path))).toBe("403 Sin permisos")
})

// JavaScript turns `true` and `[1]` into the number 1, so a loose conversion would take them for
// the user with id 1. They must be refused as no user at all. The register holds 5 and only 1 is
// sent, so the balance is not the reason.
test.each([[true], [[1]], [{ id: 1 }]])("%j names no account", async (destinationId) => {
  const body = { destinationType: "user", destinationId, amount: 1 }
  expect(refusalOf(await call("POST /pos-data/transfer-cash", { as: await addCashier(5), body }))).toBe(
    "500 Usuario destino no encontrado",
  )
})
