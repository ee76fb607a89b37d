/*
 * Pins down the exact Spanish wording that the label functions give for phones, chats, dates,
 * quantities, tickets and the copied order. Each case overrides a few fields of a fixture order or
 * ticket and compares the whole text, so the fixtures' defaults are part of what is expected.
 * Dates are checked against a fixed moment rather than the clock.
 */
import { describe, expect, it } from "vitest"
import { agentOrder, agentOrderTicket } from "../../../tests/support/fixtures/agent-orders.ts"
import { formatPhone } from "../../shell/sales-agent/agent-customer.ts"
import {
  channelAccountLabel,
  channelLabel,
  chatIdentity,
  chatWhatsappLink,
  fullDateLabel,
  itemsPreview,
  orderAsText,
  quantityLabel,
  ticketKindLabel,
  waitingLabel,
} from "./order-labels.ts"

/**
 * Turns non-breaking spaces into ordinary ones, so that the expected texts below can be typed with
 * a normal space after the currency sign.
 */
const plain = (text: string) => text.replace(/\u00a0/g, " ")

// Only a mobile number gets its digits grouped. Text without digits and null both give an empty
// string, which channelAccountLabel relies on to fall back to the raw account.
it.each([
  ["573001234567", "+57 300 123 4567"],
  ["3001234567", "300 123 4567"],
  ["+57 (300) 123-4567", "+57 300 123 4567"],
  ["6012345678", "6012345678"],
  ["576012345678", "+576012345678"],
  ["12345", "12345"],
  ["sin número", ""],
  [null, ""],
])("the phone %s is shown as %s", (phone, shown) => {
  expect(formatPhone(phone)).toBe(shown)
})

describe("the chat", () => {
  it.each([
    [{ chat_phone: "573001234567", chat_display_name: "Lu" }, "+57 300 123 4567"],
    [{ chat_display_name: "Lu" }, "WhatsApp no compartió el número · Lu"],
    [{}, "WhatsApp no compartió el número"],
    [{ channel: "telegram", chat_display_name: "Lu" }, "Telegram · Lu"],
    [{ channel: "telegram" }, "Telegram"],
    [{ channel: "" }, "Chat"],
  ])("of %j is that of «%s»", (order, label) => {
    expect(chatIdentity(agentOrder(order)).label).toBe(label)
  })

  // The second case has a chat number that gives no link, so the customer's own number is used. In
  // the third, the phone of a Telegram chat is passed over although it is a valid mobile, and
  // sixteen digits are too many for a link.
  it.each([
    [{ chat_phone: "300 123 4567", customer_phone: "3157654321" }, "https://wa.me/573001234567"],
    [{ chat_phone: "6012345678", customer_phone: "3157654321" }, "https://wa.me/573157654321"],
    [{ channel: "telegram", chat_phone: "3001234567" }, undefined],
    [{ chat_phone: "1234567890123456" }, undefined],
  ])("of %j opens at %s", (order, link) => {
    expect(chatWhatsappLink(agentOrder(order))).toBe(link)
  })

  it("names the business's account there, a phone only on WhatsApp", () => {
    const account = (channel: string, channel_account: string) =>
      channelAccountLabel(agentOrder({ channel, channel_account }))
    expect([account("whatsapp-web", "573109998877"), account("telegram", "3109998877")]).toEqual([
      "+57 310 999 8877",
      "3109998877",
    ])
    // An account without digits is shown as it is, and an empty one as undefined rather than as a
    // blank label.
    expect([account("whatsapp", "ventas"), account("whatsapp", "")]).toEqual(["ventas", undefined])
    expect(channelLabel("instagram")).toBe("Instagram")
  })
})

// 6:30 in the evening in Bogotá, already the next day in UTC at 7:30.
const NOW = new Date("2026-09-10T23:30:00Z")
// The edges matter here: 17:31Z is 5 h 59 min before NOW and still counts in hours, while 17:30Z
// is exactly six hours and gets a clock time. 04:59Z falls on NOW's date in UTC but is 11:59 pm of
// the day before in Bogotá. A moment in the future reads as "ahora".
it.each([
  ["2026-09-10T23:29:30Z", "ahora"],
  ["2026-09-11T10:00:00Z", "ahora"],
  ["2026-09-10T22:31:00Z", "hace 59 min"],
  ["2026-09-10T17:31:00Z", "hace 5 h"],
  ["2026-09-10T17:30:00Z", "hoy 12:30 pm"],
  ["2026-09-10T04:59:00Z", "ayer 11:59 pm"],
  ["2026-09-03T14:05:00Z", "3 sep, 9:05 am"],
  ["2025-12-31T14:05:00Z", "31 dic 2025"],
  ["pronto", ""],
  [null, ""],
])("an order of %s has waited since «%s»", (moment, label) => {
  expect(waitingLabel(moment, NOW)).toBe(label)
})

it("writes dates, quantities and products as people read them", () => {
  expect(fullDateLabel("2026-09-10T23:30:00Z")).toBe("jueves 10 de septiembre, 6:30 pm")
  expect(fullDateLabel("pronto")).toBe("")
  // A blank string must come back as it is: Number(" ") is 0, so without a check of its own it
  // would read as a quantity of zero.
  expect(["1.5", 12500, 0.33333, "media", " "].map(quantityLabel)).toEqual([
    "1,5",
    "12.500",
    "0,3333",
    "media",
    " ",
  ])
  const lines = ["Arroz", "Café", "Sal"].map((name) => ({ ...agentOrder().items[0]!, name }))
  expect([itemsPreview(lines), itemsPreview(lines, 3), itemsPreview([])]).toEqual([
    "Arroz · Café y 1 más",
    "Arroz · Café · Sal",
    "Sin productos",
  ])
})

it("names a ticket by what became of it", () => {
  // The loan is also marked as credit, to show that the type decides before the credit flag does.
  const kinds = [{}, { type: "LOAN", is_credit: true }, { type: "SALE" }, { type: "SALE", is_credit: true }]
  expect(kinds.map((ticket) => ticketKindLabel(agentOrderTicket(ticket)))).toEqual([
    "Pedido",
    "Préstamo",
    "Venta",
    "Crédito",
  ])
  // Voiding wins over whatever the type would say.
  expect(ticketKindLabel(agentOrderTicket({ is_voided: true }))).toBe("Anulado")
})

it("copies an order with only what is known of it", () => {
  expect(plain(orderAsText(agentOrder()))).toBe(
    `Pedido P-1007 · WhatsApp

1,5 × Arroz — $ 4.600 = $ 6.900

Total: $ 6.900

Cliente: Lucía Gómez
Entrega: recoge en el negocio`,
  )
  // These fields are absent from the plain order above, whose text has no line for phone, payment
  // or notes.
  const full = agentOrder({
    ...{ customer_phone: "3157654321", delivery_mode: "domicilio", delivery_address: "Calle 12 # 4-30" },
    ...{ payment_method: "Nequi", notes: "Sin bolsa" },
  })
  expect(plain(orderAsText(full)).split("\n").slice(-5)).toEqual([
    "Cliente: Lucía Gómez",
    "Teléfono: 315 765 4321",
    "Entrega: domicilio — Calle 12 # 4-30",
    "Pago: Nequi",
    "Notas: Sin bolsa",
  ])
})
