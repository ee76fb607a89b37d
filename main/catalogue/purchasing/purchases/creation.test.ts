import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { OWNER } from "../../../../tests/support/drivers/rest-server.ts"
import { line, openPurchasing } from "../../../../tests/support/fixtures/purchases.ts"
import { addWallet, stockOf } from "../../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../../database/data-source.ts"

useTestDatabase()
const { send, refusal, addSupplier, addCarrier, buy, owe, read, debtOf, pay, payFreight, catalogue } =
  await openPurchasing()

test("a purchase is recorded as owed and still to come, its freight apart", async () => {
  const packaging_id = await catalogue.createPackaging(12)
  const rice = await catalogue.create({ name: "Arroz", packaging_id })
  const carrier_id = await addCarrier()
  const purchase = await buy(
    [
      line(rice, 3, 10_000, { packaging_value: 12, iva_rate: 19 }),
      { ...line(rice, 1, 0.5), name: " Muestra " },
    ],
    {
      carrier_id,
      transport_cost: 25_000.004,
      total_kilos: 10.0005,
      invoice_date: "2025-03-10",
      invoice_number: " F-1 ",
      notes: " ",
    },
  )
  expect(purchase).toMatchObject({
    purchase_number: "COMP-KVR-1",
    status: "PENDING",
    subtotal: 30_000.5,
    iva_total: 5700,
    total: 35_700.5,
    total_kilos: 10.001,
    invoice_date: "2025-03-10T05:00:00.000Z",
    invoice_number: "F-1",
    notes: null,
    received_at: null,
    created_by: "Ana Ruiz",
    lines: [
      { name: "Arroz", packaging_id, unit_qty: 36, unit_price: 833.3333, iva_amount: 5700, total: 35_700 },
      { name: "Muestra", packaging_value: null },
    ],
    credit: { total_amount: 35_700.5, paid_amount: 0, balance: 35_700.5, status: "PENDING" },
    payments: [],
    carrier: { id: carrier_id, name: "Rápido Sur" },
    carrier_credit: { total: 25_000, balance: 25_000, status: "PENDING", payments: [] },
  })
  expect(await read(purchase)).toEqual(purchase)
  expect(await debtOf(purchase)).toBe(35_700.5)
  expect(await stockOf(rice)).toBe(0)
  expect(await buy([line(rice, 1, 1)], { carrier_id })).toMatchObject({ carrier_id, carrier_credit: null })
  expect(await buy([line(rice, 1, 1)], { carrier_id: -1 })).toMatchObject({
    carrier: null,
    total_kilos: null,
  })
})

test("every refusal is a 400 that uses neither a number nor the key; a repeat is a 409", async () => {
  const [supplier_id, product] = [await addSupplier(), await catalogue.create({ name: "Sal" })]
  const combo = await catalogue.createCombo([[product, 1]], { name: "Ancheta" })
  const good = line(product, 2, 100)
  const body = { supplier_id, lines: [good], client_operation_id: randomUUID() }
  const last = Number((await owe(1)).purchase_number.split("-").at(-1))
  const cases = [
    [{ supplier_id: undefined }, "El proveedor es requerido"],
    [{ lines: [] }, "La compra debe contener al menos un producto"],
    [{ lines: [line(product, -2, -100)] }, "Payload inválido"],
    [{ lines: [{ ...good, iva_rate: -19 }] }, "Payload inválido"],
    [{ lines: [{ ...good, iva_rate: 101 }] }, "Payload inválido"],
    [{ invoice_date: "2025-02-30" }, "Fecha de factura inválida"],
    [{ invoice_number: "9".repeat(65) }, "El número de factura no puede superar 64 caracteres."],
    [{ lines: [good, line(9999, 1, 1)] }, "Uno o más productos no existen"],
    [{ lines: [line(combo, 1, 1)] }, 'El producto "Ancheta" no es un producto simple disponible'],
    [{ transport_cost: -1 }, "El costo de transporte no puede ser negativo"],
    [{ total_kilos: -1 }, "El peso total no puede ser negativo"],
    [{ transport_cost: 1 }, "Debe seleccionarse un transportista para registrar costo de flete"],
    [{ supplier_id: 9999 }, "Proveedor no encontrado o archivado"],
    [{ carrier_id: 9999 }, "Transportista no encontrado o archivado"],
    [
      { lines: [{ product_id: product, packaging_qty: 1 }] },
      'La línea "Sal" tiene un subtotal en cero. Verifica cantidad y precio.',
    ],
    [{ lines: [line(product, 0.001, 1)] }, "El total de la compra debe ser mayor a cero"],
    [{ lines: [line(product, 1e9, 1e9)] }, "Un número está fuera de rango"],
  ] as const
  for (const [fields, message] of cases) {
    expect(await refusal("POST /purchases", { ...body, ...fields })).toBe(`400 ${message}`)
  }
  const purchase = await send("POST /purchases", body)
  expect(purchase.purchase_number).toBe(`COMP-KVR-${last + 1}`)
  const { status, reply } = await catalogue.call("POST /purchases", { as: OWNER, body })
  expect([status, reply.payload]).toEqual([409, { code: "DUPLICATE_OPERATION" }])
  expect(await debtOf(purchase)).toBe(200)
})

