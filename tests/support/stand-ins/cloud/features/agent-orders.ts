/*
 * Orders are kept in memory as the sales agent would hand them over, and are listed, taken,
 * dismissed and linked to tickets through routes. Tests and samples put them in with `add` or
 * `place`; the routes then change the same objects in place through `change`. Which invoice
 * belongs to an order is kept apart, in `tickets`, and the ticket itself is asked for at each
 * reading. What the customer does raises an alert and an event, whereas a change of status sends
 * just the event.
 */
import { z } from "zod"
import { addMoney, roundMoney } from "../../../../../common/amounts.ts"
import { dayOf } from "../../../../../common/business-day.ts"
import { conflict, notFound } from "../../../../../common/business-error.ts"
import { normalizeName } from "../../../../../common/catalogue/names.ts"
import { PERMISSION_KEYS } from "../../../../../common/permission-keys.ts"
import type {
  AgentOrder,
  AgentOrderStatus,
  AgentOrdersPage,
  AgentOrderTicket,
} from "../../../../../common/sales/agent-orders.ts"
import type { TicketView } from "../../../../../common/sales/ticket-view.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import type { Cloud } from "../cloud.ts"
import { type CloudRequest, strictly } from "../request.ts"
import announcements from "./announcements.ts"
import salesBot from "./sales-bot.ts"

/**
 * Amounts are plain numbers here; `add` turns them into the texts of an order.
 */
interface Ordered {
  product_id: number
  name: string
  quantity: number
  unit_price: number
}

/**
 * An order is stored without its ticket, which `withTicket` adds to each answer.
 */
type Taken = Omit<AgentOrder, "ticket">

const STATUS = z.enum(["pending", "taken", "dismissed"])
/**
 * Query values arrive as texts. "1" and "10" pass, while "0", "-1" and "01" are refused, so the
 * first row worked out below is never negative.
 */
const PAGE = z.string().regex(/^[1-9]\d*$/)
const ADMINISTRATORS = { access: { allOf: PERMISSION_KEYS } } as const

/** What the customer did, with the alert that it raises. */
const NEWS = {
  created: ["AGENT_ORDER_NEW", "Llegó un pedido del agente"],
  updated: ["AGENT_ORDER_UPDATED", "El cliente cambió su pedido"],
  cancelled: ["AGENT_ORDER_CANCELLED", "El cliente ya no quiere su pedido"],
  customer_request: ["AGENT_ORDER_REQUEST", "El cliente pide un cambio"],
} as const

