/*
 * Runs the floor of a restaurant: salons and tables live in memory, while the orders themselves
 * are in the database. Saving a sale strips the place from the body, lets the server store the
 * rest and then remembers the place and a turn number under the ticket's id. Table status, ticket
 * headings and the kitchen board are all worked out by joining that map to tickets read from the
 * server. Changes of the floor and of tickets are announced so that windows read again.
 */
import { z } from "zod"
import { daysBefore, readDay, startOfDay } from "../../../../../common/business-day.ts"
import { BusinessError, invalidInput, notFound } from "../../../../../common/business-error.ts"
import type { OrderOutcome } from "../../../../../common/sales/orders.ts"
import type { Comanda, RestaurantTable, Salon, TablePayload } from "../../../../../common/sales/restaurant.ts"
import { FINAL_CONSUMER, type TicketHeading } from "../../../../../common/sales/ticket-view.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import { addFields, TICKET_READS } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { MAIN_COMPANY, type Signature, strictly } from "../request.ts"
import { announce, TICKET_CHANGES } from "./announcements.ts"
import tillRules from "./till-rules.ts"

/**
 * Status is left out because it is never stored: it follows from the open orders each time the
 * tables are read.
 */
type StoredTable = Omit<RestaurantTable, "status"> & { companyId: number }
type StoredSalon = Omit<Salon, "table_count"> & { companyId: number }

/**
 * Table and salon are the stored objects themselves, not copies. A renamed table therefore shows
 * its new name on old orders, and an archived one still gives its name.
 */
interface SentOrder {
  turnNumber: number | null
  table?: StoredTable
  salon?: StoredSalon
}

const name = z.string().min(1).max(100)
const FLOOR = { access: "canAccessSalons" } as const

