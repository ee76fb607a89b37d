/*
 * Lets a view leave the window that shows it and come back. For each view, one channel opens it in
 * a window of its own and another returns it to the application; the purchase history has a third,
 * which sends a product to its opener. Payloads are reduced to known fields, by the same reader on
 * the way out and back. Each register function makes one DetachedView that its handlers share, so
 * a view's channels belong together. Requests refused here are answered with success false and a
 * message for the user, not with an exception.
 */
import { handle, sendTo } from "../service-access/channels.ts"
import { routeOf } from "./app-windows.ts"
import { DetachedView, isAlive } from "./child-windows.ts"

// A window shows nothing by itself: what its screen reads and writes is checked request by request.
const access = "signed-in"

const done = { success: true }
const refuse = (message: string) => ({ success: false, message })

/**
 * Size of the purchase history and the two ticket views. FORM below is only a lower limit: the two
 * forms that spread it set their own size.
 */
const VIEWER = { width: 1100, height: 760 }
const FORM = { minWidth: 720, minHeight: 640 }
const LONGEST_PRODUCT_NAME = 300

/** The seven views that can leave the window that shows them. */
export function registerDetachedWindowControllers(): void {
  registerPurchaseHistoryWindowController()
  registerPurchaseTicketWindowController()
  registerSaleTicketWindowController()
  registerCustomerCreditsWindowController()
  registerFixedExpensePeriodsWindowController()
  registerInventoryFormWindowController()
  registerProductFormWindowController()
}

/** Whatever a window sends, also nothing at all, can be read as a record. */
const fieldsOf = (payload: unknown) => Object(payload) as Record<string, unknown>

function readCustomer(payload: unknown) {
  // A missing id turns into NaN and null into 0; both are falsy, which is what the opening
  // handlers test. A missing name becomes an empty text, not the word "undefined".
  const { customerId, customerName } = fieldsOf(payload)
  return { customerId: Number(customerId), customerName: String(customerName ?? "") }
}

function positiveOrNull(value: unknown): number | null {
  // Undefined and "x" are read as NaN and null as 0, so they all give null, as does Infinity.
  // Fractions pass: "12.5" gives 12.5.
  const number = Number(value)
  return Number.isFinite(number) && number > 0 ? number : null
}

function registerPurchaseHistoryWindowController(): void {
  const view = new DetachedView("/customer-purchase-history", VIEWER)
  handle("purchase-history:open-window", {
    access,
    run: ([payload], asking) => {
      const customer = readCustomer(payload)
      if (!customer.customerId) return refuse("Cliente inválido")
      // Worked out from the route of the window that asks, not from its payload: a window on
      // /pos-restaurant leads to null.
      const openerCanConfigure = !routeOf(asking).includes("/pos-restaurant")
      view.open(asking, { ...customer, canConfigure: openerCanConfigure ? 1 : null })
      return done
    },
  })
  handle("purchase-history:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      // Anything but "drawer" counts as modal, so the receiver gets one of two known words.
      const mode = fieldsOf(payload).mode === "drawer" ? "drawer" : "modal"
      // The view supplies the window that takes it back; the callback only says what that window
      // is told.
      view.goBack(asking, (to) =>
        sendTo(to, "purchase-history:open-in-app", { mode, ...readCustomer(payload) }),
      )
      return done
    },
  })
  handle("purchase-history:configure-product", {
    access,
    run: ([payload]) => {
      const product = sanitizeConfigurePayload(payload)
      if (!product) return refuse("Producto inválido")
      // The opener may have been closed while the history stayed open, so it is checked before
      // anything is sent to it or it is brought forward.
      if (!isAlive(view.opener)) return refuse("El POS ya no está abierto")
      sendTo(view.opener, "purchase-history:configure-in-app", product)
      void view.opener.show()
      return done
    },
  })
}

function sanitizeConfigurePayload(payload: unknown) {
  const given = fieldsOf(payload)
  const price = positiveOrNull(given.price)
  const id = positiveOrNull(given.productId)
  // An id must also be a whole number: 7.5 is positive but becomes null here, as does anything
  // beyond the safe integers. The price may have decimals.
  const productId = Number.isSafeInteger(id) ? id : null
  const productName =
    typeof given.productName === "string" ? given.productName.slice(0, LONGEST_PRODUCT_NAME) : ""
  // A price is required, and with it an id or a name that is not blank. So productId 7.5, name
  // "Pan" and price "20" give null, "Pan" and 20; without the name they give undefined. Trimming
  // only serves the test: the name goes on with its blanks.
  return price && (productId || productName.trim()) ? { productId, productName, price } : undefined
}

