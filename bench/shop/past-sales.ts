/*
 * Replays the shop's past day by day. Each sale gets its invoice, lines, history, stock movements
 * and one way of paying, all added to the row buffer; at 21:00 the registers are emptied into the
 * first bank. Stocks, takings and number series live in memory meanwhile and change in step with
 * the rows, so sales must be written in order of time. Stocks, bank balances and the next numbers
 * are stored after the last flush, since the bank sums are read from the written rows.
 */
import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import { businessToday, dayOf, startOfDay } from "../../common/business-day.ts"
import type {
  CashRegisterMovementType,
  SaleStatusEventType,
  TicketSettingType,
} from "../../common/enumerations.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import type { TicketSetting } from "../../main/database/tables.ts"
import { cartOf, cashFor, drawPurchases } from "./carts.ts"
import type { Chance } from "./chance.ts"
import { addTakings, type Books, moveStock, type Sale, TABLES } from "./past-books.ts"
import { writeEdit } from "./past-edits.ts"
import { authorOf } from "./people.ts"
import { openRowBuffer } from "./row-buffer.ts"
import type { Shop } from "./shop.ts"

// Years of sales would take hours through the services, so their rows are written directly. They are the rows
// that the services write: every register, bank and stock is its opening value plus its log.

const HOUR = 3_600_000
const DAY = 24 * HOUR
const TICKETS_PER_WRITE = 2000
const CREDIT_DAYS = 30
/** Of so many sales in cash, one is edited. */
const SALES_PER_EDIT = 20

/** Sells from 7:00 to 21:00 on the days before today, and takes each day's cash to the bank. */
export async function fillPastSales(
  shop: Shop,
  stocks: Map<number, number>,
  { tickets, days }: { tickets: number; days: number },
  chance: Chance,
): Promise<void> {
  const series = await getDataSource().selectFrom("ticket_settings").selectAll().execute()
  // Hands out the current number and moves on: a series at 41 gives 41 and is left at 42. The
  // counters reach the database in writeBalances, which overwrites what is there, so nothing else
  // may take numbers in between.
  const takeNumber = (type: TicketSettingType) => {
    const row = series.find(({ ticket_type }) => ticket_type === type)!
    return `${row.prefix}-${row.current_number++}`
  }
  const books: Books = {
    shop,
    chance,
    stocks,
    takeNumber,
    rows: await openRowBuffer(TABLES),
    takings: new Map(),
  }
  const today = startOfDay(businessToday()).getTime()
  const weights = Array.from({ length: days }, () => 0.6 + chance.fraction())
  let weightLeft = weights.reduce((all, weight) => all + weight, 0)
  let written = 0
  for (const [day, weight] of weights.entries()) {
    const opening = today - (days - day) * DAY + 7 * HOUR
    // Shares out the tickets left by the weight left. With 300 tickets and weights of 1 and 1.5,
    // the first day gets 300 × 1 / 2.5 = 120 and the second the remaining 180. What rounding adds
    // or drops on one day is made up for on later ones, so the total comes out exact.
    const count = Math.round(((tickets - written) * weight) / weightLeft)
    weightLeft -= weight
    for (let place = 0; place < count; place++) {
      // Each sale falls within its own equal slice of the day, six minutes wide for 140 sales, so
      // that the moments never run backwards.
      const moment = new Date(opening + ((place + chance.fraction()) / count) * 14 * HOUR)
      written++
      writeSale(books, moment)
      // Done between two sales, so that no sale is split over two writes, and the buffer stays
      // small however long the past is.
      if (written % TICKETS_PER_WRITE === 0) await books.rows.flush()
    }
    closeRegisters(books, new Date(opening + 14 * HOUR))
  }
  // What came after the last full batch, the closes included, must be in the database before the
  // balances are summed.
  await books.rows.flush()
  await writeBalances(stocks, series)
}

