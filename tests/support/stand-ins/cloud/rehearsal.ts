/*
 * Plays a shop assistant by fixed patterns: it reads the question, prepares a sale, transfer or
 * purchase from the shop's data, and shows it as a pending card. Each prepared line carries a
 * closure that sends the request with the data already gathered. The answerer holds at most one of
 * them, runs it when the next message says yes, and forgets it with any other message. A question
 * that prepares nothing gets a fixed summary.
 */
import { roundMoney } from "../../../../common/amounts.ts"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { recomputeLine } from "../../../../common/purchasing/lines.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import type { AiCard } from "../../../../renderer/assistant/cards/ai-card.ts"
import { cart, item } from "../../fixtures/shop.ts"
import type { CloudRequest } from "./request.ts"

/** What the assistant says, after the tool that it used, with the card that it shows. */
export interface Line {
  tool: { name: string; label: string }
  text: string
  card?: AiCard
}

type Ask = CloudRequest["ask"]
/** An action that waits for the owner's "sí". */
type Prepared = Line & { perform: () => Promise<Line> }
interface Named {
  id: number
  name: string
}

const CONFIRM = "Si todo está bien, responde **sí** y lo hago."

/**
 * Gives at most two products, or fewer if the shop has no others. Those without a price are left
 * out because the sale reads the first one.
 */
async function twoProducts(ask: Ask) {
  const products = await ask<NormalizedProduct[]>("GET /inventory")
  return products.filter(({ prices, product_type }) => prices.length && product_type === "SIMPLE").slice(0, 2)
}

async function prepareSale(ask: Ask): Promise<Prepared> {
  const [products, customers] = await Promise.all([twoProducts(ask), ask<Named[]>("GET /customers")])
  // The first customer is taken, whoever the question names, and without one the preparation fails
  // at the next use.
  const customer = customers[0]!
  const items = products.map(({ id, name, cost, prices }) => ({
    ...item(id, 2, prices[0]!.sale_price, cost),
    name,
  }))
  // Built once: the card shows its totals and perform sends the same object, so the owner gets
  // what was shown.
  const order = cart(items, { customer_id: customer.id, customer_name: customer.name })
  return {
    tool: { name: "prepare_sale", label: "Preparar pedido" },
    text: CONFIRM,
    card: {
      kind: "sale_preview",
      status: "pending",
      customer: customer.name,
      lines: items.map(({ name, price, quantity, total, profit, margin }, index) => ({
        ...{ line: index + 1, product: name, size: null, quantity, unit_price: price, total },
        ...{ price_label: "Precio detal", profit, margin, note: null },
      })),
      ...{ total: order.total, profit: order.profit, margin: order.margin },
      warnings: [],
    },
    // No sale is written before this runs. The id and ticket number come from the server's reply,
    // the totals from the order.
    perform: async () => {
      const { invoice_id, ticket_number } = await ask<{ invoice_id: number; ticket_number: string }>(
        "POST /sales",
        order,
      )
      return {
        tool: { name: "confirm_sale", label: "Crear pedido" },
        text: "Listo: el pedido espera en la lista de tickets para que lo cobres.",
        card: {
          ...{ kind: "sale_created", sale_id: invoice_id, ticket_number, customer: customer.name },
          ...{ lines: items.length, total: order.total },
        },
      }
    },
  }
}

async function prepareTransfer(ask: Ask): Promise<Prepared> {
  type Account = Named & { balance: number }
  // The first wallet pays the first bank; both must exist, since their names and balances are read
  // below.
  const [[wallet], [bank]] = await Promise.all([ask<Account[]>("GET /wallets"), ask<Account[]>("GET /banks")])
  // Fixed, whatever sum the question names. A wallet with 80,000 is shown as left with 30,000, and
  // the bank as 50,000 richer.
  const amount = 50_000
  const [from, to] = [
    {
      name: wallet!.name,
      kind: "billetera",
      balance: wallet!.balance,
      balance_after: wallet!.balance - amount,
    },
    { name: bank!.name, kind: "banco", balance: bank!.balance, balance_after: bank!.balance + amount },
  ]
  return {
    tool: { name: "get_treasury_accounts", label: "Cuentas y saldos" },
    text: CONFIRM,
    card: { kind: "treasury_preview", operation: "transfer", status: "pending", amount, from, to },
    perform: async () => {
      await ask("POST /accounts/transfer", {
        ...{ amount, sourceType: "wallet", sourceId: wallet!.id },
        ...{ destinationType: "bank", destinationId: bank!.id },
      })
      // A refused transfer throws above, so no closing card appears. The card repeats the foretold
      // balances and does not read the accounts again.
      const after = ({ name, balance_after }: typeof from) => ({ name, balance: balance_after })
      return {
        tool: { name: "confirm_treasury", label: "Mover dinero" },
        text: "Listo, el dinero ya está en la otra cuenta.",
        card: { kind: "treasury_done", operation: "transfer", amount, from: after(from), to: after(to) },
      }
    },
  }
}

