import { expect, test } from "vitest"
import { item } from "../../../tests/support/fixtures/shop.ts"
import { ticketRow } from "../../../tests/support/fixtures/till-rows.ts"
import { COFFEE, inTurn, RICE, useTillStandIn } from "../../../tests/support/stand-ins/till-stand-in.ts"

const openTill = useTillStandIn()

test("an order that may be stored goes again as it was; refused, it makes room for the cart as it is now", async () => {
  const refused = { success: false, message: "Sin numeración" }
  const queued = { success: true, queued: true, message: "Pedido registrado.", invoice_id: null }
  // Four replies serve three presses: the second press uses up two, the refusal of the old order
  // and then the lost answer to the new one.
  const { cashier, sent, boxes } = await openTill({
    channels: { "order:create": inTurn(new Error("lost"), refused, new Error("lost"), queued) },
  })
  for (const [index, { bar_code }] of [COFFEE, RICE, RICE].entries()) {
    await cashier.scan(bar_code)
    await cashier.seesIn(".go:enabled", ["Registrar F4"])
    await cashier.press("F4")
    await expect.poll(() => boxes).toHaveLength(index + 1)
  }
  // At the third press the cart held 1 coffee and 2 rice. The queued order was the one sent
  // before, with 1 of each, so 1 rice stays for the next sale.
  await cashier.hasInCart("1 Arroz blanco 1 kg $ 4.600")
  const orders = sent("order:create").map((order) => ({
    key: order!.client_operation_id,
    content: (order!.items as { quantity: number }[]).map(({ quantity }) => quantity),
  }))
  const [first, , second] = orders.map(({ key }) => key)
  expect(orders).toEqual([
    { key: first, content: [1] },
    { key: first, content: [1] },
    { key: second, content: [1, 1] },
    { key: second, content: [1, 1] },
  ])
  // Needed besides the list above, which would also match if all four orders had gone out under
  // one key.
  expect(second).not.toBe(first)
  expect(boxes).toHaveLength(3)
  expect(boxes[2]).toContain(
    "Llevaba: 1 Café molido 500 g, 1 Arroz blanco 1 kg. Lo que agregaste después sigue",
  )
})

test("an order that may be stored keeps its key while the till refuses whatever is sent", async () => {
  const refused = { success: false, message: "No tienes permiso" }
  const { cashier, sent, boxes } = await openTill({
    channels: { "order:create": inTurn(new Error("lost"), refused, refused, new Error("lost")) },
  })
  for (const [index, { bar_code }] of [COFFEE, RICE, RICE].entries()) {
    await cashier.scan(bar_code)
    await cashier.seesIn(".go:enabled", ["Registrar F4"])
    await cashier.press("F4")
    await expect.poll(() => boxes).toHaveLength(index + 1)
  }
  const [first, again, anew, last] = sent("order:create").map((order) => order!.client_operation_id)
  // The second press sends the old order and then the cart under a new key. Both are refused, so
  // the old key is put back and the third press uses it again.
  expect([again, last]).toEqual([first, first])
  expect(anew).not.toBe(first)
})

const coffee = item(COFFEE.id, 1, 21_500)

test.each([
  ["the goods", [coffee, item(4, 2, 5000)]],
  ["a note", [{ ...coffee, note: "Sin azúcar" }]],
])(
  "a changed cart becomes the edit of its stored order, unless somebody has changed %s there",
  async (_, changed) => {
    const stored = { success: true, message: "Registrado.", invoice_id: 5, ticket_number: "PED-5" }
    // At first the stored order matches neither what was sent, one coffee, nor the cart, so it
    // can't be taken as the cashier's own.
    let lines = changed
    const { cashier, sent, boxes } = await openTill({
      channels: {
        "order:create": inTurn(new Error("lost"), stored, stored),
        "ticket:getConsolidated": () => ({
          success: true,
          invoice: { ...ticketRow(5), customerId: null, revision: "1", lines },
        }),
        "dialog:show": ({ title }) => {
          boxes.push(title!)
          // From this dialog on, a read gives back just the coffee that was sent. The third press
          // therefore recognises the order and sends the cart as its edit.
          lines = [coffee]
          return { response: 1 }
        },
      },
    })
    for (const [index, { bar_code }] of [COFFEE, RICE].entries()) {
      await cashier.scan(bar_code)
      await cashier.seesIn(".go:enabled", ["Registrar F4"])
      await cashier.press("F4")
      await expect.poll(() => boxes).toHaveLength(index + 1)
    }
    expect(boxes[1]).toBe("El ticket cambió")
    expect(sent("ticket:edit")).toEqual([])
    await cashier.seesIn(".go:enabled", ["Registrar F4"])
    await cashier.press("F4")
    await expect.poll(() => sent("ticket:edit")).toHaveLength(1)
  },
)
