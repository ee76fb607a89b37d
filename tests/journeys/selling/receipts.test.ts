/*
 * Makes a seeded row of random orders, payments, edits, instalments and voids in the database, and
 * after each one that goes through reads the ticket's receipt back from two prints and a PDF. What
 * stands there is compared with sums that SQL makes over the sale's lines and notes. The lists of
 * open orders and paid sales steer which change may come next, and the list of served tickets says
 * what F12 has to print. The books are audited once, after the last change.
 */
import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import { beforeAll, expect, test, vi } from "vitest"
import type { Requests } from "../../../bridge/contract.ts"
import { addMoney, roundMoney, roundQuantity } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { hasAdjustments, withAdjustments } from "../../../common/sales/consolidated-invoice.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { type CurrentUser, setCurrentUser } from "../../../main/identity/acting-user.ts"
import { setThermalPrinterConfig } from "../../../main/printing/printer-settings.ts"
import { registerTicketPrintChannels } from "../../../main/printing/ticket-print.channels.ts"
import { registerTicketReadChannels } from "../../../main/sales/channels/ticket-reads.channels.ts"
import { editTicket } from "../../../main/sales/corrections/edits.ts"
import { voidTicket } from "../../../main/sales/corrections/voids.ts"
import { processPayment } from "../../../main/sales/payments/collection.ts"
import { processCreditPayment } from "../../../main/sales/payments/instalments.ts"
import { createOrder } from "../../../main/sales/tickets/orders.ts"
import { handlePrintLastInvoice, printInvoiceAction } from "../../../renderer/pos/post-action/print-action.ts"
import { useTicketActions } from "../../../renderer/tickets/actions/use-ticket-actions.ts"
import { displayOf } from "../../../renderer/tickets/displayed-ticket.ts"
import { receiptPdf } from "../../../renderer/tickets/share/receipt-files.ts"
import { auditBooks } from "../../support/books.ts"
import { useFreshDataFolder } from "../../support/data-folder.ts"
import { useTestDatabase } from "../../support/database.ts"
import { ask } from "../../support/drivers/bridge.ts"
import { cash, MY_REGISTER, viewOf } from "../../support/fixtures/sales.ts"
import { addCustomer, addProduct, addUser, cart, item } from "../../support/fixtures/shop.ts"
import { addShopPeople } from "../../support/fixtures/shop-people.ts"
import { readPdf } from "../../support/pdf-lines.ts"
import { paperOf, startPrinter } from "../../support/stand-ins/printer.ts"

// Receipts are read back from their bytes, as a customer reads them, and held against the rows of the sale.

useTestDatabase()
useFreshDataFolder()
beforeAll(() => {
  registerTicketPrintChannels()
  registerTicketReadChannels()
  return addShopPeople()
})

/**
 * Paper and rows are both brought to this shape, with one line for each product and the lines
 * sorted by name, so that toEqual can compare them whole.
 */
interface Receipt {
  number: string
  total: number
  lines: { name: string; quantity: number; total: number }[]
}

/**
 * Dots part the thousands and a comma the decimals: "$ 12.500,5" becomes 12500,5 and then 12500.5.
 */
const numberIn = (text: string) => Number(text.replace(/[$\s.]/g, "").replace(",", "."))

/** Reads a receipt, and does the sums that a customer can do. As sold, a product may stand on several lines. */
function readReceipt(paper: string[]): Receipt {
  const rows = paper.map((row) => row.replace(/\s+/g, " ").trim())
  const lines = new Map<string, Receipt["lines"][number]>()
  for (const row of rows) {
    // A product row is a name, a quantity, a price and a total. The name may hold no digit, or the
    // row is passed over like a heading and its goods are missing from the sum below.
    const [, name, ...figures] = /^(\D+) ([\d.,]+) (\$ [\d.,]+) (\$ [\d.,]+)$/.exec(row) ?? []
    if (!name) continue
    const [quantity, price, total] = figures.map(numberIn) as [number, number, number]
    // What is sold for an amount has a weight of four decimals, and keeps the price of its shelf.
    const rounding = Number.isInteger(quantity) ? 0 : price * 0.00005
    // For an amount of 500 at a price of 45000 the weight is 0.0111, and 0.0111 × 45000 gives
    // 499.5. A rounded weight is off by at most half of its last decimal, so the difference
    // allowed grows with the price: 2.25 here, and at least 1 for cheap goods and whole pieces.
    expect(Math.abs(quantity * price - total), `${row}: quantity × price`).toBeLessThan(Math.max(1, rounding))
    const line = lines.getOrInsert(name, { name, quantity: 0, total: 0 })
    line.quantity = roundQuantity(line.quantity + quantity)
    line.total = addMoney(line.total, total)
  }
  const total = numberIn(rows.find((row) => row.startsWith("TOTAL:"))!.slice(6))
  expect(addMoney(...lines.values().map((line) => line.total)), "the sum of the lines").toBe(total)
  const number = rows.map((row) => /^(?:PEDIDO|TICKET DE VENTA) (\S+)$/.exec(row)?.[1]).find(Boolean)!
  return { number, total, lines: [...lines.values()].sort(byName) }
}

