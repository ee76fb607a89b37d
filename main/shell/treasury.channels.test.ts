/*
 * Drives the money, till and staff channels as a window would, once on the server's machine and
 * once on a till that is its client, and checks that both behave alike. Answers, refusals and
 * resulting balances are compared with fixed figures, and some lists with those of the routes.
 * `broadcast` is replaced by a spy, and `news` reads and empties it, so each check sees only the
 * events since the one before. The last tests leave the two modes to cover a missing user, an
 * unreachable server and the routes themselves.
 */
import { beforeEach, describe, expect, test, vi } from "vitest"
import { auditBooks } from "../../tests/support/books.ts"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { ask } from "../../tests/support/drivers/bridge.ts"
import { startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { useRoad } from "../../tests/support/drivers/roads.ts"
import { addProduct, addUser } from "../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../tests/support/fixtures/staff.ts"
import { findFreePort } from "../../tests/support/stand-ins/free-port.ts"
import { registerEmployeeController } from "../access/staff/employees.channels.ts"
import { registerPOSDataController } from "../catalogue/till-data/pos-data.channels.ts"
import { getDataSource } from "../database/data-source.ts"
import { type CurrentUser, clearCurrentUser } from "../identity/acting-user.ts"
import { broadcast } from "../service-access/bridge/channels.ts"
import { setAppMode, setServerUrl } from "../service-access/machine/machine-settings.ts"
import { registerAccountController } from "../treasury/banks/bank-accounts.channels.ts"
import { registerExpensesController } from "../treasury/expenses/expenses.channels.ts"

// Only `broadcast` is replaced. The rest of the module stays real, because the controllers
// register their channels through it.
vi.mock(import("../service-access/bridge/channels.ts"), async (original) => ({
  ...(await original()),
  broadcast: vi.fn(),
}))

useTestDatabase()
useFreshDataFolder()
const call = await startRestServer()
registerPOSDataController()
registerAccountController()
registerExpensesController()
registerEmployeeController()

let ana: CurrentUser
beforeEach(async () => {
  ana = await addUser("owner")
  // Empties the spy, so that events from earlier tests or from adding the user are not counted in
  // this one.
  news()
})

/** What the windows were told since the last look. */
function news() {
  // A set, so the tests learn which events were sent and in what order they first came, but not
  // how often.
  const events = new Set(vi.mocked(broadcast).mock.calls.map(([event]) => event))
  vi.mocked(broadcast).mockClear()
  return [...events]
}

const REGISTER = "cash-register:updated"

describe.each(["server", "client"] as const)("on a %s", (mode) => {
  // The outer `beforeEach` runs before this block's own, so `ana` exists by the time she signs in.
  const signIn = useRoad(mode)
  beforeEach(() => signIn(ana))

  test("money goes from a wallet through the drawer to a bank, and the windows hear of it", async () => {
    const wallet = await ask("offline:create-wallet", { name: `Fondo ${mode}`, initial_balance: 300 })
    const { id } = await ask("offline:create-bank", { name: mode, account_number: "1" })
    // Making the bank available at the till is what the list of payment banks below relies on.
    await ask("offline:update-bank", id, { name: mode, account_number: "2", available_in_pos: true })
    // Sends the created wallet back as a new one, which repeats its name.
    await expect(ask("offline:create-wallet", wallet)).rejects.toThrow(
      "Ya existe una billetera con el mismo nombre",
    )
    await expect(ask("offline:update-wallet", 99_999, { name: "x" })).rejects.toThrow(
      "Billetera no encontrada",
    )
    // The match is on the whole object: the till gets the id and the name of a bank, and no
    // balance.
    expect(await ask("offline:get-pos-payment-banks")).toContainEqual({ id, name: mode })
    const offered = await ask("offline-account:get-transfer-destinations", "wallet", wallet.id)
    expect(offered.destinations).toContainEqual({ id, name: mode, balance: 0, type: "bank" })

    const toDrawer = {
      sourceType: "wallet",
      sourceId: wallet.id,
      destinationType: "user",
      destinationId: ana.user_id,
    } as const
    // One more than the 300 in the wallet. The refusal comes back as an answer and not as a thrown
    // error, and no window is told.
    expect(await ask("offline-account:transfer", { ...toDrawer, amount: 301 })).toEqual({
      success: false,
      message: "Saldo insuficiente. Disponible: 300.00",
    })
    expect(news()).toEqual([])
    expect(await ask("offline-account:transfer", { ...toDrawer, amount: 200 })).toEqual({
      success: true,
      message: "Traslado de 200.00 a Ana Ruiz completado exitosamente",
    })
    // This channel announces the accounts as well as the register. The drawer's own transfer below
    // announces only the register.
    expect(news()).toEqual([REGISTER, "accounts:updated"])

    // No source is named: the money leaves the drawer of whoever is signed in, and 200 becomes
    // 150.
    expect(
      await ask("offline:transfer-cash", { destinationType: "bank", destinationId: id, amount: 50 }),
    ).toEqual({
      success: true,
      message: "Traslado completado exitosamente",
    })
    expect(news()).toEqual([REGISTER])

    const expense = await ask("offline:create-expense", {
      amount: 20,
      description: `Hielo ${mode}`,
      source_type: "bank",
      source_id: id,
    })
    // The bank paid, yet this channel still announces the register. The route for expenses, tested
    // further down, does so only when a register paid.
    expect(news()).toEqual([REGISTER])
    // The search text is the mode, which stands in the expense's description.
    expect(await ask("offline:get-expenses", mode)).toMatchObject({ total: 1, totalAmount: 20 })
    expect(await ask("offline:get-expenses", undefined, "2020-01-01", "2020-01-02")).toMatchObject({
      total: 0,
    })
    expect(await ask("offline:void-expense", expense.id)).toEqual({ message: "Gasto anulado exitosamente" })
    expect(news()).toEqual([REGISTER])
    // The void leaves an alert that names the expense, and it is the first in the list.
    const { alerts } = (await call("GET /app-alerts", { as: ana })).reply.payload
    expect(alerts[0].payload.expense_id).toBe(expense.id)

    // Newest first and without signs: the void, the expense, then the transfer. The bank gained
    // 50, lost 20 and got 20 back, so it holds 50 again.
    expect((await ask("offline:get-movements", "bank", id)).map(({ amount }) => amount)).toEqual([20, 20, 50])
    expect((await ask("offline:get-banks"))[0]).toMatchObject({ account_number: "2", balance: 50 })
    // 300 less the 200 that went to the drawer. The drawer then gave 50 to the bank, which leaves
    // the 150 checked next.
    expect((await ask("offline:get-wallets"))[0]).toMatchObject({ balance: 100 })
    expect((await ask("offline:get-expense-payment-methods")).cash_registers).toMatchObject([
      { balance: 150 },
    ])
    expect(await auditBooks()).toEqual({})
  })

  test("the till's lists are those of the routes", async () => {
    await addProduct()
    for (const list of ["items", "customers"] as const) {
      expect(await ask(`offline:get-pos-${list}`)).toEqual(
        (await call(`GET /pos-data/${list}`, { as: ana })).reply.payload,
      )
    }
    const { destinations } = await ask("offline:get-transfer-destinations")
    // Nobody is offered their own drawer as a destination.
    expect(destinations?.users.some(({ id }) => id === ana.user_id)).toBe(false)
  })

  test("an employee's new password reaches the account under which they act", async () => {
    // An employee and the account they sign in with have separate ids. The channels take the
    // first, while the password is stored under the second.
    const { id, user_id } = await ask("offline:create-employee", {
      name: "Luis",
      login_enabled: true,
      username: `luis${mode}`,
      password: "secreto-1",
    })
    // Reads the table directly and compares the stored value before and after, without needing to
    // know its form.
    const stored = () =>
      getDataSource().selectFrom("users").select("password").where("id", "=", user_id).execute()
    const before = await stored()
    await ask("offline:update-employee-credentials", id, { password: "secreto-2" })
    expect(await stored()).not.toEqual(before)
    await ask("offline:update-employee", id, { name: "Luis Gil" })
    await ask("offline:toggle-employee-login", id, false)
    expect(await ask("offline:get-employees")).toContainEqual(
      expect.objectContaining({ id, name: "Luis Gil", login_enabled: false }),
    )
  })

  test("who holds no key is refused as the routes refuse", async () => {
    // The claims of an employee without permissions are laid over those of `ana`, so the requests
    // come from somebody who may do nothing.
    await signIn({ ...ana, ...(await addStaff(`Nadie ${mode}`, [])).claims })
    await expect(ask("offline:create-wallet", { name: "Mía" })).rejects.toThrow("Sin permisos")
    await expect(ask("offline:get-movements", "bank", 1)).rejects.toThrow("Sin permisos")
    await expect(ask("offline:get-expenses")).rejects.toThrow("Sin permisos")
    await expect(ask("offline:update-employee-credentials", 1, { password: "secreto-3" })).rejects.toThrow(
      "Sin permisos",
    )
    // Voiding an expense has a message of its own, because it asks for an administrator.
    await expect(ask("offline:void-expense", 1)).rejects.toThrow(
      "Solo un administrador puede anular un gasto.",
    )
    expect(news()).toEqual([])
  })
})

/**
 * An amount of zero is refused by itself, so the message that comes back tells which check ran
 * first.
 */
const NOTHING = {
  sourceType: "bank",
  sourceId: 1,
  destinationType: "bank",
  destinationId: 2,
  amount: 0,
} as const

test("with nobody signed in, a transfer says so before it looks at the amount", async () => {
  setAppMode("server")
  clearCurrentUser()
  expect(await ask("offline-account:transfer", NOTHING)).toEqual({
    success: false,
    message: "Usuario no autenticado",
  })
})

test("a till without its server gets empty lists, and a refusal for whatever would move money", async () => {
  setAppMode("client")
  // A port that was just found free has nobody listening, so every request to the server fails at
  // once.
  setServerUrl(`http://127.0.0.1:${await findFreePort()}`)
  // The fourth entry is a check and not a result. It runs along with the three reads, and its
  // value is not used.
  const [banks, sources, destinations] = await Promise.all([
    ask("offline:get-pos-payment-banks"),
    ask("offline:get-expense-payment-methods"),
    ask("offline-account:get-transfer-destinations", "bank", 1),
    expect(ask("offline:void-expense", 1)).rejects.toThrow(),
  ])
  expect([banks, sources]).toEqual([[], { wallets: [], banks: [], cash_registers: [] }])
  expect(destinations).toEqual({ success: false, message: expect.any(String), destinations: [] })
  // The amount is refused with its own message although no server answers, so it is checked before
  // the server is needed.
  for (const channel of ["offline:transfer-cash", "offline-account:transfer"] as const) {
    expect(await ask(channel, NOTHING)).toEqual({ success: false, message: "El monto debe ser mayor a cero" })
  }
  expect(news()).toEqual([])
})

test("the routes tell the windows whenever a register moved, and only then", async () => {
  // Adds the events of this one request to its answer. `news` empties the spy each time, so
  // nothing carries over to the next call.
  const post = async (path: `/${string}`, body?: object) => {
    const { reply } = await call(`POST ${path}`, { as: ana, body })
    return { ...reply.payload, told: news() }
  }
  const wallet = (await post("/wallets", { name: "Caja fuerte", initial_balance: 500 })).id
  const bank = (await post("/banks", { name: "Popular", account_number: "3" })).id
  const transfer = (destinationType: string, destinationId: number) =>
    post("/accounts/transfer", {
      sourceType: "wallet",
      sourceId: wallet,
      destinationType,
      destinationId,
      amount: 100,
    })
  // Wallet to bank touches no drawer, so the windows hear nothing. The same amount to a user does
  // move one.
  expect((await transfer("bank", bank)).told).toEqual([])
  expect((await transfer("user", ana.user_id)).told).toEqual([REGISTER])

  // A day and a half back with a daily period, so there is a period to pay.
  const start_date = new Date(Date.now() - 36 * 3_600_000).toISOString()
  const rent = await post("/fixed-expenses", {
    name: "Arriendo",
    amount: 50,
    period_unit: "day",
    period_quantity: 1,
    start_date,
  })
  const [period] = (await call(`GET /fixed-expenses/${rent.id}/periods`, { as: ana })).reply.payload
  // The same three steps for each source: an expense, its void, and a payment towards the period.
  // The period costs 50 and gets 10 each time, so it can be paid twice.
  for (const [source_type, told] of [
    ["bank", []],
    ["cash_register", [REGISTER]],
  ] as const) {
    const payment = { source_type, source_id: bank, amount: 10 }
    const expense = await post("/expenses", { ...payment, description: "Taxi" })
    expect(expense).toMatchObject({ amount: 10, told })
    expect((await post(`/expenses/${expense.id}/void`)).told).toEqual(told)
    expect(
      await post(`/fixed-expenses/${rent.id}/periods/pay`, { ...payment, period_ids: [period.id] }),
    ).toMatchObject({ paid_total: 10, told })
  }
  // The drawer received 100, and after one expense, its void and one payment it holds 90. An
  // expense of 999 is therefore refused, and a refusal is not announced.
  expect(
    (await post("/expenses", { source_type: "cash_register", amount: 999, description: "Taxi" })).told,
  ).toEqual([])
})