function writeSale(books: Books, moment: Date) {
  const number = books.takeNumber("SALE")
  const { shop, chance, rows } = books
  const seller = chance.pick([shop.owner, ...shop.cashiers])
  const customer = chance.oneIn(3) ? chance.favourite(shop.customers) : undefined
  const purchases = drawPurchases(shop.products, chance.between(1, 5), chance)
  const { items, total, cost, profit, margin } = cartOf(purchases)
  const stamp = { ...authorOf(seller), created_at: moment }
  const id = rows.add("sale_invoices", {
    ticket_type: "SALE",
    ticket_number: books.takeNumber("ORDER"),
    sale_number: number,
    total,
    cost,
    profit,
    margin,
    customer_id: customer?.id,
    customer_name: customer?.name,
    sold_at: moment,
    updated_at: moment,
    ...stamp,
  })
  // Relies on cartOf giving its items in the order of the purchases.
  for (const [place, { product }] of purchases.entries()) {
    rows.add("sale_invoice_lines", {
      ...items[place]!,
      invoice_id: id,
      packaging_value: product.packagingValue,
      // The rows travel as JSON, so the recipe needs no text of its own.
      combo_recipe: product.recipe as never,
      created_at: moment,
    })
  }
  const sale = { id, number, total, seller, stamp }
  for (const operation_type of ["ORDER_CREATE", "SALE_PAYMENT"] as const) {
    const reference = { reference_type: "sale_invoice", reference_id: id }
    rows.add("operation_idempotency_keys", {
      key: randomUUID(),
      operation_type,
      ...reference,
      created_at: moment,
    })
  }
  writeEvent(books, sale, "CREATED", null)
  // Comes before any edit below, so that goods are given back only after they have gone out.
  moveStock(books, sale, purchases, "OUT", {
    reason: "SALE",
    reference_type: "sale_invoice",
    reference_id: id,
    reference_code: number,
    description: `Venta ${number}`,
  })
  // Without a customer there is nobody to owe the money, so such a sale is never on credit.
  const isCredit = customer && chance.oneIn(6)
  writeEvent(books, sale, "COLLECTED", isCredit ? 0 : total)
  if (isCredit) sellOnCredit(books, sale)
  else if (chance.oneIn(4)) payByTransfer(books, sale)
  else {
    payInCash(books, sale, cashFor(total), false)
    // To give the only line back would void the sale.
    if (id % SALES_PER_EDIT === 0)
      writeEdit(books, sale, purchases.length > 1 ? "CREDIT" : "DEBIT", purchases[0]!)
  }
}

function writeEvent({ rows }: Books, sale: Sale, event_type: SaleStatusEventType, amount: number | null) {
  const { created_by, created_at } = sale.stamp
  rows.add("sale_status_history", { sale_invoice_id: sale.id, event_type, amount, created_by, created_at })
}

/** Most credits of more than a month ago were paid since; here at once, to keep each day's books apart. */
function sellOnCredit(books: Books, sale: Sale) {
  const { created_at } = sale.stamp
  const due = new Date(created_at.getTime() + CREDIT_DAYS * DAY)
  const isPaid = due.getTime() < Date.now() ? !books.chance.oneIn(12) : books.chance.oneIn(4)
  // A part payment is about half, rounded down to a thousand: of 17300 it is 8 × 1000 = 8000,
  // which leaves 9300. A total below 2000 gives 0 and stays pending.
  const paid = isPaid ? sale.total : books.chance.oneIn(3) ? Math.floor(sale.total / 2000) * 1000 : 0
  books.rows.add("sale_credits", {
    invoice_id: sale.id,
    total_amount: sale.total,
    paid_amount: paid,
    balance: sale.total - paid,
    due_date: dayOf(due),
    status: isPaid ? "PAID" : paid > 0 ? "PARTIAL" : "PENDING",
    created_at,
  })
  writeEvent(books, sale, "CREDIT_OPENED", sale.total)
  if (paid === 0) return
  // The copy makes the instalment the amount due, so that payment, log and takings all count the
  // part paid and no change is given.
  payInCash(books, { ...sale, total: paid }, paid, true)
  writeEvent(books, sale, "INSTALLMENT", paid)
  if (isPaid) writeEvent(books, sale, "PAID", null)
}

/**
 * A missing bank means cash. The uuid is handed back because a transfer's bank movement refers to
 * it.
 */
