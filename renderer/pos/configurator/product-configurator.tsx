/*
 * Shows the panel in which the cashier sets quantity and price of the product that the store marks
 * for configuring. The hook owns the configuration, the key handling and the submit, while the
 * panel passes each edit through the pure functions of `configuration.ts` and draws the result.
 * The total comes from the line that confirming would make, so it follows every change. Through
 * the context, code outside the panel can submit it, focus it or put back an earlier
 * configuration.
 */
import { Check, Plus } from "lucide-react"
import { useImperativeHandle } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import { QuantityStepper } from "../../shell/kit/fields/quantity-stepper.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { focusField } from "../../shell/kit/keyboard/focus.ts"
import { KeyHints } from "../../shell/kit/keyboard/key-hints.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { TotalDisplay } from "../cart/total-display.tsx"
import type { POSProduct } from "../catalogue/pos-product.ts"
import { ProductInfoButton, StockLine } from "../catalogue/product-picture.tsx"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import {
  enterSecondField,
  leaveSecondField,
  offeredPrices,
  selectPrice,
  typeInSecondField,
  typeQuantity,
} from "./configuration.ts"
import { type ConfiguratorCallbacks, useProductConfigurator } from "./use-product-configurator.ts"

/** Sets quantity and price of one product, for a new line or for the one that the cart has. */
export function ProductConfigurator(props: ConfiguratorCallbacks) {
  const product = usePOSStore((store) => store.productToConfig)
  // The panel is mounted only while a product is set, so its hooks can count on having one. It has
  // no key: going straight from one product to another keeps the same instance and hands the hook
  // the new product.
  return product && <Panel product={product} {...props} />
}

