/*
 * Drives the purchase requests against a test database and follows the money through them. A
 * typical test makes a purchase with a debt, pays it from a wallet whose opening balance is known,
 * edits or archives the purchase, and compares the credit's standing with the balances of the
 * accounts. The helpers are opened once and shared, while purchases and accounts are made afresh
 * in each test, so the expected balances can be worked out from the figures in the test itself.
 */
import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { REPEAT_REFUSED } from "../../../../common/refusal-codes.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { balanceOf, cashLogOf, cashOf } from "../../../../tests/support/fixtures/money.ts"
import { editOf, line, openPurchasing } from "../../../../tests/support/fixtures/purchases.ts"
import { addBank, addUser, addWallet } from "../../../../tests/support/fixtures/shop.ts"

// What editing and archiving a purchase do to its two debts and to what was paid on them.

useTestDatabase()
const { send, refusal, addCarrier, buy, owe, read, debtOf, pay, payFreight, edit, refusedEdit, catalogue } =
  await openPurchasing()

/**
 * One line of one unit, so the purchase's total is the figure given.
 */
const totalling = ({ lines }: PurchaseView, total: number) => [line(lines[0]!.product_id, 1, total)]
const into = (wallet: number) =>
  ({
    refund_source_type: "wallet",
    refund_source_id: wallet,
    refund_carrier_source_type: "wallet",
    refund_carrier_source_id: wallet,
  }) as const

// Each row gives what was paid, the new total, the credit after the edit and what the edit gives
// back. Lowering 1000 to 300 with 400 paid returns 100; a total one cent above a full payment
// leaves the credit PARTIAL.
test.each([
  [400, 1200, { paid_amount: 400, balance: 800, status: "PARTIAL" }, 0],
  [400, 400, { paid_amount: 400, balance: 0, status: "PAID" }, 0],
  [400, 300, { paid_amount: 300, balance: 0, status: "PAID" }, 100],
  [1000, 1000.01, { paid_amount: 1000, balance: 0.01, status: "PARTIAL" }, 0],
  [0, 5, { paid_amount: 0, balance: 5, status: "PENDING" }, 0],
])(
  "1000 with %d paid, edited to %d and then archived, gives back what was paid",
  async (paid, total, credit, refunded) => {
    // The wallet opens with just what will be paid, so it stands at 0 after the payment and its
    // later balance is the refund alone.
    const [purchase, wallet] = [await owe(1000), await addWallet(paid)]
    if (paid > 0) await pay(purchase, paid, wallet)
    const edited = await edit(purchase, { lines: totalling(purchase, total), ...into(wallet) })
    expect(edited).toMatchObject({ total, credit: { total_amount: total, ...credit } })
    expect([await debtOf(purchase), await balanceOf("wallets", wallet)]).toEqual([credit.balance, refunded])

    // Archiving closes the balance but leaves paid_amount as it stood after the edit, although
    // that money has gone back.
    expect(await send(`PUT /purchases/${purchase.id}/archive`, into(wallet))).toMatchObject({
      is_deleted: true,
      credit: { ...credit, balance: 0, status: "PAID" },
    })
    // Edit and archive together return the full payment: 100 and then 300 in the third row.
    expect([await debtOf(purchase), await balanceOf("wallets", wallet)]).toEqual([0, paid])
  },
)

test("an edit or an archive gives back no more than whoever asked for it has seen", async () => {
  const [purchase, wallet] = [await owe(1000, 50), await addWallet(500)]
  await pay(purchase, 100.5, wallet)
  const path = `PUT /purchases/${purchase.id}/archive` as const
  const asked = { ...into(wallet), seen_paid: 100.5 }
  await payFreight(purchase, 30, wallet)
  // seen_paid covers both debts: 100.5 to the supplier and the 30 of freight paid since make
  // 130.5, so the figure sent is out of date.
  expect(await refusal(path, asked)).toMatch(/^422 Los abonos de la compra cambiaron: ya suman \$\s130,5\./)
  expect(await refusedEdit(purchase, { ...asked, lines: totalling(purchase, 50) })).toMatch(/^422 Los abonos/)
  // 500 less 130.5: neither refusal moved money.
  expect(await balanceOf("wallets", wallet)).toBe(369.5)
  expect(await send(path, { ...asked, seen_paid: 130.5 })).toMatchObject({ is_deleted: true })
  expect(await balanceOf("wallets", wallet)).toBe(500)
})