const byName = (a: { name: string }, b: { name: string }) => a.name.localeCompare(b.name)

/** What a ticket holds by its rows: the lines as sold, and the lines of its notes. */
async function booksOf(id: number): Promise<Receipt> {
  // Sold lines count as they are, lines of a credit note with a minus, and those of another note
  // with a plus: 4 sold, 1 credited and 2 debited leave 5. Grouping goes by item_id, and a product
  // that came back whole drops out, as its sum is 0.
  const { rows: lines } = await sql<Receipt["lines"][number]>`
    select min(name) as name, sum(quantity) as quantity, sum(total) as total from (
      select item_id, name, quantity, total from sale_invoice_lines where invoice_id = ${id}
      union all
      select line.item_id, line.name, sign * line.quantity, sign * line.total
      from credit_note_lines line join credit_notes note on note.id = credit_note_id,
        lateral (select case note_type when 'CREDIT' then -1 else 1 end as sign) way
      where original_invoice_id = ${id}) moved
    group by item_id having sum(quantity) > 0`.execute(getDataSource())
  // An order without a sale number goes by its ticket number. The notes move the total by the same
  // signs as the lines, and the inner coalesce gives 0 for a ticket without notes, since a null
  // would wipe out the sum.
  const { rows } = await sql<Omit<Receipt, "lines">>`
    select coalesce(sale_number, ticket_number) as number, total + (
      select coalesce(sum(case note_type when 'CREDIT' then -total else total end), 0)
      from credit_notes where original_invoice_id = sale.id) as total
    from sale_invoices sale where id = ${id}`.execute(getDataSource())
  return { ...rows[0]!, lines: lines.sort(byName) }
}

/** The same row of numbers for the same seed. */
function chanceFrom(seed: number) {
  // From a seed of 1 the state goes to 48271 and then to 182605794. The product stays well within
  // the integers that a double holds exactly, so no digit is lost. A state of 0 would stay 0 for
  // good.
  let state = seed
  const below = (limit: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % limit
  }
  // Each draw moves the one shared state, so a draw that is added or taken out shifts those after
  // it, and the same seed then stands for another day. An empty list gives undefined.
  return { below, oneOf: <Value>(values: readonly Value[]) => values[below(values.length)]! }
}

/** RECEIPTS_SEED=7 tries another day. A failure names the change after which it came. */
const SEED = Number(process.env.RECEIPTS_SEED ?? 1)
const CHANGES = 120

