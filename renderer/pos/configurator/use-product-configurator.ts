import { type KeyboardEvent, useEffectEvent, useLayoutEffect, useRef, useState } from "react"
import { z } from "zod"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { focusField } from "../../shell/kit/keyboard/focus.ts"
import { swal } from "../../shell/kit/layers/alerts.tsx"
import type { CartItem, LineTerms } from "../cart/cart-item.ts"
import type { POSProduct } from "../catalogue/pos-product.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { oneMoreOf } from "./cart-line-edit.ts"
import {
  type Configuration,
  type ConfiguratorField,
  lineOf,
  openConfiguration,
  productConfigSchema,
  tabFrom,
  toggleByAmount,
  typeQuantity,
} from "./configuration.ts"

/** Whoever leaves a product open for longer, with nothing typed for it, has probably only told its price. */
const FORGOTTEN_MS = 20_000

/** A second tap that comes sooner was the same one. */
const DOUBLE_TAP_MS = 500

export interface ConfiguratorCallbacks {
  onCancel(): void
  onConfirm(): void
}

/** What went into the cart when the next product was touched, and how its line was before. */
interface PassedProduct {
  added: CartItem
  lineId: string
  before: CartItem | undefined
  isTakenOut?: boolean
}

export function useProductConfigurator(product: POSProduct, { onCancel, onConfirm }: ConfiguratorCallbacks) {
  const { mode, setActiveTab } = usePOSContext()
  const edited = usePOSStore((store) => store.cartItemToEdit)
  const prefill = usePOSStore((store) => store.configPrefill?.price)
  const open = () =>
    openConfiguration(product, edited ?? oneMoreOf(usePOSStore.getState().cart, product), prefill)
  const [configuration, change] = useState(open)
  const [wasSubmitted, setWasSubmitted] = useState(false)
  const [passed, setPassed] = useState<PassedProduct>()
  const fields = { quantity: useRef<HTMLInputElement>(null), second: useRef<HTMLInputElement>(null) }

  /** The configuration as a touch of the product left it, and when. */
  const touched = useRef({ as: configuration, at: 0 })
  const changeByTouch = (next: Configuration) => {
    touched.current = { as: next, at: performance.now() }
    change(next)
    setWasSubmitted(false)
    focusSoon("quantity")
  }

  /** Once the fields show the new values, so that all of the text is selected. */
  const focusSoon = (field: ConfiguratorField) => queueMicrotask(() => focusField(fields[field].current))

  const openProduct = useEffectEvent(() => {
    const opened = open()
    // A past price for the product that is open leaves what was typed for it.
    const isSame = prefill !== undefined && configuration.product.id === product.id
    changeByTouch(isSame ? { ...opened, quantity: configuration.quantity } : opened)
  })
  useLayoutEffect(() => openProduct(), [product, edited, prefill])

  const changeAndFocus = (next: Configuration, field: ConfiguratorField) => {
    change(next)
    focusSoon(field)
  }

  const toggleAutoCalcMode = () =>
    changeAndFocus(toggleByAmount(configuration), configuration.isByAmount ? "quantity" : "second")

  const line = lineOf(configuration)
  const { error } = productConfigSchema.safeParse(line)

  const handleSubmit = () => {
    setWasSubmitted(true)
    if (error) return false
    const till = usePOSStore.getState()
    // The line may have left the cart meanwhile, with a save.
    if (edited && till.cart.some(({ id }) => id === edited.cartItemId)) {
      const { quantity, price, price_mode, price_position } = line
      const terms = { quantity, price, price_mode, price_position }
      // A line that was only looked at stays: sold by amount, quantity by price is some cents off its total.
      const isChanged = Object.entries(terms).some(
        ([name, value]) => edited[name as keyof LineTerms] !== value,
      )
      if (configuration.isByAmount) till.updateCartItem(edited.cartItemId, { ...terms, total: line.total })
      else if (isChanged) till.updateCartItem(edited.cartItemId, terms)
    } else {
      till.addToCart(line, mode)
      setActiveTab("cart")
    }
    onConfirm()
    return true
  }

  const finish = (goOn: () => void, isSaving = false) => {
    const sell = () => {
      const { cart } = usePOSStore.getState()
      if (!handleSubmit()) return
      const lineId = usePOSStore.getState().handledId!
      setPassed(edited ? undefined : { added: line, lineId, before: cart.find(({ id }) => id === lineId) })
      goOn()
    }
    const { as, at } = touched.current
    const isForgotten = !edited && configuration === as && performance.now() - at > FORGOTTEN_MS
    // Whoever saves a sale of nothing else means this.
    const isAllOfIt = isSaving && usePOSStore.getState().cart.length === 0
    if (!isForgotten || isAllOfIt) return sell()
    const question = {
      icon: "question",
      title: `¿${product.name} va en esta venta?`,
      text: `${formatNumber(line.quantity, 3)} por ${formatCurrency(line.total)}. Quedó abierto, sin agregar.`,
      confirmText: "Sí, agregar",
      cancelText: "No",
      // F4 and Enter come in one go: goods that were meant must not leave unpaid.
      startsOnConfirm: true,
    } as const
    void swal.fire(question).then(({ isConfirmed }) => {
      if (isConfirmed) return sell()
      onCancel()
      goOn()
    })
  }

  /** Two touches are two of it, like two of what the cart has; what was typed for it stays. */
  const pickAgain = () => {
    const { as, at } = touched.current
    const isMeant = configuration === as && performance.now() - at > DOUBLE_TAP_MS
    if (isMeant && !edited) changeByTouch(typeQuantity(configuration, (configuration.quantity ?? 1) + 1))
    else focusField(fields.quantity.current)
  }

  const takeOutPassed = () => {
    if (!passed) return
    const { restoreLines, removeFromCart } = usePOSStore.getState()
    if (passed.before) restoreLines([passed.before])
    else removeFromCart(passed.lineId)
    // Its place stays, or a second tap would press what moves there.
    setPassed({ ...passed, isTakenOut: true })
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key === "Tab") {
      const from = (["quantity", "second"] as const).find((name) => fields[name].current === event.target)
      changeAndFocus(...tabFrom(configuration, from, event.shiftKey))
    } else if (event.key === "Escape") onCancel()
    else if (event.key === "F10") mode === "retail" && toggleAutoCalcMode()
    else if (event.key === "Enter") handleSubmit()
    else return
    event.preventDefault()
    event.stopPropagation()
  }

  return {
    configuration,
    change,
    line,
    errors: wasSubmitted && error ? z.flattenError(error).fieldErrors : {},
    isEditingCartItem: edited !== null,
    fields,
    passed,
    takeOutPassed,
    toggleAutoCalcMode,
    handleKeyDown,
    handleSubmit,
    finish,
    pickAgain,
  }
}
