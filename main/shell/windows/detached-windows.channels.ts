import type { Events } from "../../../bridge/contract.ts"
import type { AppWindow } from "../../../platform/windows/window.ts"
import { handle, sendTo } from "../../service-access/bridge/channels.ts"
import { type RouteParameters, routeOf, type WindowTraits } from "./app-windows.ts"
import { DetachedView, isAlive } from "./child-windows.ts"

type KindOf<Event> = Event extends `${infer Kind}:open-in-app` ? Kind : never
type Kind = KindOf<keyof Events>
/** What a view is about, as its opener is told when the view comes back. */
type Subject<K extends Kind> = Parameters<Events[`${K}:open-in-app`]>[0]
/** Whatever a window sends, also nothing at all, is read as a record. */
type Sent = Record<string, unknown>

interface ViewRules<K extends Kind> {
  path: string
  traits: WindowTraits
  read(sent: Sent): Subject<K>
  /** The identifier without which nothing opens, and what is said then. */
  needs?: [field: keyof Subject<K>, refusal: string]
  /** The subject as it stands unless given. */
  query?(subject: Subject<K>, sent: Sent, asking: AppWindow): RouteParameters
  onClosed?(subject: Subject<K>, asking: AppWindow): void
}

// A window shows nothing by itself: what its screen reads and writes is checked request by request.
const access = "signed-in"

const done = { success: true }
const refuse = (message: string) => ({ success: false, message })

const VIEWER = { width: 1100, height: 760 }
const FORM = { minWidth: 720, minHeight: 640 }
const LONGEST_PRODUCT_NAME = 300

/** The seven views that can leave the window that shows them. */
export function registerDetachedWindowControllers(): void {
  const history = registerView("purchase-history", {
    path: "/customer-purchase-history",
    traits: { ...VIEWER, title: "Historial de compras · Tendalix" },
    read: (sent) => ({ mode: sent.mode === "drawer" ? "drawer" : "modal", ...readCustomer(sent) }),
    needs: ["customerId", "Cliente inválido"],
    query: (_, sent, asking) => ({ ...readCustomer(sent), canConfigure: flag(openerCanConfigure(asking)) }),
  })
  registerProductHandOver(history)
  registerView("purchase-ticket", {
    path: "/purchase-ticket-window",
    traits: VIEWER,
    read: ({ purchaseId }) => ({ purchaseId: Number(purchaseId) }),
    needs: ["purchaseId", "Compra inválida"],
    query: (purchase, sent) => ({ ...purchase, autoOpenPayment: flag(sent.autoOpenPayment === true) }),
    // Payments may have been made in the viewer: whoever asked for this one reads its balances again.
    onClosed: (purchase, asking) => isAlive(asking) && sendTo(asking, "purchase-ticket:closed", purchase),
  })
  registerView("sale-ticket", {
    path: "/sale-ticket-window",
    traits: VIEWER,
    read: ({ saleId }) => ({ saleId: Number(saleId) }),
    needs: ["saleId", "Venta inválida"],
  })
  registerView("customer-credits", {
    path: "/customer-credits",
    traits: { width: 900, height: 720, title: "Créditos pendientes · Tendalix" },
    read: readCustomer,
    needs: ["customerId", "Cliente inválido"],
  })
  registerView("fixed-expense-periods", {
    path: "/fixed-expense-periods-window",
    traits: { width: 760, height: 680 },
    read: ({ expenseId }) => ({ expenseId: Number(expenseId) }),
    needs: ["expenseId", "Gasto inválido"],
  })
  registerView("inventory-form", {
    path: "/inventory-form-window",
    traits: { width: 860, height: 900, ...FORM },
    read: ({ mode, editId }) => ({
      mode: mode === "edit" || mode === "convert" ? mode : "create",
      editId: positiveOrNull(editId),
    }),
  })
  registerView("product-form", {
    path: "/product-form-window",
    traits: { width: 880, height: 940, ...FORM },
    read: ({ mode, productId }) => ({
      mode: mode === "edit" ? mode : "create",
      productId: positiveOrNull(productId),
    }),
  })
}

/** The way out of the opener and the way back into it. */
function registerView<K extends Kind>(kind: K, rules: ViewRules<K>): DetachedView {
  const { read, needs, query, onClosed } = rules
  const view = new DetachedView(rules.path, rules.traits)
  const anyKind: Kind = kind
  handle(`${anyKind}:open-window`, {
    access,
    run: ([payload], asking) => {
      const sent: Sent = Object(payload)
      const subject = read(sent)
      if (needs && !subject[needs[0]]) return refuse(needs[1])
      const window = view.open(asking, query?.(subject, sent, asking) ?? subject)
      window.once("closed", () => onClosed?.(subject, asking))
      return done
    },
  })
  handle(`${anyKind}:switch-to-in-app`, {
    access,
    run: ([payload], asking) => {
      view.goBack(asking, (window) =>
        sendTo(window, `${anyKind}:open-in-app`, read(Object(payload)) as never),
      )
      return done
    },
  })
  return view
}

/** A product of the customer's history goes to the till that opened that history. */
function registerProductHandOver(history: DetachedView): void {
  handle("purchase-history:configure-product", {
    access,
    run: ([payload]) => {
      const product = sanitizeConfigurePayload(Object(payload))
      if (!product) return refuse("Producto inválido")
      if (!isAlive(history.opener)) return refuse("El POS ya no está abierto")
      sendTo(history.opener, "purchase-history:configure-in-app", product)
      void history.opener.show()
      return done
    },
  })
}

function sanitizeConfigurePayload(sent: Sent) {
  const price = positiveOrNull(sent.price)
  const id = positiveOrNull(sent.productId)
  const productId = Number.isSafeInteger(id) ? id : null
  const productName =
    typeof sent.productName === "string" ? sent.productName.slice(0, LONGEST_PRODUCT_NAME) : ""
  return price && (productId || productName.trim()) ? { productId, productName, price } : undefined
}

const openerCanConfigure = (opener: AppWindow) => !routeOf(opener).includes("/pos-restaurant")

const flag = (isSet: boolean) => (isSet ? 1 : null)

const readCustomer = ({ customerId, customerName }: Sent) => ({
  customerId: Number(customerId),
  customerName: String(customerName ?? ""),
})

function positiveOrNull(value: unknown): number | null {
  const number = Number(value)
  return Number.isFinite(number) && number > 0 ? number : null
}