/** The floor of a restaurant, what was sent to its tables, and the board of its kitchen. */
export default function restaurant(cloud: Cloud) {
  const salons: StoredSalon[] = []
  const tables: StoredTable[] = []
  /** By ticket. */
  const orders = new Map<number, SentOrder>()
  // Salons and tables share this counter, so no id is used by both.
  let lastId = 0

  const addSalon = (name: string, companyId = MAIN_COMPANY) => {
    salons.push({ id: ++lastId, name, companyId })
    return salons.at(-1)!
  }
  // A table made with a salon belongs to it for good: `owned_by_salon` later forbids detaching it
  // and has it removed along with the salon.
  const addTable = (payload: TablePayload, salon?: StoredSalon, companyId = MAIN_COMPANY) => {
    tables.push({ id: ++lastId, ...payload, salon_id: salon?.id ?? null, owned_by_salon: !!salon, companyId })
    return tables.at(-1)!
  }

  // Ids from the path are text, hence `Number`. A row of another company is reported as not found,
  // just like one that does not exist. The message depends on which array was passed, so callers
  // must pass `salons` or `tables` itself and not a filtered copy.
  function find<Row extends StoredSalon | StoredTable>(rows: Row[], id: unknown, companyId: number): Row {
    const row = rows.find((each) => each.id === Number(id) && each.companyId === companyId)
    if (!row) throw notFound(rows === (salons as unknown) ? "Salón no encontrado" : "Mesa no encontrada")
    return row
  }
  // The row must be an element of this very array: for a stranger `indexOf` gives -1, and `splice`
  // would then take out the last row.
  const remove = <Row>(rows: Row[], row: Row) => void rows.splice(rows.indexOf(row), 1)

  // Gives back a query that has not run, so that the kitchen board can narrow it to a day before
  // executing it.
  const openOrders = () =>
    getDataSource()
      .selectFrom("sale_invoices")
      .select(["id", "ticket_number", "customer_name", "created_at"])
      .where("ticket_type", "=", "ORDER")
      .where("is_deleted", "=", false)
      .orderBy("created_at")
      .orderBy("id")

  // Orders without a table put undefined in the set, which does no harm since every table has a
  // numeric id.
  async function occupied(): Promise<Set<number | undefined>> {
    return new Set((await openOrders().execute()).map(({ id }) => orders.get(id)?.table?.id))
  }

  /** A change of the floor, after which every window reads it again. */
  const change = (signature: Signature, run: Parameters<Cloud["route"]>[1], status?: 201) => {
    cloud.route(signature, run, { ...FLOOR, status })
    announce(cloud, "tables:changed", [signature])
  }
  const readTable = (body: unknown) => strictly(body, { name, seats: z.int().min(1).max(100) })

  cloud.route("GET /salons", ({ companyId }): Salon[] =>
    salons
      .filter((salon) => salon.companyId === companyId)
      .map((salon) => ({
        ...{ id: salon.id, name: salon.name },
        table_count: tables.filter(({ salon_id }) => salon_id === salon.id).length,
      })),
  )
  change("POST /salons", ({ body, companyId }) => addSalon(strictly(body, { name }).name, companyId), 201)
  // The stored object is changed in place, so orders that point to it follow the new name.
  change("PUT /salons/:id", ({ params, body, companyId }) =>
    Object.assign(find(salons, params.id, companyId), strictly(body, { name })),
  )
  change("PUT /salons/:id/archive", ({ params, companyId }) => {
    const salon = find(salons, params.id, companyId)
    // `filter` makes a new array, so removing from `tables` inside the loop skips nothing. Tables
    // created in the salon go with it, and those attached later become loose again.
    for (const table of tables.filter(({ salon_id }) => salon_id === salon.id)) {
      if (table.owned_by_salon) remove(tables, table)
      else table.salon_id = null
    }
    remove(salons, salon)
  })
  change(
    "POST /salons/:id/tables",
    ({ params, body, companyId }) => addTable(readTable(body), find(salons, params.id, companyId), companyId),
    201,
  )
  change("POST /salons/:id/tables/:tableId/attach", ({ params, companyId }) => {
    const table = find(tables, params.tableId, companyId)
    if (table.salon_id !== null) throw new BusinessError("La mesa ya pertenece a un salón")
    // The salon is looked up before the assignment, so an unknown one leaves the table loose.
    table.salon_id = find(salons, params.id, companyId).id
  })
  change("POST /salons/:id/tables/:tableId/detach", ({ params, companyId }) => {
    const table = find(tables, params.tableId, companyId)
    if (table.owned_by_salon) throw new BusinessError("La mesa se creó dentro del salón")
    table.salon_id = null
  })

  cloud.route("GET /restaurant-tables", async ({ query, companyId }): Promise<RestaurantTable[]> => {
    if (query.scope !== "all" && query.scope !== "loose") throw invalidInput("Alcance no válido")
    const taken = await occupied()
    // "all" includes the tables inside salons, "loose" only those without one. `companyId` is
    // taken off each row, as it is not part of the answer.
    return tables
      .filter((table) => table.companyId === companyId && (query.scope === "all" || table.salon_id === null))
      .map(({ companyId: _, ...table }) => ({ ...table, status: taken.has(table.id) ? "occupied" : "free" }))
  })
  change(
    "POST /restaurant-tables",
    ({ body, companyId }) => addTable(readTable(body), undefined, companyId),
    201,
  )
  change("PUT /restaurant-tables/:id", ({ params, body, companyId }) =>
    Object.assign(find(tables, params.id, companyId), readTable(body)),
  )
  change("PUT /restaurant-tables/:id/archive", ({ params, companyId }) =>
    remove(tables, find(tables, params.id, companyId)),
  )

  // Turns run from 1 to the maximum and start over: with a maximum of 3 they go 1, 2, 3, 1.
  // Comparing with `>=` also covers a maximum lowered below the counter, so 8 with a maximum of 5
  // goes to 1. While turns are off the counter stands still.
  function nextTurn(): number | null {
    const { turns } = cloud.feature(tillRules)
    if (!turns.enabled) return null
    turns.counter = turns.counter >= turns.max ? 1 : turns.counter + 1
    return turns.counter
  }

  // Both ids must be given or both left out, and null counts as given. Unlike `find`, the lookup
  // does not throw: an id that matches nothing yields undefined, and the order is kept without
  // that place.
  function placeFrom({ table_id, salon_id }: { table_id: unknown; salon_id: unknown }, companyId: number) {
    if ((table_id === undefined) !== (salon_id === undefined)) {
      throw invalidInput("La mesa y el salón van juntos")
    }
    const own = <Row extends StoredSalon | StoredTable>(rows: Row[], id: unknown) =>
      rows.find((row) => row.id === id && row.companyId === companyId)
    return { table: own(tables, table_id), salon: own(salons, salon_id) }
  }

  // A table that is taken, or gone, is accepted: an order that waited in a till must not be lost.
  cloud.around<OrderOutcome>("POST /sales", async ({ body, companyId }, next) => {
    const { table_id, salon_id, ...order } = body
    // Done before `next`, so half a place is refused before any sale is stored.
    const place = placeFrom({ table_id, salon_id }, companyId)
    const outcome = await next(order)
    // A till that never heard of its success asks again: the order keeps its turn.
    if (!orders.has(outcome.invoice_id)) {
      orders.set(outcome.invoice_id, { turnNumber: nextTurn(), ...place })
    }
    return outcome
  })
  // Whoever changes places keeps turn and time.
  cloud.around("PUT /sales/:id", async ({ params, body, companyId }, next) => {
    const { table_id, salon_id, ...edit } = body
    const place = placeFrom({ table_id, salon_id }, companyId)
    const outcome = await next(edit)
    const id = Number(params.id)
    // Without a place in the edit the order stays where it was. Two nulls do get in here and clear
    // the place. An order not yet in the map gets a null turn, since an edit never draws a new
    // one.
    if (table_id !== undefined) {
      const turnNumber = orders.get(id)?.turnNumber ?? null
      orders.set(id, { turnNumber, ...place })
    }
    return outcome
  })
  // Which tables are taken and what the kitchen sees both depend on the open orders, so the same
  // ticket changes are announced for both.
  announce(cloud, "tables:changed", TICKET_CHANGES)
  announce(cloud, "comandas:changed", TICKET_CHANGES)

  // A ticket that was never recorded here gets null in all three fields.
  const placeOf = (id: number) => {
    const { table, salon, turnNumber = null } = orders.get(id) ?? {}
    return { tableName: table?.name ?? null, salonName: salon?.name ?? null, turnNumber }
  }
  addFields<TicketHeading>(cloud, TICKET_READS, ({ id }) => placeOf(id))

  cloud.route(
    "GET /comandas",
    async ({ query }): Promise<Comanda[]> => {
      const day = readDay(query.date)?.toString()
      if (!day) throw invalidInput("Fecha no válida")
      // The range takes in the start of the day and leaves out the start of the next, for which -1
      // days before is asked. An order made exactly at midnight thus belongs to one day only.
      const waiting = await openOrders()
        .where("created_at", ">=", startOfDay(day))
        .where("created_at", "<", startOfDay(daysBefore(day, -1)))
        .execute()
      // Needed because an SQL `in` with an empty list is not valid.
      if (waiting.length === 0) return []
      // One query fetches the lines of all waiting orders, and they are shared out by `invoice_id`
      // below.
      const lines = await getDataSource()
        .selectFrom("sale_invoice_lines")
        .select(["invoice_id", "name", "quantity", "note"])
        .where(
          "invoice_id",
          "in",
          waiting.map(({ id }) => id),
        )
        .orderBy("id")
        .execute()
      // `||` also replaces an empty customer name, which `??` would let through.
      return waiting.map(({ id, ticket_number, customer_name, created_at }) => {
        const { tableName, salonName } = placeOf(id)
        return {
          ...{ id, ticketNumber: ticket_number, tableName, salonName },
          customerName: customer_name || FINAL_CONSUMER,
          createdAt: created_at.toISOString(),
          lines: lines
            .filter(({ invoice_id }) => invoice_id === id)
            .map(({ name, quantity, note }) => ({ name, quantity, note })),
        }
      })
    },
    { access: "canAccessComandas" },
  )

  return {
    ...{ salons, tables, orders, addSalon, addTable },
    // On an empty floor the salons get ids 1 and 2, and the tables 3 to 10. The two bar seats are
    // given no salon and so are loose.
    addSamples() {
      const [hall, terrace] = [addSalon("Salón principal"), addSalon("Terraza")]
      for (const number of [1, 2, 3, 4]) addTable({ name: `Mesa ${number}`, seats: 4 }, hall)
      for (const number of [5, 6]) addTable({ name: `Mesa ${number}`, seats: 2 }, terrace)
      for (const number of [1, 2]) addTable({ name: `Barra ${number}`, seats: 1 })
    },
  }
}