async function preparePurchase(ask: Ask): Promise<Prepared> {
  const [products, [supplier]] = await Promise.all([
    twoProducts(ask),
    ask<{ id: number; legal_name: string }[]>("GET /suppliers"),
  ])
  // Ten units of each product at its cost, with 19 % tax: a cost of 1,000 gives 10,000 + 1,900 =
  // 11,900. The order of the products is kept, because the card finds each name by the line's
  // index.
  const lines = products.map(({ id, cost }) =>
    recomputeLine({
      product_id: id,
      packaging_qty: 10,
      packaging_price: cost,
      packaging_value: null,
      iva_rate: 19,
    }),
  )
  const sumOf = (pick: "subtotal" | "iva_amount" | "total") =>
    roundMoney(lines.reduce((sum, line) => sum + line[pick], 0))
  return {
    tool: { name: "read_invoice", label: "Leer factura" },
    text: CONFIRM,
    card: {
      ...{ kind: "purchase_preview", status: "pending", invoice_reference: "FV-20931" },
      supplier: { name: supplier!.legal_name, document: null },
      lines: lines.map(
        ({ packaging_qty, packaging_price, iva_rate, subtotal, iva_amount, total }, index) => ({
          ...{ product_name: products[index]!.name, sku_code: products[index]!.sku_code },
          ...{
            packaging_name: null,
            packaging_value: 1,
            quantity: packaging_qty,
            unit_cost: packaging_price,
          },
          ...{ iva_rate, subtotal, iva_amount, total },
          source_description: products[index]!.name.toUpperCase(),
          last_cost: roundMoney(packaging_price * 0.95),
        }),
      ),
      excluded: [{ description: "FLETE URBANO", reason: "no es un producto del inventario" }],
      warnings: [],
      ...{ subtotal: sumOf("subtotal"), iva_total: sumOf("iva_amount"), total: sumOf("total") },
      expires_at: new Date(Date.now() + 10 * 60_000).toISOString(),
    },
    perform: async () => {
      // The lines sent are the ones on the card. Number, supplier and total on the closing card
      // are those that the server gives back.
      const purchase = await ask<PurchaseView>("POST /purchases", { supplier_id: supplier!.id, lines })
      return {
        tool: { name: "confirm_purchase", label: "Crear compra" },
        text: "Listo: la compra quedó pendiente de recibir.",
        card: {
          ...{
            kind: "purchase_created",
            purchase_id: purchase.id,
            purchase_number: purchase.purchase_number,
          },
          ...{ supplier_name: purchase.supplier_name, lines_count: lines.length, total: purchase.total },
          status: "PENDING",
        },
      }
    },
  }
}

const SUMMARY: Line = {
  tool: { name: "get_daily_summary", label: "Resumen del día" },
  text: `Hoy vas **bien**: llevas 42 ventas.

| Producto | Unidades | Total |
|---|--:|--:|
| Café de Nariño | 12 | $ 298.800 |
| Panela | 30 | $ 186.000 |

1. Pide más café: quedan *2 bolsas*.
2. Cobra la cuenta de La Esperanza.`,
}

/**
 * Answers a question as the real assistant would, with the shop's own products and accounts. "Vende…", "Pasa…" and
 * an invoice prepare an action, and the "sí" that follows does it.
 */
export function rehearseAssistant() {
  // Each call of the outer function has its own, so two conversations do not confirm each other's
  // actions.
  let prepared: Prepared | undefined
  return async (ask: Ask, question: string, hasFiles: boolean): Promise<Line> => {
    // The message must begin with "si" or "sí" and no letter may follow: "sí, hazlo" confirms,
    // "siempre" does not.
    const confirmed = /^s[ií](?!\p{L})/iu.test(question) ? prepared : undefined
    // Cleared before the action runs, so a second yes cannot repeat it, even after a failure, and
    // a new question drops the old offer.
    prepared = undefined
    if (confirmed) return confirmed.perform()
    // The invoice goes first: a message with a file prepares a purchase even if it also says
    // "vende".
    if (hasFiles || /factura/i.test(question)) prepared = await preparePurchase(ask)
    else if (/\bv[eé]nde(le)?\b/i.test(question)) prepared = await prepareSale(ask)
    else if (/\b(pasa|traslada)\b/i.test(question)) prepared = await prepareTransfer(ask)
    return prepared ?? SUMMARY
  }
}