test("after every change each road prints what the books say, and F12 the last customer's receipt", async () => {
  const printer = await startPrinter()
  setThermalPrinterConfig(printer.config)
  const tickets = {
    getLast: () => ask("ticket:last"),
    print: (...values: Parameters<Requests["ticket:print"]>) => ask("ticket:print", ...values),
  }
  const dialog = { alert: (text: string) => Promise.reject(new Error(text)) }
  vi.stubGlobal("window", { api: { tickets, dialog } })
  const { handlePrint } = useTicketActions()
  const { below, oneOf } = chanceFrom(SEED)

  const newPrice = () => 1000 + below(90_000) / 2
  const shelf = await Promise.all(
    ["Arroz", "Café molido", "Queso", "Panela redonda", "Jamón"].map(async (name) => ({
      id: await addProduct({ name, stock: 1_000_000 }),
      name,
      price: newPrice(),
    })),
  )
  const customer_id = await addCustomer()
  // Of one name, so that only their ids tell them apart.
  const cashiers = [await addUser(), await addUser()]
  // An id enters orders when its order is made, moves to sales once it is collected, and leaves
  // sales when it is voided.
  const orders: number[] = []
  const sales: number[] = []
  /** Whose receipt F12 gives to whom: the latest comes last. */
  const served: { by: CurrentUser; id: number }[] = []

  const key = () => ({ client_operation_id: randomUUID() })
  /** By the piece, by weight, or for an amount of money. */
  function goods(): OrderItem[] {
    return [...Array(1 + below(3))].map(() => {
      const { id, name, price } = oneOf(shelf)
      const amount = 500 * (1 + below(40))
      const quantity = oneOf([1 + below(5), (1 + below(4000)) / 1000, roundQuantity(amount / price)])
      const isForAmount = quantity === roundQuantity(amount / price)
      // For an amount of money the total is the amount itself. Multiplying back would turn 500
      // into 499.5 for a weight of 0.0111 at 45000.
      const total = isForAmount ? amount : roundMoney(price * quantity)
      return { ...item(id, quantity, price, 900), name, total }
    })
  }

  const CHANGE = {
    async order() {
      const { invoice_id } = await createOrder({ ...cart(goods(), { customer_id }), ...key() })
      orders.push(invoice_id)
      return invoice_id
    },
    async collect() {
      const id = oneOf(orders)
      const { total: amount_due } = await viewOf(id)
      // Either nothing goes on credit, or the whole, a half or a third of what is due: 30000,
      // 15000 or 10000 out of 30000.
      const credit_amount = below(2) ? roundMoney(amount_due / (1 + below(3))) : 0
      const paid = addMoney(amount_due, -credit_amount)
      const payments = paid > 0 ? [cash(paid)] : []
      const onCredit = { is_credit: credit_amount > 0, credit_amount }
      await processPayment({ invoice_id: id, amount_due, payments, ...onCredit, ...key() })
      // Comes after the payment, so that a refusal leaves the id among the open orders.
      sales.push(...orders.splice(orders.indexOf(id), 1))
      return id
    },
    /** Half of all goods comes back, or some are added at today's price and some come back whole. */
    async edit() {
      const id = oneOf(sales)
      const { invoice } = await ask("ticket:getConsolidated", id)
      const isReturn = below(2) === 0
      // In a return each line goes down to half, 5 pieces to 2.5. Otherwise the lines keep their
      // quantities, and a draw decides whether the first one is left out, which gives it back
      // whole.
      const kept = invoice!.lines.slice(isReturn ? 0 : below(2)).map((line) => {
        const { price } = shelf.find((product) => product.id === line.item_id)!
        const quantity = isReturn ? roundQuantity(line.quantity / 2) : line.quantity
        return { ...item(line.item_id, quantity, price, 900), name: line.name }
      })
      const accounts = { credit_correction_source: MY_REGISTER, debit_correction_source: MY_REGISTER }
      const items = isReturn ? kept : [...kept, ...goods()]
      await editTicket(id, { ...cart(items, { customer_id }), ...accounts, ...key() })
      return id
    },
    async payInstalment() {
      const id = oneOf(sales)
      const { credit } = await viewOf(id)
      const amount = roundMoney((credit?.balance ?? 0) / (1 + below(3)))
      await processCreditPayment({ invoice_id: id, amount, payment_method: "CASH", ...key() })
      return id
    },
    async takeBack() {
      const id = oneOf(sales)
      await voidTicket(id, "Se arrepintió", randomUUID())
      sales.splice(sales.indexOf(id), 1)
      return id
    },
  }

  const done: Record<string, number> = {}
  for (let change = 1; change <= CHANGES; change++) {
    const by = oneOf(cashiers)
    setCurrentUser(by)
    oneOf(shelf).price = newPrice()
    const common = ["order", "collect", "edit", "edit", "edit", "payInstalment", "takeBack"] as const
    // A free draw comes only with at least two orders and three sales at hand, so that oneOf finds
    // something in either list. Edits fill three of the seven places in that draw.
    const what = orders.length < 2 ? "order" : sales.length < 3 ? "collect" : oneOf(common)
    let id: number
    try {
      id = await CHANGE[what]()
    } catch (refusal) {
      // A sale without a credit takes no instalment, for one.
      if (refusal instanceof BusinessError) continue
      throw refusal
    }
    done[what] = (done[what] ?? 0) + 1
    served.push({ by, id })

    const told = `seed ${SEED}, change ${change} (${what})`
    const [books, live] = [await booksOf(id), await viewOf(id)]
    // Each print is followed by taking its job from the printer, or the next road would be
    // compared with the paper of this one.
    await printInvoiceAction(id).action()
    expect(readReceipt(paperOf(await printer.nextJob())), `«Imprimir Factura», ${told}`).toEqual(books)
    await handlePrint(id, true)
    expect(readReceipt(paperOf(await printer.nextJob())), `the viewer, ${told}`).toEqual(books)
    const { invoice } = await ask("ticket:getConsolidated", id)
    // The PDF is made from the ticket as the viewer displays it, so the notes are worked in first
    // where there are any.
    const { ticket } = displayOf(live, hasAdjustments(live) ? withAdjustments(live, invoice!) : live, null)!
    const pdf = readPdf(Buffer.from(await (await receiptPdf({ ticket, companyInfo: null })).arrayBuffer()))
    expect(readReceipt(pdf.lines.map(({ text }) => text)), `the PDF, ${told}`).toEqual(books)

    // Cashiers are compared as objects, since oneOf hands out the same two. A voided ticket is in
    // neither list, so F12 falls back to the one this cashier served before it, and after a void
    // there may be none.
    const last = served.findLast((each) => each.by === by && [...orders, ...sales].includes(each.id))
    if (!last) continue
    await handlePrintLastInvoice()
    expect(readReceipt(paperOf(await printer.nextJob())), `F12, ${told}`).toEqual(await booksOf(last.id))
  }
  // Refused changes aren't counted, so this fails if one kind of change was never carried out.
  expect(Object.keys(done).sort()).toEqual(Object.keys(CHANGE).sort())
  expect(await auditBooks()).toEqual({})
})