/** The orders that the sales agent closes in its chats. */
export default function agentOrders(cloud: Cloud) {
  const { raiseAlert } = cloud.feature(announcements)
  /** Newest first. */
  const orders: Taken[] = []
  /** The invoices, by order. */
  const tickets = new Map<number, number>()

  // The alert is stored before the event goes out, so whoever reads the alerts on hearing it finds
  // the new one. The total is a text in the order and a number in both messages.
  const announce = async (reason: keyof typeof NEWS, { id, reference, total, ...order }: Taken) => {
    const [type, message] = NEWS[reason]
    await raiseAlert(message, type, { order_id: id, reference, total: Number(total) })
    cloud.emit("agent-orders:changed", {
      ...{ reason, order_id: id, company_id: 1, reference, total: Number(total) },
      ...{ customer_name: order.customer_name, items_count: order.items_count },
    })
  }

  /** Its amounts are texts, as the service may send them. */
  function add(items: Ordered[], rest: Partial<Taken> = {}): Taken {
    // Ids run on from the length of the list: the first order is 1, with reference P-1001. They
    // stay unique only as long as no order is removed from `orders`.
    const id = orders.length + 1
    // Each line is rounded before the lines are added up, so the total equals the sum of the line
    // totals shown. Three at 1200 become "3", "1200.00" and "3600.00".
    const lines = items.map((line) => ({ ...line, total: roundMoney(line.quantity * line.unit_price) }))
    // `rest` is spread last and so wins over every default, even over the derived count and total.
    // An older `created_at` does not move the order: its place depends on when it was added.
    orders.unshift({
      id,
      reference: `P-${1000 + id}`,
      channel: "whatsapp",
      channel_account: "573109998877",
      chat_phone: "573001234567",
      chat_display_name: "Lu",
      customer_name: "Lucía Gómez",
      customer_phone: null,
      items: lines.map((line) => ({
        ...line,
        quantity: String(line.quantity),
        unit_price: line.unit_price.toFixed(2),
        total: line.total.toFixed(2),
      })),
      items_count: lines.length,
      total: addMoney(...lines.map(({ total }) => total)).toFixed(2),
      delivery_mode: "recoger",
      delivery_address: null,
      payment_method: "Efectivo",
      notes: null,
      status: "pending",
      cancelled_by_customer: false,
      status_changed_by: null,
      status_changed_at: null,
      status_note: null,
      customer_updated_at: null,
      customer_request: null,
      customer_request_at: null,
      created_at: new Date().toISOString(),
      ...rest,
    })
    // This is the stored object and not a copy, so later changes of status show in it.
    return orders[0]!
  }

  // An id that is not a number becomes NaN, which equals nothing, and so ends as not found too.
  const find = (id: number) => {
    const order = orders.find((one) => one.id === id)
    if (!order) throw notFound("Pedido no encontrado")
    return order
  }

  // The ticket is read afresh through the request's `ask`, so its number, type and voiding are
  // those of now and not those of the moment it was linked.
  const withTicket = async (order: Taken, { ask }: CloudRequest): Promise<AgentOrder> => {
    const invoiceId = tickets.get(order.id)
    if (!invoiceId) return { ...order, ticket: null }
    const { saleNumber, ticketNumber, ticketType, credit, isDeleted } = await ask<TicketView>(
      `GET /sales/${invoiceId}`,
    )
    // `saleNumber` is preferred; a ticket that has none is shown under its `ticketNumber`.
    const ticket: AgentOrderTicket = {
      ...{ id: invoiceId, number: saleNumber ?? ticketNumber, type: ticketType },
      ...{ is_credit: credit !== null, is_voided: isDeleted },
    }
    return { ...order, ticket }
  }

  // Each change overwrites the whole trace of the one before: a missing note clears the old one,
  // and the mark that the customer cancelled is dropped.
  const change = (order: Taken, status: AgentOrderStatus, by: string, note: string | null = null) => {
    Object.assign(order, {
      ...{ status, status_note: note, cancelled_by_customer: false },
      ...{ status_changed_by: by, status_changed_at: new Date().toISOString() },
    })
    cloud.emit("agent-orders:changed", { reason: "status", order_id: order.id })
  }

  cloud.route(
    "GET /sales-agent-orders",
    async (request): Promise<AgentOrdersPage> => {
      // The two dates come together or not at all. With only `from` in the query, `to` must be a
      // date as well, so the request is refused.
      const isRange = "from" in request.query || "to" in request.query
      const { status, from, to, search, page, limit } = strictly(request.query, {
        status: z.enum([...STATUS.options, "all"]),
        from: isRange ? z.iso.date() : z.undefined().optional(),
        to: isRange ? z.iso.date() : z.undefined().optional(),
        search: z.string().trim().min(1).optional(),
        page: PAGE,
        limit: PAGE,
      })
      // Days are compared as ISO texts, whose order is that of the calendar, and both ends are
      // included. It is the business day of the order that counts, not its UTC date.
      const inRange = orders.filter(({ created_at }) => {
        const day = dayOf(new Date(created_at))
        return (!from || day >= from) && (!to || day <= to)
      })
      // Joining turns null fields into nothing, so a search for "null" does not find an order
      // without a phone. Without a search the empty text is contained in every order.
      const found = inRange.filter((order) => {
        const { customer_name, chat_display_name, customer_phone, chat_phone, reference } = order
        const text = [customer_name, chat_display_name, customer_phone, chat_phone, reference].join(" ")
        return (
          (status === "all" || order.status === status) &&
          normalizeName(text).includes(normalizeName(search ?? ""))
        )
      })
      // Page 2 with a limit of 20 starts at index 20 and ends before 40. A page past the end comes
      // out empty.
      const first = (Number(page) - 1) * Number(limit)
      const shown = found.slice(first, first + Number(limit))
      // Pending orders are counted over the whole list, because they still wait however old they
      // are; taken and dismissed ones only within the range. The summary heeds neither the search
      // nor the status asked for.
      const of = (wanted: AgentOrderStatus, among = inRange) => among.filter((one) => one.status === wanted)
      const totalOf = (list: Taken[]) => addMoney(...list.map(({ total }) => total)).toFixed(2)
      return {
        items: await Promise.all(shown.map((order) => withTicket(order, request))),
        total_count: found.length,
        summary: {
          pending_count: of("pending", orders).length,
          pending_total: totalOf(of("pending", orders)),
          taken_count: of("taken").length,
          taken_total: totalOf(of("taken")),
          dismissed_count: of("dismissed").length,
        },
      }
    },
    ADMINISTRATORS,
  )

  // It ignores dates, and so agrees with the `pending_count` of the list's summary.
  cloud.route(
    "GET /sales-agent-orders/pending-count",
    () => ({ count: orders.filter(({ status }) => status === "pending").length }),
    ADMINISTRATORS,
  )

  cloud.route(
    "GET /sales-agent-orders/:id",
    (request) => withTicket(find(Number(request.params.id)), request),
    ADMINISTRATORS,
  )

  cloud.route(
    "PATCH /sales-agent-orders/:id/status",
    async (request) => {
      const { status, note } = strictly(request.body, {
        status: STATUS,
        note: z.string().trim().min(1).max(250).optional(),
      })
      const order = find(Number(request.params.id))
      // The ticket is read first because the next check depends on whether it has been voided
      // since.
      const { ticket } = await withTicket(order, request)
      // An order goes back to pending only if it has no ticket or a voided one; otherwise it could
      // be sold twice.
      if (status === "pending" && ticket && !ticket.is_voided) throw conflict("El pedido tiene un ticket")
      // Taking and dismissing both start from pending. A dismissed order has to be put back to
      // pending before it can be taken, and two tills cannot both take the same one.
      if (status !== "pending" && order.status !== "pending") throw conflict("El pedido ya no está por tomar")
      change(order, status, request.user.full_name, note)
      return withTicket(order, request)
    },
    ADMINISTRATORS,
  )

  // The till of whoever sells may be the one that turns it into a ticket.
  cloud.route("POST /sales-agent-orders/:id/link-ticket", async (request) => {
    const { sale_invoice_id } = strictly(request.body, { sale_invoice_id: z.int() })
    const order = find(Number(request.params.id))
    // The answer is not used. Asking before anything is stored means that, if the request fails,
    // the order stays unlinked and its status unchanged.
    await request.ask(`GET /sales/${sale_invoice_id}`)
    // An order has one ticket: linking again, say after a void, replaces the earlier invoice.
    tickets.set(order.id, sale_invoice_id)
    change(order, "taken", request.user.full_name)
    return withTicket(order, request)
  })

  return {
    orders,
    add,
    /** The agent closes an order: everybody who looks after them hears of it. */
    async place(items: Ordered[], rest?: Partial<Taken>) {
      // `add` alone is silent, which suits samples and preparation; `place` also tells those who
      // listen.
      const order = add(items, rest)
      await announce("created", order)
      return order
    },
    /** The customer comes back to the chat. */
    async amend(id: number, reason: Exclude<keyof typeof NEWS, "created">, changes: Partial<Taken>) {
      // The changes are made before the announcement, so a new total is the one that the alert
      // carries. An unknown id throws before anything is sent.
      await announce(reason, Object.assign(find(id), changes))
    },
    async addSamples() {
      cloud.feature(salesBot).isEnabled = true
      // A product may have several prices, and the join would repeat it for each; `distinctOn`
      // keeps one row per product.
      const products = await getDataSource()
        .selectFrom("products")
        .innerJoin("product_prices", "product_prices.product_id", "products.id")
        .distinctOn("products.id")
        .select(["products.id as product_id", "products.name", "product_prices.sale_price as unit_price"])
        .limit(40)
        .execute()
      // Without products the remainder below would be NaN and the lines would have neither name
      // nor price.
      if (products.length === 0) return
      // It counts down because `add` puts each order at the front: the oldest goes in first and
      // the newest ends on top.
      for (let place = 40; place > 0; place--) {
        // The lines run from one to six and the quantities from one to three. Place 40 gives 1 +
        // 40 % 6 = 5 lines. With fewer products than lines, the same product appears again in the
        // order.
        const items = Array.from({ length: 1 + (place % 6) }, (_, line) => ({
          ...products[(place * 3 + line) % products.length]!,
          quantity: 1 + ((place + line) % 3),
        }))
        // The square makes the gaps grow with age: place 1 is 6 minutes old, place 10 is 10 hours
        // and place 40 is 160 hours, nearly a week. Recent days are thus the fullest.
        const created = new Date(Date.now() - place * place * 6 * 60_000)
        add(items, { created_at: created.toISOString(), ...CUSTOMERS[place % CUSTOMERS.length] })
      }
    },
  }
}

