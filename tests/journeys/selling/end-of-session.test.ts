/*
 * Ends sessions in many ways, by a new signing secret, a removed token, a sign-out, a dismissal, a
 * new password or another server address, and checks that the windows close and that work in hand
 * waits for the person who began it. Two applications take part: one is a client of a REST server
 * that runs in this very process, the other needs none and stands for the server's own machine. A
 * test opens a till with a fresh token, fills a cart, ends the session, and signs in again to see
 * what is there. Both applications and the database live on from test to test.
 */
import { randomUUID } from "node:crypto"
import { SignJWT } from "jose"
import { sql } from "kysely"
import { beforeAll, expect, test } from "vitest"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { signIn } from "../../../main/access/sign-in/sign-in.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { getJwtSecret, renewJwtSecret } from "../../../main/identity/tokens.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { startRestServer } from "../../support/drivers/rest-server.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { PASSWORD, USERNAMES } from "../../support/fixtures/shop-people.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

useTestDatabase()
const RICE_CODE = "7701001000011"
let rice: number
beforeAll(async () => {
  rice = await addProduct({ name: "Arroz", bar_code: RICE_CODE, stock: 100, show_in_pos: true }, 1000)
})
// In this process, which can end every session as a night does.
const { url } = await startRestServer()
/**
 * A second address for the same process and database, for the test that moves the till.
 */
const moved = await startRestServer()
const till = useApplication({ server: () => url, as: "cajero" })

const shop = useApplication()
/**
 * Calls the server directly, without a window, for what the owner does elsewhere.
 */
const owner = callerAt(shop, "owner")

/**
 * Signs in within this process and hands the token over, which spares the login form. A cashier's
 * dashboard opens the till unasked, so openTill is told not to ask for it too.
 */
async function openTillAs(person: "owner" | "cajero", machine = till, editTicketId?: number) {
  const { access_token } = await signIn({ username: USERNAMES[person], password: PASSWORD })
  return openTill(access_token, machine, editTicketId, person === "cajero")
}

async function openTill(token: string, machine: typeof till, editTicketId?: number, opensByItself = false) {
  // The token has to be there before the dashboard opens, as its first reads are made with it.
  await machine.ask("auth:set-token", token)
  await machine.ask("auth:open-dashboard")
  // One that still reads would notice a session's end by itself.
  await (await machine.window("/dashboard")).waitForNetworkIdle()
  // Without a ticket id this is the ordinary till; with one, the till opens with that ticket's
  // goods.
  if (!opensByItself) await machine.ask("pos:open-window", { editTicketId })
  const page = await machine.window("/pos")
  await page.waitForSelector(".product-card")
  await page.waitForSelector(".who")
  return cashierAt(page)
}

/** Leads the dashboard to a page that reads, unless an earlier read has met the end and closed it. */
async function meetsTheEnd(machine = till) {
  // Begun before the page is led on and not awaited yet. The dashboard may close in the middle of
  // the navigation, which then fails, and that is as good as arriving; hence the empty catch. If
  // the navigation comes first, the closing is still awaited below.
  const isClosed = expect.poll(machine.routes).toEqual(["/login"])
  await Promise.race([isClosed, machine.goTo("/dashboard/banks").catch(() => {})])
  await isClosed
  await seesTheEnd(machine)
}

async function seesTheEnd(machine = till) {
  // Until the others have closed, any of them might still be asked.
  await expect.poll(machine.routes).toEqual(["/login"])
  // The login has to say why it is there, unlike after a sign-out, where the tests look for the
  // route alone.
  await cashierAt(await machine.window("/login")).sees("Tu sesión terminó. Inicia sesión de nuevo")
}

test("a session in use goes on, whether the till or one of its windows sends the change", async () => {
  const { user } = await signIn({ username: USERNAMES.owner, password: PASSWORD })
  // Signed here with the server's own secret, to get a valid token with just one hour left, which
  // the server replaces when a change is sent.
  const late = await new SignJWT({ user_id: user.id, type: user.type })
    .setProtectedHeader({ alg: "HS256" })
    .setExpirationTime("1h")
    .sign(getJwtSecret())
  const cashier = await openTill(late, till)
  await cashier.hold("Control", "c")
  await cashier.isAt("Nombre")
  await cashier.type("Rosalba")
  // Opening the till and its form has only read so far, and that leaves the token as it is.
  expect(await till.ask("auth:get-token")).toBe(late)
  await cashier.press("Enter")
  // The window gets its answer at some time after the key, so the new token is polled for.
  await expect.poll(() => till.ask("auth:get-token")).not.toBe(late)

  // The old token is put back to try the second road, a change that is sent over the till's
  // channel. Its answer has been awaited, so no poll is needed.
  await till.ask("auth:set-token", late)
  await till.ask("order:create", cart([item(rice)], { client_operation_id: randomUUID() }))
  expect(await till.ask("auth:get-token")).not.toBe(late)
})