function registerPurchaseTicketWindowController(): void {
  const view = new DetachedView("/purchase-ticket-window", VIEWER)
  const readId = (payload: unknown) => Number(fieldsOf(payload).purchaseId)
  handle("purchase-ticket:open-window", {
    access,
    run: ([payload], asking) => {
      const purchaseId = readId(payload)
      if (!purchaseId) return refuse("Compra inválida")
      // Only the boolean true counts; the text "true" or the number 1 gives null.
      const autoOpenPayment = fieldsOf(payload).autoOpenPayment === true ? 1 : null
      // Payments may have been made in the viewer: whoever asked for this one reads its balances again.
      view.open(asking, { purchaseId, autoOpenPayment }).once("closed", () => {
        // The asker may have closed before the viewer. It is the window of this very request, kept
        // by the closure, whatever opener the view has by then.
        if (isAlive(asking)) sendTo(asking, "purchase-ticket:closed", { purchaseId })
      })
      return done
    },
  })
  handle("purchase-ticket:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      view.goBack(asking, (to) => sendTo(to, "purchase-ticket:open-in-app", { purchaseId: readId(payload) }))
      return done
    },
  })
}

function registerSaleTicketWindowController(): void {
  const view = new DetachedView("/sale-ticket-window", VIEWER)
  // One record serves both ways: it goes to the view when it opens and is the message when it
  // returns.
  const read = (payload: unknown) => ({ saleId: Number(fieldsOf(payload).saleId) })
  handle("sale-ticket:open-window", {
    access,
    run: ([payload], asking) => {
      if (!read(payload).saleId) return refuse("Venta inválida")
      view.open(asking, read(payload))
      return done
    },
  })
  handle("sale-ticket:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      view.goBack(asking, (to) => sendTo(to, "sale-ticket:open-in-app", read(payload)))
      return done
    },
  })
}

function registerCustomerCreditsWindowController(): void {
  const view = new DetachedView("/customer-credits", { width: 900, height: 720 })
  handle("customer-credits:open-window", {
    access,
    run: ([payload], asking) => {
      if (!readCustomer(payload).customerId) return refuse("Cliente inválido")
      view.open(asking, readCustomer(payload))
      return done
    },
  })
  handle("customer-credits:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      // The customer is read from this request again; what the view was opened with is not
      // remembered here.
      view.goBack(asking, (to) => sendTo(to, "customer-credits:open-in-app", readCustomer(payload)))
      return done
    },
  })
}

function registerFixedExpensePeriodsWindowController(): void {
  const view = new DetachedView("/fixed-expense-periods-window", { width: 760, height: 680 })
  // The text "12" becomes 12; a missing id becomes NaN, which the opening handler refuses.
  const read = (payload: unknown) => ({ expenseId: Number(fieldsOf(payload).expenseId) })
  handle("fixed-expense-periods:open-window", {
    access,
    run: ([payload], asking) => {
      if (!read(payload).expenseId) return refuse("Gasto inválido")
      view.open(asking, read(payload))
      return done
    },
  })
  handle("fixed-expense-periods:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      view.goBack(asking, (to) => sendTo(to, "fixed-expense-periods:open-in-app", read(payload)))
      return done
    },
  })
}

function registerInventoryFormWindowController(): void {
  const view = new DetachedView("/inventory-form-window", { width: 860, height: 900, ...FORM })
  const read = (payload: unknown) => {
    const { mode, editId } = fieldsOf(payload)
    // An unknown or missing mode means create. The id may be null, as for a record that does not
    // exist yet, so the opening handler refuses nothing.
    return {
      mode: mode === "edit" || mode === "convert" ? mode : "create",
      editId: positiveOrNull(editId),
    } as const
  }
  handle("inventory-form:open-window", {
    access,
    run: ([payload], asking) => {
      view.open(asking, read(payload))
      return done
    },
  })
  handle("inventory-form:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      view.goBack(asking, (to) => sendTo(to, "inventory-form:open-in-app", read(payload)))
      return done
    },
  })
}

function registerProductFormWindowController(): void {
  const view = new DetachedView("/product-form-window", { width: 880, height: 940, ...FORM })
  const read = (payload: unknown) => {
    const { mode, productId } = fieldsOf(payload)
    // Only edit is kept: "convert", which the inventory form accepts, becomes create here.
    return { mode: mode === "edit" ? mode : "create", productId: positiveOrNull(productId) } as const
  }
  handle("product-form:open-window", {
    access,
    run: ([payload], asking) => {
      view.open(asking, read(payload))
      return done
    },
  })
  handle("product-form:switch-to-in-app", {
    access,
    run: ([payload], asking) => {
      view.goBack(asking, (to) => sendTo(to, "product-form:open-in-app", read(payload)))
      return done
    },
  })
}
