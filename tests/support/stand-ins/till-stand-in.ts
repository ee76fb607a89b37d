import { afterAll, beforeAll } from "vitest"
import type { Requests } from "../../../bridge/contract.ts"
import type { MessageBoxOptions } from "../../../common/machine/message-box.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { cashierAt } from "../drivers/cashier.ts"
import { NOTHING_WAITS, openScreen } from "../drivers/screen.ts"
import { type Person, profileOf } from "../fixtures/people.ts"
import { item } from "../fixtures/shop.ts"
import { AS_ORDER, ticketView } from "../fixtures/tickets.ts"
import { catalogueRow, ticketRow } from "../fixtures/till-rows.ts"

export const COFFEE = catalogueRow(1, "Café molido 500 g", [21_500, 20_900, 19_800], { cost: 17_000 })
export const RICE = catalogueRow(2, "Arroz blanco 1 kg", [4600], {
  cost: 3700,
  description: "Grano largo.\nCosecha nacional.",
})
export const SOLD_OUT = catalogueRow(3, "Detergente en polvo aroma floral con suavizante 1 kg", [8900], {
  stock: 0,
})
export const UNPRICED = catalogueRow(4, "Bolsa reutilizable grande", [])
const SACK = catalogueRow(5, "Arroz blanco bulto x 25 kg", [104_000], {
  stock: 1,
  parent_id: RICE.id,
  parent: RICE,
  packaging: { id: 1, name: "Bulto", value: 25, is_auto: false },
})
const BASKET = catalogueRow(6, "Canasta básica", [38_900], { product_type: "COMBO" })

/** A sale that is edited, as it is read for that. */
export const SALE = {
  success: true,
  invoice: {
    ...ticketRow(9, { ticketType: "SALE", saleNumber: "VEN-9", customerName: "Rosalba Pineda" }),
    customerId: 7,
    lines: [{ ...item(RICE.id, 3, 4600), name: RICE.name }],
  },
}

const CUSTOMERS: PosCustomer[] = [
  { id: 12, name: "Hernán Mejía", address: "", advance_balance: 0 },
  { id: 7, name: "Rosalba Pineda", address: "Cra. 9 # 14-52, La Floresta", advance_balance: 20_000 },
]

const ANSWERS = {
  "GET /pos-data/items": [COFFEE, RICE, SACK, BASKET, SOLD_OUT, UNPRICED],
  "GET /pos-data/customers": CUSTOMERS,
  "GET /pos-data/payment-banks": [
    { id: 1, name: "Banco Andino" },
    { id: 2, name: "Nequi" },
  ],
  "GET /customers/7": CUSTOMERS[1],
  "GET /customers/7/sales-history": { invoices: [{ paymentType: "CREDITO", creditBalance: 45_000 }] },
  "GET /banks": [{ id: 1, name: "Banco Andino", balance: 2_350_000 }],
  "GET /wallets": [{ id: 1, name: "Caja fuerte", balance: 0 }],
  "GET /cash-sources": {
    cash_registers: [{ type: "cash_register", id: 1, name: "Caja de Marcela Ríos", balance: 486_300 }],
  },
  "GET /app-settings/show-daily-quota-bar": { enabled: false },
  "GET /app-settings/credit-payment": { enabled: true },
  "GET /app-settings/third-party-loan": { enabled: false },
  "GET /app-settings/pos-margins": { enabled: false, margins: [] },
  "GET /app-settings/strict-inventory": { enabled: false },
}

type Handlers = { [Channel in keyof Requests]?: (...values: Parameters<Requests[Channel]>) => unknown }

/** The list of tickets holds the order PED-8, which can be opened. */
export const ONE_ORDER: Handlers = {
  "tickets:get": () => ({ success: true, tickets: [ticketRow(8)] }),
  "ticket:get": () => ({ success: true, ticket: ticketView({ ...AS_ORDER, id: 8 }) }),
}

const keepUntilAnswered = (ids: Set<number>, id: number, reply: unknown) => {
  ids.add(id)
  const answered = () => void ids.delete(id)
  Promise.resolve(reply).then(answered, answered)
}

interface Opening {
  as?: Person
  /** "?agentOrder=5" */
  query?: string
  answers?: Record<string, unknown>
  channels?: Handlers
}

