/*
 * Checks, without a screen or a server, how a raw payload becomes an event, how repeats are
 * dropped and how an event is worded as a system notification. The payloads pass through
 * agentOrderEventOf first, so the wording tests rest on its cleaning too.
 */
import { expect, it } from "vitest"
import { agentOrder } from "../../../tests/support/fixtures/agent-orders.ts"
import { agentOrderEventOf, createEventDeduper } from "./agent-order-events.ts"
import { agentSystemNotification, otherBranchSystemNotification } from "./agent-order-notice.ts"

const eventOf = (payload: object) => agentOrderEventOf({ reason: "created", ...payload })!

it("reads an event with the fields that hold, and ignores any other news", () => {
  // A fraction is no id and a total given as text is no number, so both become undefined, which
  // toEqual treats as absent.
  expect(
    eventOf({ reason: "customer_request", order_id: "57", company_id: 1.5, reference: " P-57 ", total: "9" }),
  ).toEqual({ kind: "request", order_id: 57, reference: "P-57" })
  expect(eventOf({ order_id: 0, company_name: " " })).toEqual({ kind: "created", reference: "" })
  // "toString" is inherited by plain objects, so a lookup that did not ask for own keys would
  // accept it. Text and null are wrapped by Object() and then simply have no reason.
  expect([{ reason: "status" }, { reason: "toString" }, {}, "created", null].map(agentOrderEventOf)).toEqual(
    Array(5).fill(null),
  )
})

it("takes an event once in 15 seconds, counted from the first time", () => {
  const isNew = createEventDeduper()
  const [created, cancelled] = [eventOf({ order_id: 7 }), eventOf({ order_id: 7, reason: "cancelled" })]
  expect([isNew(created, 0), isNew(cancelled, 1000), isNew(created, 14_000)]).toEqual([true, true, false])
  // At 15_001 the entry from 0 is older than 15_000 and goes; the repeat at 14_000 had not renewed
  // it. Events with neither id nor reference share the key "created:", so the second counts as a
  // repeat.
  expect([isNew(created, 15_001), isNew(eventOf({}), 0), isNew(eventOf({}), 0)]).toEqual([true, true, false])
})

it("tells who orders, how much and where it is", () => {
  const event = eventOf({ order_id: 7, reference: "P-7" })
  const told = agentSystemNotification(event, agentOrder({ items_count: 2 }))
  expect({ ...told, body: told.body.replace("\u00a0", " ") }).toEqual({
    title: "Nuevo pedido del agente",
    body: "Lucía Gómez · $ 6.900 · 2 productos · P-7",
    route: "/dashboard/reports/agent?order=7",
  })
  expect(agentSystemNotification(event, null).body).toBe("Pedido P-7")
  expect(agentSystemNotification(eventOf({}), null)).toMatchObject({
    body: "Revisa los pedidos del agente.",
    route: "/dashboard/reports/agent",
  })
})

it("sends whoever hears of another branch's order to the drawer", () => {
  const told = otherBranchSystemNotification(eventOf({ reason: "cancelled", total: 5000, reference: "P-9" }))
  expect({ ...told, body: told.body.replace("\u00a0", " ") }).toEqual({
    title: "El cliente canceló su pedido · otra sucursal",
    body: "Un cliente · $ 5.000 · P-9",
    route: "/dashboard?notifications=open",
  })
  expect(otherBranchSystemNotification(eventOf({ company_name: "El Laurel Norte" }))).toMatchObject({
    title: "Nuevo pedido del agente · El Laurel Norte",
    body: "Revisa los pedidos del agente.",
  })
})
