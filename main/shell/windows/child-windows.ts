import { isDevelopment } from "../../../platform/lifecycle.ts"
import { type AppWindow, getWindows } from "../../../platform/windows/window.ts"
import { openAppWindow, type RouteParameters, type WindowTraits, withQuery } from "./app-windows.ts"
import { registerChildWindow } from "./child-window-registry.ts"

const openChildWindow = (route: string, traits: WindowTraits) =>
  registerChildWindow(openAppWindow(route, { developer: isDevelopment(), ...traits }))

/** Cashiers press F12 out of habit, to print, in whichever window is in front. */
function withoutF12(window: AppWindow): AppWindow {
  void window.swallowKey({ key: "f12" })
  return window
}

const WORKPLACE = { width: 1200, height: 800, maximized: true, developer: false }

export const createComandasWindow = () => withoutF12(openChildWindow("/comandas", WORKPLACE))

export function createPurchaseWindow(purchaseId?: number, supplierId?: number): AppWindow {
  const route = purchaseId ? `/purchase/${purchaseId}` : withQuery("/purchase", { supplierId })
  return withoutF12(openAppWindow(route, WORKPLACE))
}

export function createDeliveryWindow(invoiceId?: number): AppWindow {
  const traits = { width: 560, height: 720, developer: false, title: "Domicilio · Tendalix" }
  return withoutF12(openAppWindow(withQuery("/delivery-entry", { invoiceId }), traits))
}

export const createCustomerSalesHistoryWindow = (customerId: number) =>
  openChildWindow(withQuery("/customer-sales-history", { customerId }), { width: 1200, height: 800 })

/** A view that its user may take out of the window that shows it, into a single window of its own, and back. */
export class DetachedView {
  /** The window that asked last; it may have closed since. */
  opener: AppWindow | undefined
  #current: AppWindow | undefined
  readonly #path: string
  readonly #traits: WindowTraits

  constructor(path: string, traits: WindowTraits) {
    this.#path = path
    this.#traits = traits
  }

  /** Takes the place of the window that shows this view now, even for the same record. */
  open(opener: AppWindow, parameters: RouteParameters): AppWindow {
    this.opener = opener
    void this.#current?.close()
    this.#current = withoutF12(openChildWindow(withQuery(this.#path, parameters), this.#traits))
    return this.#current
  }

  /** Tells the opener to show the view itself; when it has closed, every window, since any may be able to. */
  goBack(asking: AppWindow, tell: (window: AppWindow) => void): void {
    if (isAlive(this.opener)) {
      tell(this.opener)
      void this.opener.focus()
    } else getWindows().forEach(tell)
    void asking.close()
  }
}

export const isAlive = (window: AppWindow | undefined): window is AppWindow => window?.isDestroyed === false