/**
 * The till on the cloud service as a test scripts it, for what a local server never answers (loans, agent orders,
 * turns, tables) or not on cue: a refusal, a lost or a late reply. The tests of a file share one browser.
 */
export function useTillStandIn(route = "/pos") {
  let screen: Awaited<ReturnType<typeof openScreen>>
  let scripted: Handlers = {}
  let lastOrder = 0
  const totals = new Map<number, number>()
  /** The tickets whose change awaits its answer: on the disk of a real till. */
  const underWay = { payments: new Set<number>(), edits: new Set<number>() }
  /** Every message box as "Title: message"; a question is answered with its first button. */
  const boxes: string[] = []
  const box = (title: unknown, message: string) => void boxes.push(`${title}: ${message}`)

  const usual: Handlers = {
    "config:get-mode": () => "cloud",
    "cashRegister:getBalance": () => ({ success: true, balance: 486_300, baseAmount: 0 }),
    "outbox:get-status": () => ({
      ...NOTHING_WAITS,
      pendingPaymentInvoiceIds: [...underWay.payments],
      pendingEditInvoiceIds: [...underWay.edits],
    }),
    "outbox:confirm-refusal": () => {},
    "tickets:get": () => ({ success: true, tickets: [] }),
    "ticket:get": (id) => {
      const total = totals.get(id)
      const ticket = ticketView({ ...AS_ORDER, id, balanceDue: 0, ...(total !== undefined && { total }) })
      return { success: true, ticket }
    },
    "order:create": ({ total }) => {
      const ticket_number = `PED-${++lastOrder}`
      totals.set(lastOrder, total)
      const message = `El pedido ${ticket_number} se registró exitosamente.`
      return { success: true, message, invoice_id: lastOrder, ticket_number }
    },
    "dialog:alert": (message, _type, title) => box(title, message),
    "dialog:confirm": (message, title) => box(title, message) ?? true,
    "dialog:show": ({ title, message }: MessageBoxOptions) => box(title, message) ?? { response: 0 },
  }
  for (const channel of [
    "payment:process",
    "loan:process",
    "loan:convert-to-sale",
    "ticket:edit",
    "ticket:getConsolidated",
    "ticket:print",
    "turn:print",
    "ticket:updateNote",
  ] as const) {
    usual[channel] = () => ({ success: true, message: "Hecho." })
  }

  beforeAll(async () => {
    const channels = Object.keys(usual).map((name) => [
      name,
      (...values: unknown[]) => {
        const reply = Reflect.apply({ ...usual, ...scripted }[name as keyof Requests]!, null, values)
        if (name === "payment:process")
          keepUntilAnswered(underWay.payments, (values[0] as { invoice_id: number }).invoice_id, reply)
        if (name === "ticket:edit") keepUntilAnswered(underWay.edits, values[0] as number, reply)
        return reply
      },
    ])
    screen = await openScreen(route, { answers: ANSWERS, channels: Object.fromEntries(channels) })
    await screen.page.evaluateOnNewDocument("location.host && localStorage.clear()")
  })
  afterAll(() => screen[Symbol.asyncDispose]())

  return async function openTill({ as = "owner", query = "", answers, channels = {} }: Opening = {}) {
    const { page, asked, tell } = screen
    const [origin] = page.url().split("#")
    await page.goto("about:blank")
    Object.assign(screen.answers, ANSWERS, { "GET /auth/profile": profileOf(as) }, answers)
    scripted = channels
    underWay.payments.clear()
    underWay.edits.clear()
    lastOrder = asked.length = boxes.length = 0
    await page.goto(`${origin}#${route}${query}`)
    await page.waitForSelector(".who")
    await page.waitForSelector(".product-card, .product-row")
    return {
      page,
      tell,
      boxes,
      cashier: cashierAt(page),
      /** The last value of each request on a channel or a route, oldest first. */
      sent: (what: string) =>
        asked
          .filter((each) => each.what === what)
          .map(({ values }) => values.at(-1) as Record<string, unknown>),
    }
  }
}

/** A handler that gives these replies in turn; an error among them is a reply that is lost. */
export function inTurn(...replies: unknown[]) {
  return async () => {
    const reply = await replies.shift()
    if (reply instanceof Error) throw reply
    return reply
  }
}
