/*
 * Takes purchases through the services, each to one of six outcomes. All are created first and
 * read back, so that what they cost together is known; then a wallet opens with that sum, and meet
 * brings each purchase to its outcome in the order of FATES. The services act for the current
 * user, so the caller has to set one, as fillShop does with the owner. Suppliers and carriers must
 * exist before the first purchase names them.
 */
import { sql } from "kysely"
import { recomputeLine } from "../../common/purchasing/lines.ts"
import type { PurchaseView } from "../../common/purchasing/purchases.ts"
import { processCarrierPayment } from "../../main/catalogue/purchasing/carrier-payments.ts"
import { createCarrier } from "../../main/catalogue/purchasing/carriers.ts"
import { archivePurchase } from "../../main/catalogue/purchasing/purchases/archive.ts"
import { createPurchase } from "../../main/catalogue/purchasing/purchases/creation.ts"
import { editPurchase } from "../../main/catalogue/purchasing/purchases/edit.ts"
import { processPurchasePayment } from "../../main/catalogue/purchasing/purchases/payments.ts"
import { receivePurchase } from "../../main/catalogue/purchasing/purchases/receipt.ts"
import { loadFullPurchase } from "../../main/catalogue/purchasing/purchases/views.ts"
import { createSupplier } from "../../main/catalogue/purchasing/suppliers.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { createAccount } from "../../main/treasury/banks/bank-accounts.ts"
import type { ShopProduct } from "./catalogue.ts"
import type { Chance } from "./chance.ts"

const SUPPLIERS = [
  ["Granos del Sur S.A.S.", "Hernán Ospina"],
  ["Lácteos La Cocha", "Paola Rincón"],
  ["Distribuidora El Galeras", "Wilson Pabón"],
  ["Frutas Doña Nubia", null],
] as const
const CARRIERS = ["Transportes Rápido Sur", "Acarreos Don Jairo"]

/** Everything that can become of a purchase, in the order in which the shop's show it. */
const FATES = ["paid", "partly paid", "received", "edited", "archived", "ordered"] as const

/** What holds a stock of its own. */
export const basesOf = (products: ShopProduct[]) =>
  products.filter(({ id, takes }) => takes[0]!.component_product_id === id)

/** So many packages at about what the product costs. */
export const purchaseLineOf = (product: ShopProduct, chance: Chance) =>
  recomputeLine({
    product_id: product.id,
    packaging_value: product.packagingValue,
    packaging_qty: chance.between(1, 8) * 6,
    packaging_price: Math.round(product.cost * (0.95 + chance.fraction() / 10)),
    iva_rate: product.byWeight ? 0 : chance.pick([0, 5, 19]),
  })

export async function addSuppliersAndCarriers() {
  const suppliers: number[] = []
  for (const [place, [legal_name, broker]] of SUPPLIERS.entries()) {
    // Steps of 4177 keep the numbers apart: 891200300, 891204477 and so on.
    const doc_number = String(891_200_300 + place * 4177)
    const account = {
      entity_name: "Banco Andino",
      account_type: "Ahorros",
      account_number: `874-22010${place}-55`,
    }
    // The one supplier without a broker has no payment account either, so both kinds occur.
    const payment_accounts = broker ? [{ ...account, document_type: "NIT", document_number: doc_number }] : []
    const phone = `31555501${place}7`
    suppliers.push((await createSupplier({ legal_name, broker, doc_number, phone, payment_accounts })).id)
  }
  const carriers: number[] = []
  for (const name of CARRIERS) carriers.push((await createCarrier({ name })).id)
  return { suppliers, carriers }
}