test("an archive refunds payment by payment, into a register that was never used", async () => {
  const [purchase, wallet, user] = [await owe(1000, 50), await addWallet(1000), await addUser()]
  await pay(purchase, 100, wallet)
  const { payments } = await pay(purchase, 50, wallet)
  const freight = await payFreight(purchase, 30, wallet)
  // Paid so far are 150 for the goods and 30 for the freight, so this returns 30 and 10, and the
  // wallet goes from 820 to 860.
  await edit(purchase, { lines: totalling(purchase, 120), transport_cost: 20, ...into(wallet) })
  const path = `PUT /purchases/${purchase.id}/archive` as const
  expect(await refusal(path)).toBe("422 Debe seleccionarse el tipo de caja destino para el reembolso")
  expect(await refusal(path, into(0))).toBe("422 Debe seleccionarse la caja destino para el reembolso")
  expect(await refusal(path, into(9999))).toBe("422 Billetera de reembolso no encontrada")

  const body = { refund_source_type: "cash_register", refund_source_id: 0, client_operation_id: randomUUID() }
  const { reply } = await catalogue.call(path, { as: user, body })
  expect(reply.payload.carrier_credit).toMatchObject({ balance: 0, status: "PAID" })
  const heading = `Reembolso por archivado de compra ${purchase.purchase_number} - Abono`
  // The 30 returned by the edit came off the later payment, which is down from 50 to 20, and the
  // freight's 30 is down to 20 as well.
  expect(await cashLogOf(user)).toEqual([
    `REFUND 100 ${heading} ${payments[0]!.payment_number}`,
    `REFUND 20 ${heading} ${payments[1]!.payment_number}`,
    `REFUND 20 ${heading} a transportista CP-${freight.payment_id}`,
  ])
  expect([await cashOf(user), await balanceOf("wallets", wallet)]).toEqual([140, 860])
  // The spent key is answered ahead of the archived state; the next request, without that key,
  // meets the other refusal.
  expect(await refusal(path, body)).toBe(`422 ${REPEAT_REFUSED}`)
  expect(await refusal(path, into(wallet))).toBe("422 Esta compra ya fue archivada")
  expect(await refusedEdit(purchase)).toBe("422 Compra archivada, no editable")
})

test("an edit refunds each side to its own destination, and asks for the one that is missing", async () => {
  const [purchase, wallet, bank] = [await owe(100, 50), await addWallet(150), await addBank()]
  await pay(purchase, 100, wallet)
  await payFreight(purchase, 50, wallet)
  // Both debts are paid in full by now, so the cut leaves 10 to return for the goods and 30 for
  // the freight.
  const lower = { lines: totalling(purchase, 90), transport_cost: 20 }
  const toWallet = { refund_source_type: "wallet", refund_source_id: wallet } as const
  expect(await refusedEdit(purchase, lower)).toBe(
    "422 Debe seleccionarse la caja destino para el reembolso del proveedor",
  )
  expect(await refusedEdit(purchase, { ...lower, ...toWallet })).toBe(
    "422 Debe seleccionarse la caja destino para el reembolso del flete",
  )
  const edited = await edit(purchase, {
    ...lower,
    ...toWallet,
    refund_carrier_source_type: "bank",
    refund_carrier_source_id: bank,
  })
  // The payment stays listed with its original 50; only paid_amount falls to 20.
  expect(edited.carrier_credit).toMatchObject({
    total: 20,
    paid_amount: 20,
    status: "PAID",
    payments: [{ amount: 50 }],
  })
  expect([await balanceOf("wallets", wallet), await balanceOf("banks", bank)]).toEqual([10, 30])
})

test("saving a paid purchase again neither asks for a cent nor gives one back", async () => {
  const [product, wallet] = [await catalogue.create(), await addWallet(100)]
  // Two of these make 20.68, and 19% on top gives 24.6092, hence 24.61. Rounding each line first
  // would give 12.30 twice, or 24.60, and a cent would seem overpaid.
  const cheap = line(product, 1, 10.34, { iva_rate: 19 })
  const purchase = await buy([cheap, cheap], { carrier_id: await addCarrier(), transport_cost: 50 })
  await pay(purchase, 24.61, wallet)
  // One cent short of 50, yet the freight is expected to read as settled, with no balance, once
  // the edit is saved.
  await payFreight(purchase, 49.99, wallet)
  expect(await edit(purchase, { invoice_number: "F-9" })).toMatchObject({
    invoice_number: "F-9",
    total: 24.61,
    credit: { balance: 0, status: "PAID" },
    carrier_credit: { balance: 0, status: "PAID" },
  })
})