test("on the server the sale outlives a session whose end another window noticed", async () => {
  let cashier = await openTillAs("owner", shop)
  const order = cart([item(rice, 5)], { client_operation_id: randomUUID() })
  const { invoice_id } = await shop.ask("order:create", order)
  await cashier.scan(RICE_CODE)
  await cashier.hasInCart("1 Arroz $ 1.000")
  // Takes the token away without closing anything: the windows stay until one of them reads.
  await shop.ask("auth:remove-token")
  await meetsTheEnd(shop)
  // A till that is opened for a ticket is no place for it.
  cashier = await openTillAs("owner", shop, invoice_id!)
  // The ticket's own 5 x 1.000, without the unit that was scanned before the end.
  await cashier.hasInCart(`5 Producto ${rice} $ 5.000`)
  // Opened without a ticket, the till brings the kept sale back, so the visit to the ticket has
  // not used it up.
  cashier = await openTillAs("owner", shop)
  await cashier.hasInCart("1 Arroz $ 1.000")
})

test("a cart that an earlier version kept is there after the update", async () => {
  let cashier = await openTillAs("owner", shop)
  await cashier.scan(RICE_CODE)
  await cashier.hasInCart("1 Arroz $ 1.000")
  await shop.ask("auth:remove-token")
  await meetsTheEnd(shop)
  // Rewrites what is kept into the earlier shape, from { owner, at, work } to { cashier, at, sale
  // }. The login window can do so because the windows of one origin share their localStorage.
  const renamed = await (await shop.window("/login")).evaluate(() => {
    const keys = Object.keys(localStorage).filter((key) => key.startsWith("kept-sale:"))
    for (const key of keys) {
      const { owner: cashier, at, work: sale } = JSON.parse(localStorage[key])
      localStorage[key] = JSON.stringify({ cashier, at, sale })
    }
    return keys.length
  })
  // Were nothing renamed, the cart would come back in today's shape and the test would prove
  // nothing.
  expect(renamed).toBe(1)
  cashier = await openTillAs("owner", shop)
  await cashier.hasInCart("1 Arroz $ 1.000")
})

test("a purchase that was being entered when the session ended is in the next editor", async () => {
  await owner("POST /suppliers", { legal_name: "Granos del Norte" })
  // A cost with a fraction: 3 x 2.500,5 = 7.501,5, so a total that was rounded on the way would be
  // noticed.
  await addProduct({ name: "Panela", cost: 2500.5, is_purchasable: true })
  await openTillAs("owner", shop)
  const openEditor = async () => {
    await shop.ask("purchase:open-window", {})
    return cashierAt(await shop.window("/purchase"))
  }
  const clerk = await openEditor()
  // She is offered the one supplier there is, so Enter takes it.
  await clerk.seesIn(".picker-row strong", ["Granos del Norte"])
  await clerk.press("Enter")
  await clerk.isReady()
  await clerk.sees("Panela")
  await clerk.pick("panela")
  await clerk.isAt("Cantidad")
  await clerk.type("3")
  await clerk.press("Enter")
  await clerk.seesIn(".till-sum .total b", ["$ 7.501,5"])
  await shop.ask("auth:remove-token")
  await meetsTheEnd(shop)

  await openTillAs("owner", shop)
  const later = await openEditor()
  // Nothing was entered in this editor. Goods, quantity and supplier come from the one that was
  // closed.
  await later.seesIn(".till-sum .total b", ["$ 7.501,5"])
  await later.isReady()
  await later.sees("Granos del Norte")
})

test("who was dismissed finds her windows closed, and so does who has a new password, at the server itself", async () => {
  // The id is needed for the paths below, and the list can be searched by user name.
  const { id } = (await owner<EmployeeRecord[]>("GET /employees")).find(
    ({ username }) => username === USERNAMES.cajero,
  )!
  await openTillAs("cajero")
  await owner(`PUT /employees/${id}/archive`)
  // The client's windows learn of the dismissal when one of them reads.
  await meetsTheEnd()

  await owner(`PUT /employees/${id}/restore`)
  await openTillAs("cajero", shop)
  // The password stays the same, so later tests can still sign in, yet setting it ends the
  // session.
  await owner(`PUT /employees/${id}/credentials`, { password: PASSWORD })
  // No window is made to read here: on the server's own machine they must close by themselves.
  await seesTheEnd(shop)
})

