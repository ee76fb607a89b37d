/*
 * Measures how quickly the application sells and reads, against sales written by hand and against
 * a shop with few tickets. Both shops are filled first; then each round measures the small one and
 * the large one in turn, always through the same steps. The rounds are kept in order in two lists,
 * from which the reports at the end pair one figure with another. Sales made in a round stay in
 * the database, so both shops grow alike as the rounds go on.
 */
import { randomUUID } from "node:crypto"
import pg from "pg"
import type { OrderCreateRequest } from "../common/sales/orders.ts"
import { readShopVersions } from "../main/catalogue/till-data/shop-versions.ts"
import { openDataSource } from "../main/database/data-source.ts"
import { runWithHttpUser } from "../main/identity/acting-user.ts"
import { processPayment } from "../main/sales/payments/collection.ts"
import { createOrder } from "../main/sales/tickets/orders.ts"
import { parseCart, parsePayment } from "../main/sales/tickets/sale-requests.ts"
import { getTickets } from "../main/sales/tickets/ticket-list.ts"
import { getTicketById } from "../main/sales/tickets/ticket-view.ts"
import { withDatabase } from "./database.ts"
import { readWholeShop, whileTillsLook } from "./looking-tills.ts"
import { whileReportsAreRead } from "./reading-reports.ts"
import { middleRound, report, timeOf } from "./report.ts"
import { sellByHand } from "./sale-floor.ts"
import { cartOf } from "./shop/carts.ts"
import { seededChance } from "./shop/chance.ts"
import { fillShop } from "./shop/fill-shop.ts"
import type { Seller } from "./shop/people.ts"
import type { Shop } from "./shop/shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

const size = readSizeOptions({ tickets: 300_000, products: 10_000, rounds: 15 })
const FEW_TICKETS = 3000
const TILLS = 10
/**
 * Shared out among the tills, not sold by each of them.
 */
const SALES_IN_A_TURN = 60
const LINES = 5

type Sell = (seller: Seller, cart: OrderCreateRequest, handed: number) => Promise<void>

/**
 * Takes the application's own road: the request is parsed, the order created and then collected,
 * all in the seller's name. Each step gets a fresh operation id, so that none passes for a repeat
 * of an earlier one.
 */
const sellAtTill: Sell = (seller, cart, handed) =>
  runWithHttpUser(seller, async () => {
    const { invoice_id } = await createOrder(parseCart({ ...cart, client_operation_id: randomUUID() }))
    const payments = [{ payment_method: "CASH", amount_paid: handed, change_amount: handed - cart.total }]
    await processPayment(
      parsePayment({ invoice_id, amount_due: cart.total, payments, client_operation_id: randomUUID() }),
    )
  })

const chance = seededChance(7)

/** Sales a second, with so many tills selling at once. */
async function rateOf(sell: Sell, shop: Shop, tills: number): Promise<number> {
  // Packs, combos and goods by weight are left out, because the sale by hand takes a line's
  // quantity directly from that product's own stock.
  const plain = shop.products.filter((product) => product.packagingValue === 1 && !product.recipe)
  // Carts are drawn before the clock starts. The set keeps the five products of a cart different,
  // which needs at least five plain products in the shop.
  const carts = Array.from({ length: SALES_IN_A_TURN }, () => {
    const chosen = new Set<Shop["products"][number]>()
    while (chosen.size < LINES) chosen.add(chance.favourite(plain))
    return cartOf([...chosen].map((product) => ({ product, quantity: 1 })))
  })
  const start = performance.now()
  await Promise.all(
    shop.cashiers.slice(0, tills).map(async (seller) => {
      // The tills draw from one list, so a quick till sells more and none idles while carts are
      // left. Taking a cart cannot be interrupted, so no cart is sold twice. The change is 500 in
      // every sale.
      for (let cart = carts.pop(); cart; cart = carts.pop()) await sell(seller, cart, cart.total + 500)
    }),
  )
  // 60 sales in 1500 ms make 40 a second.
  return (SALES_IN_A_TURN * 1000) / (performance.now() - start)
}