test("the series steps over the numbers that exist", async () => {
  const { id } = await owe(1)
  await getDataSource()
    .updateTable("purchases")
    .set({ purchase_number: "COMP-KVR-0090" })
    .where("id", "=", id)
    .execute()
  const numbers = (await Promise.all([owe(1), owe(1)])).map((purchase) => purchase.purchase_number)
  expect(numbers.sort()).toEqual(["COMP-KVR-91", "COMP-KVR-92"])
})

test("lists leave out what is archived, and what is paid unless asked; their rows carry the freight that is owed", async () => {
  const [open, paid, archived] = [await owe(100, 25_000), await owe(100), await owe(100)]
  await pay(paid, 100, await addWallet(100))
  await send(`PUT /purchases/${archived.id}/archive`)
  const newest = async (query: string): Promise<PurchaseView[]> =>
    (await send(`GET /purchases${query}`)).filter(({ id }: PurchaseView) => id >= open.id)
  expect(await newest("")).toEqual([{ ...open, lines: [], carrier: null, revision: undefined }])
  expect((await newest("?showAll=true")).map(({ id }) => id)).toEqual([paid.id, open.id])
  expect(await send(`GET /purchases/by-supplier/${paid.supplier_id}`)).toMatchObject([
    { id: paid.id, credit: null },
  ])
  expect(await send(`GET /purchases/by-supplier/${archived.supplier_id}`)).toEqual([])
  for (const id of [archived.id, 9999, "last-costs"]) {
    expect(await refusal(`GET /purchases/${id}`)).toBe("404 Compra no encontrada")
  }
})

// The compiler does not see into the SQL that names them.
test("a purchase travels with these members, and no others", async () => {
  const [owed, wallet] = [await owe(100, 50), await addWallet(30)]
  await payFreight(owed, 10, wallet)
  const purchase = await pay(owed, 20, wallet)
  const { lines, credit, payments, carrier, carrier_credit } = purchase
  const records = [
    purchase,
    lines[0],
    credit,
    payments[0],
    carrier,
    carrier_credit,
    carrier_credit!.payments[0],
  ]
  expect(records.map((record) => Object.keys(record!))).toEqual(
    [
      `id purchase_number supplier_id supplier_name subtotal iva_total total notes status carrier_name carrier_id
        transport_cost total_kilos received_by received_at invoice_date invoice_number created_by is_deleted created_at
        updated_at lines credit payments carrier carrier_credit revision`,
      `id purchase_id product_id supplier_id name packaging_id packaging_name packaging_value packaging_qty unit_qty
        unit_price packaging_price iva_rate subtotal iva_amount total created_at`,
      "id purchase_id total_amount paid_amount balance status created_at updated_at",
      `id purchase_id payment_number payment_method amount bank_id bank_name source_type source_id notes created_by
        created_by_id created_at`,
      "id name identification phone email",
      "id purchase_id carrier_id total paid_amount balance status payments created_at updated_at",
      "id amount payment_method bank_id wallet_id description created_at created_by",
    ].map((names) => names.split(/\s+/)),
  )
})
