/*
 * Drives both purchase channels through the bridge, once per mode, and compares the paper that
 * reaches a test printer line by line. A test opens a shop with a signed-in user, plugs in a
 * printer, asks for a paper and then reads the next job. The database and the data folder start
 * fresh, which the purchase test relies on: its first request must find no printer configured.
 */
import { describe, expect, test } from "vitest"
import type { PaymentSettlementRequest } from "../../../common/purchasing/settlement.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { ask } from "../../../tests/support/drivers/bridge.ts"
import { useRoad } from "../../../tests/support/drivers/roads.ts"
import { line } from "../../../tests/support/fixtures/purchases.ts"
import { addProduct, addUser } from "../../../tests/support/fixtures/shop.ts"
import { addShopPeople } from "../../../tests/support/fixtures/shop-people.ts"
import { paperOf, startPrinter } from "../../../tests/support/stand-ins/printer.ts"
import { archivePurchase } from "../../catalogue/purchasing/purchases/archive.ts"
import { createPurchase } from "../../catalogue/purchasing/purchases/creation.ts"
import { createSupplier } from "../../catalogue/purchasing/suppliers.ts"
import { getDataSource } from "../../database/data-source.ts"
import { setThermalPrinterConfig } from "../printer-settings.ts"
import { registerPurchasePrintChannels } from "./purchase-print.channels.ts"

useTestDatabase()
useFreshDataFolder()
registerPurchasePrintChannels()

const ACCOUNT = {
  entityName: "Banco Andino",
  accountNumber: "874-1",
  documentType: "NIT",
  documentNumber: "900",
}

/**
 * Holds the edge cases of the settlement. The supplier's document has spaces around it and is
 * expected as plain 900, an invoice with a balance of 0 is still listed, and the second account's
 * blank type and agreement leave it with a bare bank name and no Convenio line.
 */
const SETTLEMENT: PaymentSettlementRequest = {
  supplierName: "Granos del Sur",
  supplierDoc: " 900 ",
  invoices: [
    { purchaseNumber: "COMP-KVR-2", total: 90_000, balance: 40_000 },
    { purchaseNumber: "COMP-KVR-1", total: 10_000, balance: 0 },
  ],
  balanceTotal: 40_000,
  amount: 25_000,
  accounts: [
    { ...ACCOUNT, accountType: "Ahorros", agreementNumber: "77" },
    { ...ACCOUNT, accountType: " ", agreementNumber: " " },
  ],
  detail: "Llevar sello",
  createdBy: null,
}

