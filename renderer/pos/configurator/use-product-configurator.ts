import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react"
import { z } from "zod"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { focusField } from "../../shell/kit/keyboard/focus.ts"
import type { LineTerms } from "../cart/cart-item.ts"
import type { POSProduct } from "../catalogue/pos-product.ts"
import { sayAtSearch } from "../catalogue/use-product-scanner.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import {
  type Configuration,
  type ConfiguratorField,
  lineOf,
  openConfiguration,
  productConfigSchema,
  tabFrom,
  toggleByAmount,
} from "./configuration.ts"

export interface ConfiguratorCallbacks {
  onCancel(): void
  onConfirm(): void
}

export function useProductConfigurator(product: POSProduct, { onCancel, onConfirm }: ConfiguratorCallbacks) {
  const { mode, setActiveTab } = usePOSContext()
  const edited = usePOSStore((store) => store.cartItemToEdit)
  // Not its price: the same one may be pressed again after another was chosen.
  const prefill = usePOSStore((store) => store.configPrefill)
  const [configuration, change] = useState(() => openConfiguration(product, edited, prefill?.price))
  const [wasSubmitted, setWasSubmitted] = useState(false)
  const fields = { quantity: useRef<HTMLInputElement>(null), second: useRef<HTMLInputElement>(null) }

  /** Once the fields show the new values, so that all of the text is selected. */
  const focusSoon = (field: ConfiguratorField) => queueMicrotask(() => focusField(fields[field].current))

  useLayoutEffect(() => {
    change((before) => {
      const opened = openConfiguration(product, edited, prefill?.price)
      return {
        ...opened,
        // A past price for the product that is open leaves what was typed for it.
        quantity: prefill && before.product.id === product.id ? before.quantity : opened.quantity,
        // Selling by amount goes on with the next product, unless that would read a custom price as an amount.
        isByAmount: before.isByAmount && !opened.isCustomPrice,
      }
    })
    setWasSubmitted(false)
    focusSoon("quantity")
  }, [product, edited, prefill])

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
      const isNamed = configuration.isByAmount && configuration.manualPrice > 0
      // A line that was only looked at stays: sold by amount, quantity by price is some cents off its total.
      const isChanged = Object.entries(terms).some(
        ([name, value]) => edited[name as keyof LineTerms] !== value,
      )
      if (isNamed) till.updateCartItem(edited.cartItemId, { ...terms, total: line.total })
      else if (isChanged) till.updateCartItem(edited.cartItemId, terms)
      if (edited.isPickedAgain) {
        // The name last: a long one is cut short there.
        const message = `${formatNumber(quantity, 3)} en total, no se sumó: ${product.name}`
        sayAtSearch({ type: "hint", message })
      }
    } else {
      till.addToCart(line)
      setActiveTab("cart")
    }
    onConfirm()
    return true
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
    toggleAutoCalcMode,
    handleKeyDown,
    handleSubmit,
  }
}