/** One turn of everything that is measured, in one shop. */
async function measure(address: string, shop: Shop) {
  process.env.DATABASE_URL = address
  await openDataSource()
  // Postgres then plans a prepared statement without looking at its values, instead of planning
  // the first few calls anew for each set of them.
  const options = "-c plan_cache_mode=force_generic_plan"
  // One connection for each till, so that no sale by hand waits for another to give its connection
  // back.
  const pool = new pg.Pool({ connectionString: address, max: TILLS, options })
  const byHand: Sell = async (...sale) => {
    const client = await pool.connect()
    await sellByHand(client, ...sale).finally(() => client.release())
  }
  // A till's connections have been open for hours.
  for (const sell of [sellAtTill, byHand]) await rateOf(sell, shop, TILLS)
  // The entries are awaited from top to bottom, so no measurement overlaps the next.
  const turn = {
    alone: await rateOf(sellAtTill, shop, 1),
    besideReports: await whileReportsAreRead(shop.owner, () => rateOf(sellAtTill, shop, 1)),
    besideTills: await whileTillsLook(() => rateOf(sellAtTill, shop, 1)),
    aloneByHand: await rateOf(byHand, shop, 1),
    together: await rateOf(sellAtTill, shop, TILLS),
    togetherByHand: await rateOf(byHand, shop, TILLS),
    list: await timeOf(() => runWithHttpUser(shop.owner, () => getTickets())),
    ask: await timeOf(readShopVersions),
    wholeShop: await timeOf(readWholeShop),
    view: await timeOf(() => getTicketById(chance.between(1, FEW_TICKETS))),
  }
  await pool.end()
  return turn
}

async function fill(tickets: number): Promise<Shop> {
  await openDataSource()
  // About 400 tickets a day in either shop: 3000 take 8 days and 300,000 take 750. The shops
  // differ in the length of their history, not in how busy a day is.
  const days = Math.ceil(tickets / 400)
  return fillShop({ tickets, days, products: size.products, customers: 2000, cashiers: TILLS, today: 0 })
}

// The second database is opened within the first one's callback, because both must exist through
// all rounds.
await withDatabase(async (smallAddress) => {
  const smallShop = await fill(FEW_TICKETS)
  await withDatabase(async (address) => {
    console.log(`  filling ${size.tickets} tickets and ${size.products} products…`)
    const shop = await fill(size.tickets)
    // In turns, so that whatever else the machine does meets both sides alike.
    type Turn = Awaited<ReturnType<typeof measure>>
    const [small, large]: [Turn[], Turn[]] = [[], []]
    for (let round = 0; round < size.rounds; round++) {
      small.push(await measure(smallAddress, smallShop))
      large.push(await measure(address, shop))
    }
    const of = (turns: Turn[], name: keyof Turn) => turns.map((turn) => turn[name])
    // Turns a rate into the time of one sale: 40 a second become 25 ms. This holds only for the
    // measurements with a single till, where sales do not overlap, hence the short list of names.
    const timesOf = (turns: Turn[], name: "alone" | "besideReports" | "besideTills" = "alone") =>
      of(turns, name).map((rate) => 1000 / rate)

    // The floor reads and checks nothing: what an honest sale must read takes a third as long again.
    const rate = { unit: "/s", atLeast: 0.55 }
    report("order and collection, 1 till", {
      ...middleRound(of(large, "alone"), of(large, "aloneByHand")),
      ...rate,
    })
    report(`order and collection, ${TILLS} tills`, {
      ...middleRound(of(large, "together"), of(large, "togetherByHand")),
      ...rate,
    })
    // Times are compared here, so the bound is an upper one, unlike the rates above, where more is
    // better.
    report("a sale while reports are read, against none read", {
      ...middleRound(timesOf(large, "besideReports"), timesOf(large)),
      ...{ unit: "ms", atMost: 1.5 },
    })
    report(`a sale beside ${TILLS} tills that keep up, against none`, {
      ...middleRound(timesOf(large, "besideTills"), timesOf(large)),
      ...{ unit: "ms", atMost: 1.25 },
    })
    report(`whether ${size.products} products changed, against reading them`, {
      ...middleRound(of(large, "ask"), of(large, "wholeShop")),
      ...{ unit: "ms", atMost: 0.25 },
    })
    const sizes = `${size.tickets} against ${FEW_TICKETS} tickets`
    // The same cost, but for the noise between two measurements.
    report(`a sale, ${sizes}`, { ...middleRound(timesOf(large), timesOf(small)), unit: "ms", atMost: 1.15 })
    // This and the next are reported without a bound.
    report(`the day's list, ${sizes}`, { ...middleRound(of(large, "list"), of(small, "list")), unit: "ms" })
    report(`one ticket, ${sizes}`, { ...middleRound(of(large, "view"), of(small, "view")), unit: "ms" })
  })
})