function writePayment({ rows }: Books, sale: Sale, handed: number, bank?: Shop["banks"][number]) {
  const uuid = randomUUID()
  const id = rows.add("sale_payments", {
    invoice_id: sale.id,
    payment_method: bank ? "TRANSFER" : "CASH",
    bank_id: bank?.id,
    bank_name: bank?.name,
    amount_due: sale.total,
    amount_paid: handed,
    change_amount: handed - sale.total,
    uuid,
    ...sale.stamp,
  })
  return { id, uuid }
}

function payInCash(books: Books, sale: Sale, handed: number, isInstalment: boolean) {
  const payment = writePayment(books, sale, handed)
  // Only the types ending in _PAYMENT count towards the balance. For a sale of 17300 paid with
  // 20000, the log shows 20000 received and 2700 given as change, yet the drawer gains just the
  // 17300.
  const log = (movement_type: CashRegisterMovementType, amount: number, text: string) =>
    books.rows.add("cash_register_log", {
      cash_register_id: sale.seller.registerId,
      movement_type,
      amount,
      ...sale.stamp,
      invoice_id: sale.id,
      payment_id: payment.id,
      credit_note_id: null,
      description: `${text} - Venta #${sale.number}`,
      direction: movement_type === "CASH_CHANGE" ? "OUT" : "IN",
      affects_balance: movement_type.endsWith("_PAYMENT"),
      is_credit_related: isInstalment,
    })
  if (isInstalment) log("CREDIT_PAYMENT", sale.total, "Abono en efectivo a crédito")
  else {
    log("CASH_RECEIVED", handed, "Efectivo recibido del cliente")
    log("CASH_PAYMENT", sale.total, "Pago de venta")
    if (handed > sale.total) log("CASH_CHANGE", handed - sale.total, "Devueltas al cliente")
  }
  addTakings(books, sale, sale.total)
}

/**
 * The takings are left alone: the money goes straight to the bank, and the evening's close must
 * not move it again.
 */
function payByTransfer(books: Books, sale: Sale) {
  const bank = books.chance.pick(books.shop.banks)
  books.rows.add("financial_movements", {
    amount: sale.total,
    movement_type: "INCOME",
    concept: "SALE_PAYMENT",
    ...sale.stamp,
    source_type: null,
    source_id: null,
    destination_type: "bank",
    destination_id: bank.id,
    description: `Pago por transferencia - Venta ${sale.number}`,
    reference_code: writePayment(books, sale, sale.total, bank).uuid,
  })
}

function closeRegisters({ rows, takings, shop }: Books, created_at: Date) {
  const bank = shop.banks[0]!
  // A seller who took no cash since the last close has no entry and gets no rows.
  for (const [seller, amount] of takings) {
    const shared = {
      amount,
      description: `Cierre de caja: traslado a ${bank.name}`,
      created_at,
      ...authorOf(seller),
    }
    rows.add("cash_register_log", {
      cash_register_id: seller.registerId,
      movement_type: "CASH_TRANSFER_OUT",
      direction: "OUT",
      affects_balance: true,
      is_credit_related: false,
      invoice_id: null,
      payment_id: null,
      credit_note_id: null,
      ...shared,
    })
    rows.add("financial_movements", {
      movement_type: "TRANSFER",
      concept: "CASH_REGISTER_CLOSE",
      reference_code: null,
      ...shared,
      source_type: "cash_register",
      source_id: seller.registerId,
      destination_type: "bank",
      destination_id: bank.id,
    })
  }
  // Otherwise the next close would move the same money again.
  takings.clear()
}

async function writeBalances(stocks: Map<number, number>, series: TicketSetting[]) {
  const db = getDataSource()
  // The keys and values of a Map come in the same order, so the two arrays pair up row by row.
  await sql`
    update products set stock = counted.stock
    from unnest(${[...stocks.keys()]}::int[], ${[...stocks.values()]}::numeric[]) as counted (id, stock)
    where products.id = counted.id`.execute(db)
  // Adds to the balance, so it may run only once for the same movements. A bank without movements
  // sums to null, which coalesce turns into 0.
  await sql`
    update banks set balance = balance + (
      select coalesce(sum(amount), 0) from financial_movements
      where destination_type = 'bank' and destination_id = banks.id)`.execute(db)
  // Without this the series would go back to numbers that the past sales have used.
  for (const { id, current_number } of series) {
    await db.updateTable("ticket_settings").set({ current_number }).where("id", "=", id).execute()
  }
}