test("a session that ends says so, and its cashier finds the open sale again, while others find an empty cart", async () => {
  let cashier = await openTillAs("cajero")
  await cashier.scan(RICE_CODE, RICE_CODE)
  await cashier.hasInCart("2 Arroz $ 2.000")
  // Tokens signed with the old secret no longer pass, so F4 is the first request to be turned
  // away.
  renewJwtSecret()
  await cashier.press("F4")
  await seesTheEnd()

  cashier = await openTillAs("owner")
  // Without arguments, the cart has to be empty.
  await cashier.hasInCart()
  await till.ask("auth:logout")
  await expect.poll(till.routes).toEqual(["/login"])
  cashier = await openTillAs("cajero")
  await cashier.hasInCart("2 Arroz $ 2.000")

  // Its till is busy while another window notices the end, and closes all.
  const page = await till.window("/pos")
  await page.evaluate(() => {
    // The timer lets evaluate return before the page is blocked. For three seconds the till can
    // then run nothing, not even a last save as it closes, so the cart must have been kept
    // earlier.
    setTimeout(() => {
      for (const end = Date.now() + 3000; Date.now() < end; );
    })
  })
  renewJwtSecret()
  await meetsTheEnd()
  cashier = await openTillAs("cajero")
  await cashier.hasInCart("2 Arroz $ 2.000")
})

test("who signs out in the middle of a sale finds it again, and nobody else does", async () => {
  // Waits for the login, so that the next sign-in doesn't meet windows that are still closing.
  const leave = async () => {
    await till.ask("auth:logout")
    await expect.poll(till.routes).toEqual(["/login"])
  }
  let cashier = await openTillAs("cajero")
  await cashier.scan(RICE_CODE)
  await cashier.hasInCart("1 Arroz $ 1.000")
  await leave()
  cashier = await openTillAs("owner")
  await cashier.hasInCart()
  await leave()
  cashier = await openTillAs("cajero")
  await cashier.hasInCart("1 Arroz $ 1.000")
  // The cart alone could puzzle a cashier, so the till also says where it comes from.
  await cashier.seesIn(".toast", ["En el carrito sigue la venta que dejaste abierta."])
})

test.each([
  { change: [], content: "2 Arroz $ 2.000", total: 2000 },
  { change: [RICE_CODE], content: "3 Arroz $ 3.000", total: 3000 },
])(
  "an order that was on its way when the session ended is no second one when it is saved as $content",
  async ({ change, content, total }) => {
    const cashier = await openTillAs("cajero")
    await cashier.scan(RICE_CODE, RICE_CODE)
    await cashier.hasInCart("2 Arroz $ 2.000")
    const listTotals = async () =>
      (await getDataSource().selectFrom("sale_invoices").select("total").orderBy("id").execute()).map(
        (order) => Number(order.total),
      )
    // Earlier tests have left orders, so the end is compared with this list plus one.
    const before = await listTotals()
    const [locked, ended] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
    // Not awaited here, as it holds the lock until the test resolves "ended". The exclusive mode
    // holds up writes but lets plain reads through.
    const slow = getDataSource()
      .transaction()
      .execute(async (tx) => {
        await sql`lock table sale_invoices in exclusive mode`.execute(tx)
        locked.resolve()
        await ended.promise
      })
    // F4 before the lock is held could save the order at once, with nothing left on its way.
    await locked.promise
    await cashier.press("F4")
    // A lock that is not granted shows that the order has reached the database and waits there.
    // The session is ended just then.
    const waiting = sql`select 1 from pg_locks where not granted`
    await expect.poll(async () => (await waiting.execute(getDataSource())).rows).not.toEqual([])
    renewJwtSecret()
    await meetsTheEnd()
    // The order can now be completed on the server, though the till that sent it is closed and has
    // not heard the answer.
    ended.resolve()
    await slow

    const again = await openTillAs("cajero")
    await again.hasInCart("2 Arroz $ 2.000")
    await again.scan(...change)
    await again.hasInCart(content)
    await again.press("F4")
    await again.hasInCart()
    // One more total than before, 2.000 or 3.000 with the unit that was added. A second order
    // would make the list longer by two.
    await expect.poll(listTotals).toEqual([...before, total])
  },
)

test("a sale in hand moves with its cashier to the server's new address, but not to another shop", async () => {
  let cashier = await openTillAs("cajero")
  await cashier.scan(RICE_CODE)
  await cashier.hasInCart("1 Arroz $ 1.000")
  await till.ask("config:apply-client-mode", moved.url)
  await expect.poll(till.routes).toEqual(["/login"])

  // Another shop is played by the same database with a different founding date, which is enough
  // for the till not to offer the sale.
  const openedAt = (change: string) =>
    sql`update companies set created_at = created_at + ${change}::interval`.execute(getDataSource())
  await openedAt("1 day")
  cashier = await openTillAs("cajero")
  await cashier.hasInCart()
  await till.ask("auth:logout")
  await expect.poll(till.routes).toEqual(["/login"])
  // Back on the old date it is the same shop again. The sale was kept all the while, and the new
  // address doesn't stand in its way.
  await openedAt("-1 day")
  cashier = await openTillAs("cajero")
  await cashier.hasInCart("1 Arroz $ 1.000")
})