// Server and client share the same expectations, since the paper must not depend on where the data
// come from.
describe.each(["server", "client"] as const)("on a %s", (mode) => {
  const signIn = useRoad(mode)

  // The user signs in last, once the shop exists. The email shows up on the purchase ticket under
  // the company's name, while the settlement is expected without it.
  async function openShop() {
    await addShopPeople()
    await getDataSource().updateTable("companies").set({ email: "hola@ellaurel.example" }).execute()
    await signIn(await addUser())
  }

  // Returns a reader instead of a paper, so that a test can print several times on one printer and
  // take the jobs in turn.
  async function plugIn() {
    const printer = await startPrinter()
    setThermalPrinterConfig(printer.config)
    return async () => paperOf(await printer.nextJob())
  }

  test("a purchase prints with its taxes; an archived one is not found", async () => {
    await openShop()
    const product = await addProduct()
    // The first line is 2.5 × 4,000 = 10,000 plus 19% tax, 1,900, so 11,900 in all. The second is
    // 500 without tax. Together they give the subtotal of 10,500, the tax of 1,900 and the total
    // of 12,400 expected below. The names are spread after the fixture's own values so that they
    // replace them.
    const id = await createPurchase({
      supplier_id: (await createSupplier({ legal_name: "Granos del Sur" })).id,
      invoice_number: "F-12",
      notes: "Faltó una caja",
      lines: [
        {
          ...line(product, 2.5, 4000, { iva_rate: 19, packaging_value: 24 }),
          ...{ name: "Café", packaging_name: "Caja" },
        },
        { ...line(product, 1, 500), name: "Panela redonda de trapiche, caja de 40" },
      ],
    })
    // A fixed number and moment make the paper predictable. The moment is in UTC, and 02:12 on 15
    // May has to print as 21:12 on 14 May, so the ticket's date falls on the day before.
    const stamp = { purchase_number: `C-${id}-1`, created_at: "2026-05-15T02:12:00Z" }
    await getDataSource().updateTable("purchases").set(stamp).where("id", "=", id).execute()
    // This has to come before plugIn: without a configured printer the answer is a message asking
    // for one.
    expect(await ask("purchase:print", id)).toMatchObject({
      message: expect.stringContaining("Configurá la impresora"),
    })

    const nextPaper = await plugIn()
    expect(await ask("purchase:print", id)).toEqual({ success: true })
    // The short name shares its line with the figures, whereas the long one takes a line of its
    // own with its figures below. Only the taxed product gets an IVA remark.
    expect(await nextPaper()).toEqual([
      "Mercado El Laurel",
      "hola@ellaurel.example",
      "================================================",
      `COMPRA                                     C-${id}-1`,
      "Fecha: 14/05/2026 21:12",
      "Proveedor: Granos del Sur",
      "Registrado por: Ana Ruiz",
      "Factura: F-12",
      "------------------------------------------------",
      "Producto              Cant     V.Unit    V.Total",
      "================================================",
      "Café                      2,5 Caja ×24      $ 4.000     $ 11.900",
      "  IVA 19% - $ 1.900",
      "Panela redonda de trapiche, caja de 40",
      "                                     1        $ 500        $ 500",
      "----------------------------------------------------------------",
      "Subtotal:                               $ 10.500",
      "IVA:                                     $ 1.900",
      "TOTAL:                                  $ 12.400",
      "",
      "Nota: Faltó una caja",
    ])

    await archivePurchase(id, {})
    // An archived purchase and a text that is no id must get the same answer. The text looks like
    // a path to other data, and the cast is there to get it past the type of the channel.
    for (const wanted of [id, "../companies"]) {
      expect(await ask("purchase:print", wanted as number)).toEqual({
        success: false,
        message: "Compra no encontrada",
      })
    }
  })

  test("a settlement says what to pay and where, at this machine's time", async () => {
    await openShop()
    const nextPaper = await plugIn()
    // The caller's moment must not reach the paper. The pattern for the date below wants a year
    // that begins with 2, so 1999 would fail it.
    await ask("purchase:print-settlement", { ...SETTLEMENT, createdAt: "1999-06-01T12:00:00Z" } as never)
    expect(await nextPaper()).toEqual([
      "Mercado El Laurel",
      "================================================",
      "LIQUIDACION DE PAGO",
      "================================================",
      expect.stringMatching(/^Fecha: \d\d\/\d\d\/2\d{3} \d\d:\d\d$/),
      "Proveedor: Granos del Sur",
      "NIT/CC: 900",
      "------------------------------------------------",
      "FACTURAS                                   SALDO",
      "------------------------------------------------",
      "COMP-KVR-2                              $ 40.000",
      "COMP-KVR-1                                   $ 0",
      "------------------------------------------------",
      "Saldo total:                            $ 40.000",
      "================================================",
      "VALOR A PAGAR",
      "$ 25.000",
      "================================================",
      "DONDE PAGAR",
      "Banco Andino - Ahorros",
      "No. 874-1",
      "NIT 900",
      "Convenio: 77",
      "",
      "Banco Andino",
      "No. 874-1",
      "NIT 900",
      "------------------------------------------------",
      "Detalle: Llevar sello",
      "",
      "Documento informativo. No registra el pago.",
    ])
    // With no accounts the paper still prints, with a sentence where the accounts would be.
    await ask("purchase:print-settlement", { ...SETTLEMENT, accounts: [] })
    expect(await nextPaper()).toContain("Sin cuentas de pago registradas.")
    // Null invoices make the printing fail. The failure is expected back as an answer with the
    // settlement's own prefix, not as a rejected call.
    expect(await ask("purchase:print-settlement", { ...SETTLEMENT, invoices: null } as never)).toMatchObject({
      message: expect.stringContaining("Error al imprimir la liquidación: "),
    })
  })
})