/** Every way in which the screens show one. */
const CUSTOMERS: Partial<Taken>[] = [
  { customer_name: "Lucía Gómez", notes: "Sin bolsa, por favor.\nPaso después de las 5." },
  {
    ...{ customer_name: "Andrés Felipe Castaño", chat_display_name: "Pipe", customer_phone: "3157654321" },
    ...{ delivery_mode: "domicilio", delivery_address: "Carrera 15 # 88-21, apto 402, Pasto" },
    ...{ payment_method: "Nequi", customer_updated_at: new Date().toISOString() },
  },
  {
    ...{ channel: "telegram", channel_account: "@ellaurel_bot", chat_phone: null },
    ...{ customer_name: null, chat_display_name: "Sofi 🌻", payment_method: null },
  },
  {
    ...{ channel: "whatsapp-web", chat_phone: null, customer_name: "Restaurante El Buen Sazón de la Abuela" },
    ...{ customer_phone: "6027311234", delivery_mode: "domicilio", payment_method: "Contra entrega" },
  },
  {
    ...{ customer_name: "Camila Ortiz", status: "taken", status_changed_by: "Marcela Ríos" },
    ...{ status_changed_at: new Date().toISOString(), customer_request_at: new Date().toISOString() },
    customer_request: "¿Me cambias el arroz por dos libras de lenteja?",
  },
  {
    ...{ customer_name: "Jorge Enrique Paz", status: "dismissed", cancelled_by_customer: true },
    status_changed_at: new Date().toISOString(),
  },
]