function Panel({ product, ...callbacks }: ConfiguratorCallbacks & { product: POSProduct }) {
  // `change` takes either a whole configuration or a function of the current one. The handlers use
  // the function form because two can run in one gesture: clicking the second list price while the
  // custom field is empty first blurs it, which selects position 0, and then selects position 1.
  const { configuration, change, line, errors, fields, ...form } = useProductConfigurator(product, callbacks)
  // `position` is null while a custom price is being given, so no list price is shown as pressed.
  // `isByAmount` turns the second field from a unit price into the money to charge: 10000 at a
  // price of 3000 shows a total of 10000.
  const { isByAmount, isCustomPrice, manualPrice, position } = configuration
  const { mode, configurator } = usePOSContext()
  // Without a dependency list the handle is made anew after each render, so `submit` and
  // `remember` work with the latest state. `remember` keeps the configuration as it is when called
  // and returns a function that puts it back, whatever was typed in between. With a dependency
  // list that leaves out the configuration, it would restore an outdated one.
  useImperativeHandle(configurator, () => ({
    submit: form.handleSubmit,
    focus: () => focusField(fields.quantity.current),
    remember: () => () => change(configuration),
  }))
  // Either permission is enough to see the cost, but it is shown in retail mode only.
  const { canViewProductMargin, canViewProductProfit } = usePermissions()
  // Other modes also go without the cart badge and the switch for selling by amount.
  const isRetail = mode === "retail"
  // Without a ticket being edited this is false. The hint about goods already sold needs both a
  // sale under edit and a product that is already in the cart.
  const isOfSale = usePOSStore(({ editingTicket }) => editingTicket?.ticketType === "SALE")

  // Keys pressed in any field bubble up to this section, where the hook handles them. The list
  // prices, the switch and the footer buttons are therefore out of the tab order: Tab walks the
  // prices by changing the configuration, not by moving the focus from button to button.
  return (
    <section
      className="configurator"
      aria-label={`Configurar ${product.name}`}
      onKeyDown={form.handleKeyDown}
    >
      <div className="body">
        <header>
          <ProductInfoButton product={product} width={56} />
          <div className="min-w-0">
            <h2>
              {product.name} {isRetail && form.isEditingCartItem && <Badge tone="primary">En carrito</Badge>}
            </h2>
            <p>
              <StockLine product={product} withPackaging />
            </p>
            {isRetail && (canViewProductMargin || canViewProductProfit) && (
              <p>Costo: {formatCurrency(product.cost)}</p>
            )}
          </div>
        </header>
        <Field
          label="Cantidad"
          error={errors.quantity}
          // Whoever touches the soda again for a second one would else leave it at one.
          hint={form.isEditingCartItem && "Ya está en el carrito: pon cuántas lleva en total"}
        >
          <QuantityStepper
            large
            isWeighed
            ref={fields.quantity}
            value={configuration.quantity}
            onChange={(quantity) => change((now) => typeQuantity(now, quantity))}
          />
        </Field>
        <div className="field">
          <div className="flex items-center justify-between">
            <span className="till-heading">Lista de Precios</span>
            <KeyHints hints={{ Tab: "Siguiente precio" }} />
          </div>
          <div className="list-prices">
            {offeredPrices(configuration).map((price, index) => (
              <button
                key={index}
                type="button"
                className="pay-way money"
                tabIndex={-1}
                aria-pressed={index === position}
                onClick={() => change((now) => selectPrice(now, index))}
              >
                {formatCurrency(price)}
              </button>
            ))}
          </div>
        </div>
        <Field
          label={isByAmount ? "Monto Total" : "Precio Personalizado"}
          error={errors.price}
          // The cart will show a total at the new price, and somebody would pay the difference out of the drawer.
          hint={isOfSale && form.isEditingCartItem && "Lo que ya se vendió conserva su precio"}
        >
          <NumericField
            ref={fields.second}
            className={joinClasses(
              "lg font-semibold placeholder:font-normal",
              (isCustomPrice || isByAmount) && "border-primary",
            )}
            placeholder={isByAmount ? "Ingrese monto total..." : "Ingrese precio manual..."}
            decimalScale={2}
            value={manualPrice || null}
            onValueChange={({ floatValue = 0 }) => change((now) => typeInSecondField(now, floatValue))}
            onFocus={() => change(enterSecondField)}
            onBlur={() => change(leaveSecondField)}
          />
        </Field>
        {isRetail && (
          <label className="by-amount" htmlFor="by-amount">
            <span className="flex-1">
              <strong>Cálculo por monto</strong>
              <small>Cantidad automática según total ingresado</small>
            </span>
            <kbd className="kbd">F10</kbd>
            <Switch
              id="by-amount"
              tabIndex={-1}
              checked={isByAmount}
              onCheckedChange={form.toggleAutoCalcMode}
            />
          </label>
        )}
      </div>
      <TotalDisplay total={line.total} gains={line} labelEnd=":" />
      <ConfiguratorActionBar
        isEditing={form.isEditingCartItem}
        onCancel={callbacks.onCancel}
        onSubmit={form.handleSubmit}
      />
    </section>
  )
}

/**
 * Both buttons have a key of their own, shown on them, and stay out of the tab order so that Tab
 * keeps to the two fields.
 */
function ConfiguratorActionBar({
  isEditing,
  onCancel,
  onSubmit,
}: {
  /**
   * Changes only the icon and the wording; adding and updating go through the same `onSubmit`.
   */
  isEditing: boolean
  /**
   * Comes straight from the panel's owner, whereas `onSubmit` is the hook's handler, the same one
   * that the context handle offers as `submit`.
   */
  onCancel(): void
  onSubmit(): void
}) {
  return (
    <footer>
      <Button variant="outline" size="lg" tabIndex={-1} onClick={onCancel}>
        Cancelar
        <kbd className="kbd">Esc</kbd>
      </Button>
      <Button size="lg" className="flex-1" tabIndex={-1} onClick={onSubmit}>
        {isEditing ? <Check aria-hidden /> : <Plus aria-hidden />}
        {isEditing ? "Actualizar" : "Agregar"}
        <kbd className="kbd solid">Enter</kbd>
      </Button>
    </footer>
  )
}
