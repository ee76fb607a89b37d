/*
 * Turns an agent order into a cart. The id comes from the window's address; the order and the
 * catalogue are read together, an order that already has a ticket is refused, and the lines are
 * matched with products. The cashier is then asked about the sale in hand, and only after that
 * does the store change. Lines that were dropped or kept at a quoted price are reported once the
 * cart is loaded.
 */
import type { AgentOrderLine } from "../../../common/sales/agent-orders.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { contactPhone, customerLabel } from "../../shell/sales-agent/agent-customer.ts"
import { getAgentOrder } from "../../shell/sales-agent/agent-orders.ts"
import { POS_ITEMS_QUERY } from "../../shell/till-data/till-queries.ts"
import { type CartItem, newCartLine } from "../cart/cart-item.ts"
import { catalogueOf } from "../catalogue/catalogue.ts"
import type { POSProduct } from "../catalogue/pos-product.ts"
import { locatePrice } from "../configurator/cart-line-edit.ts"
import { usePOSStore } from "../pos-store.ts"
import { mayGiveUpSale } from "../saving/sale-in-hand.ts"
import { useLoadFromAddress } from "../use-load-from-address.ts"
import { tellIfTaken } from "./agent-order-link.ts"

/** The customer pays what was quoted, also where the list has changed since. */
function buildCartFromAgentOrder(ordered: AgentOrderLine[], products: POSProduct[]) {
  const items: CartItem[] = []
  const missing: string[] = []
  const repriced: string[] = []
  for (const item of ordered) {
    const product = products.find(({ id }) => id === item.product_id)
    const quantity = Number(item.quantity)
    const price = Number.parseFloat(String(item.unit_price))
    // A price of 0 passes, a quantity of 0 does not. A null price becomes NaN through parseFloat,
    // so it counts as missing instead of selling for nothing.
    if (!product || !Number.isFinite(quantity) || quantity <= 0 || !Number.isFinite(price)) {
      missing.push(item.name)
      continue
    }
    // The fields from locatePrice are spread last, so they win over the quoted price where both
    // set the same one.
    const line = newCartLine(product, { quantity, price, ...locatePrice(product, price) })
    if (line.price_mode === "manual") repriced.push(product.name)
    items.push(line)
  }
  return { items, missing, repriced }
}

/**
 * Gives one sentence or an empty array, so that spreading it adds nothing when there are no names.
 */
const listed = (what: string, names: string[]) => (names.length > 0 ? [`${what}: ${names.join(", ")}.`] : [])

/** Takes the agent order that the window's address names as a new cart. */
export function useAgentOrderLoader(onLoaded: () => void) {
  const { alert } = bridge().dialog

  async function load(id: number) {
    const [order, rows] = await Promise.all([getAgentOrder(id), queryClient.fetchQuery(POS_ITEMS_QUERY)])
    if (await tellIfTaken(order)) return
    const { items, missing, repriced } = buildCartFromAgentOrder(order.items, catalogueOf(rows).products)
    if (items.length === 0) {
      return alert(
        "Ninguno de los productos de este pedido está disponible en el POS.",
        "error",
        "No se pudo cargar el pedido",
      )
    }
    // Something may have been scanned while the order was on its way.
    if (!(await mayGiveUpSale())) return
    // With || an empty chat phone also falls back to the contact's.
    const phone = order.chat_phone || contactPhone(order)
    usePOSStore
      .getState()
      .loadAgentOrder({ id, reference: order.reference, customer_label: customerLabel(order), phone }, items)
    // Runs before the warnings, which wait for the cashier to close them.
    onLoaded()
    const warnings = [
      ...listed("No se cargaron (ya no están en el POS)", missing),
      ...listed("Con el precio que se le cotizó al cliente (la lista cambió)", repriced),
    ]
    if (warnings.length > 0) await alert(warnings.join("\n\n"), "warning", "Revisa el pedido")
  }

  useLoadFromAddress("agentOrder", async (id) => {
    try {
      await load(id)
      // Also reached when load stopped early, as with a taken order; just a thrown failure gives
      // false.
      return true
    } catch (failure) {
      await alert(failureText(failure, "No se pudo cargar el pedido del agente."), "error", "Error")
      return false
    }
  })
}