test("a freight comes, moves and goes with edits, but while something stands paid on it", async () => {
  const [purchase, wallet] = [await edit(await owe(100), { invoice_number: "F-1" }), await addWallet(30)]
  const [first, second] = [await addCarrier("Uno"), await addCarrier("Dos")]
  // Sends the freight without lines, date or invoice number, so the first check below also shows
  // that an edit keeps the fields it was not given.
  const setFreight = (carrier_id: number | null, transport_cost: number): Promise<PurchaseView> =>
    send(`PUT /purchases/${purchase.id}`, { carrier_id, transport_cost, ...into(wallet) })
  const { lines, invoice_date, credit } = purchase
  expect(await setFreight(first, 50)).toMatchObject({
    ...{ lines, invoice_date, credit, invoice_number: "F-1", carrier_name: "Uno", total_kilos: 0 },
    carrier_credit: { carrier_id: first, balance: 50, status: "PENDING" },
  })
  expect((await setFreight(null, 0)).carrier_credit).toBeNull()
  await setFreight(first, 50)
  const moved = await setFreight(second, 50)
  expect(moved.carrier_credit).toMatchObject({ carrier_id: second, balance: 50 })

  await payFreight(moved, 30, wallet)
  expect(await refusal(`PUT /purchases/${purchase.id}`, { carrier_id: first })).toBe(
    "422 No se puede cambiar el transportista de una compra con abonos al flete.",
  )
  // A freight of 0 sends the 30 back to the wallet and leaves the carrier in place with nothing
  // paid.
  await setFreight(second, 0)
  // A carrier archived in the meantime may stay on the purchase that already has it.
  await send(`PUT /carriers/${second}/archive`)
  expect((await setFreight(second, 0)).carrier_credit).toMatchObject({
    total: 0,
    paid_amount: 0,
    status: "PAID",
    payments: [{ amount: 30 }],
  })
  // All of it has come back, so the freight can go to whoever it was meant for.
  expect((await setFreight(null, 0)).carrier).toBeNull()
  expect((await setFreight(first, 40)).carrier_credit).toMatchObject({
    ...{ carrier_id: first, total: 40, paid_amount: 0, balance: 40, status: "PENDING" },
    payments: [{ amount: 30 }],
  })
  // No destination is named: with nothing left paid, none is asked for.
  await send(`PUT /purchases/${purchase.id}/archive`)
  expect(await balanceOf("wallets", wallet)).toBe(30)
})

test("a refused edit leaves the purchase as it was, and a repeated one is made once", async () => {
  const purchase = await owe(100)
  const [good] = totalling(purchase, 70)
  const gone = await catalogue.create({ name: "Viejo" })
  await send("PUT /inventory/archive", { ids: [gone] })
  // A 422 here comes from a rule of the purchase, such as a date that cannot be read or a freight
  // without a carrier; a 400 from a value the request may not hold at all.
  const cases = [
    [{ invoice_date: null }, "400 La fecha de factura es obligatoria"],
    [{ lines: [{ ...good!, total: -1 }] }, "400 Payload inválido"],
    [{ invoice_date: "pronto" }, "422 Fecha de factura inválida"],
    [{ transport_cost: 1 }, "422 Debe seleccionarse un transportista para registrar costo de flete"],
    [{ lines: [line(gone, 1, 1)] }, '422 El producto "Viejo" no es un producto simple disponible'],
    [{ lines: totalling(purchase, 0) }, "422 El total de la compra debe ser mayor a cero"],
    [{ lines: [good!], carrier_id: 9999 }, "422 Transportista no encontrado o archivado"],
  ] satisfies [object, string][]
  for (const [changes, expected] of cases) expect(await refusedEdit(purchase, changes)).toBe(expected)
  expect(await refusal(`PUT /purchases/${purchase.id}`, [])).toBe("400 Payload inválido")
  expect(await read(purchase)).toEqual(purchase)

  // The name sent is ignored and the line keeps the one it had, while the new total of 70 is
  // taken.
  const body = editOf(purchase, { lines: [{ ...good!, name: "Otro" }], client_operation_id: randomUUID() })
  expect((await send(`PUT /purchases/${purchase.id}`, body)).lines).toMatchObject([
    { name: purchase.lines[0]!.name, total: 70 },
  ])
  expect(await refusal(`PUT /purchases/${purchase.id}`, body)).toBe(`422 ${REPEAT_REFUSED}`)
})