/** Through the services, as the acting user. They are paid from a wallet that opens with enough for them all. */
export async function fillPurchases(products: ShopProduct[], count: number, chance: Chance): Promise<void> {
  // Comes before anything is added, so that a count of 0 leaves no suppliers, carriers or empty
  // wallet behind.
  if (count === 0) return
  const { suppliers, carriers } = await addSuppliersAndCarriers()
  const bases = basesOf(products)
  const purchases: PurchaseView[] = []
  for (let place = 0; place < count; place++) {
    // The set drops a product drawn twice, so a purchase can have fewer lines than draws, and no
    // product stands on two of its lines.
    const chosen = new Set(Array.from({ length: chance.between(2, 7) }, () => chance.favourite(bases)))
    // Drawn for each purchase, even where it is then left out, so the later draws do not depend on
    // whether it is used. It is used for the first two of every four purchases.
    const freight = {
      carrier_id: chance.pick(carriers),
      transport_cost: chance.between(2, 8) * 1000,
      total_kilos: 80,
    }
    // The invoice dates are half a day apart and end half a day ago: of twelve purchases, the
    // first is dated six days back.
    const id = await createPurchase({
      supplier_id: chance.pick(suppliers),
      invoice_number: `FE-${4100 + place * 7}`,
      invoice_date: new Date(Date.now() - (count - place) * 43_200_000).toISOString(),
      lines: [...chosen].map((product) => purchaseLineOf(product, chance)),
      ...(place % 4 < 2 && freight),
    })
    purchases.push(await loadFullPurchase(id))
  }
  // This is more than gets spent, as some purchases are paid in part or not at all, so the wallet
  // cannot run short.
  const owed = purchases.reduce((total, purchase) => total + purchase.total + purchase.transport_cost, 0)
  const wallet = await createAccount("wallet", { name: "Fondo de compras", initial_balance: Math.ceil(owed) })
  // One at a time, as they draw on the same wallet. Twelve purchases give each outcome twice.
  for (const [place, purchase] of purchases.entries())
    await meet(FATES[place % FATES.length]!, purchase, wallet.id)
}

async function meet(fate: (typeof FATES)[number], purchase: PurchaseView, wallet_id: number) {
  const { id, total, carrier_credit: freight } = purchase
  if (fate === "ordered") return
  if (fate === "archived") return archivePurchase(id, {})
  // What is ordered or archived has returned by now and is never received. The rest are received
  // first, and only then paid or edited.
  await receivePurchase(id, { received_by: "Julián Peña" })
  const pay = (amount: number) =>
    processPurchasePayment(id, { amount, source_type: "wallet", source_id: wallet_id })
  // Of 100000 this pays 33333 and leaves 66667 owed.
  if (fate === "partly paid") await pay(Math.round(total / 3))
  if (fate === "paid") {
    await pay(total)
    // Of twelve purchases, those at places 0 and 6 are paid in full, and only the first of them
    // has a freight, so both cases occur.
    if (freight) {
      await processCarrierPayment({
        carrier_credit_id: freight.id,
        amount: freight.total,
        payment_method: "WALLET",
        wallet_id,
      })
    }
  }
  if (fate === "edited") {
    // Six more packages on each line; recomputeLine then works out the line's amounts anew, as the
    // old ones belong to the old quantity.
    const lines = purchase.lines.map((line) =>
      recomputeLine({ ...line, packaging_qty: line.packaging_qty + 6 }),
    )
    // The whole purchase goes in, with only its lines replaced.
    await editPurchase(id, { ...purchase, lines })
  }
}

/** Years of purchases like the shop's first, an hour apart; every third came with a freight. */
export const addPastPurchases = (count: number) =>
  sql`
    with written as (
      insert into purchases (purchase_number, supplier_id, supplier_name, subtotal, iva_total, total, status, received_by,
        received_at, invoice_number, carrier_id, transport_cost, created_by, created_at)
      select 'OLD-' || n, supplier_id, supplier_name, subtotal, iva_total, total, status, received_by,
        received_at, invoice_number, carrier_id, transport_cost, created_by, created_at - n * interval '1 hour'
      from purchases, generate_series(1, ${count}::integer) as n where id = 1
      returning *
    ), owed as (
      insert into purchase_credits (purchase_id, total_amount, balance) select id, total, total from written
    )
    insert into carrier_credits (purchase_id, carrier_id, total, balance)
    select id, carrier_id, transport_cost, transport_cost from written where id % 3 = 0`.execute(
    getDataSource(),
  )
