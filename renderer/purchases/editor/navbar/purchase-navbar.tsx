/*
 * Draws the bar of the purchase editor: the supplier, how the accounts with them stand, the tools
 * and the save button. The supplier is read straight from the purchase store, so a new choice
 * shows up without the parent passing it on. Everything else, the busy and disabled flags
 * included, comes in as props, and clicks go back out through the callbacks. Nothing here writes
 * to the store.
 */
import {
  ChevronsUpDown,
  ClipboardList,
  Lock,
  type LucideIcon,
  PackagePlus,
  RefreshCw,
  Save,
  Trash2,
} from "lucide-react"
import { formatCount, formatCurrency } from "../../../../common/formats/numbers.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { Tooltip } from "../../../shell/kit/layers/tooltip.tsx"
import { type ActiveSupplier, usePurchaseStore } from "../purchase-store.ts"

/**
 * Kept apart because the navbar doesn't use these itself: it gathers them in its rest parameter
 * and hands them on to the supplier button.
 */
interface SupplierProps {
  /** What is being done, over the supplier's name. */
  title?: string
  /**
   * Disables the button, swaps the arrows for a lock and explains in the tooltip that an edit
   * can't change the supplier.
   */
  supplierReadOnly?: boolean
  /**
   * The segment is drawn with or without it; only `supplierReadOnly` disables the button.
   */
  onChangeSupplier?(): void
}

/** Whose goods are being entered, and the tools of the window. A control without its action is not there. */
export function PurchaseNavbar({
  onOpenPendingPurchases,
  pendingPurchasesCount = 0,
  onRefresh,
  isRefreshing = false,
  onCreateProduct,
  createDisabled,
  onClearCart,
  clearDisabled,
  onSave,
  saveDisabled = false,
  isSaving = false,
  saveLabel = "Guardar compra",
  ...segment
}: SupplierProps & {
  /**
   * Needs a supplier as well: the button is left out while none is chosen, even if this is given.
   */
  onOpenPendingPurchases?(): void
  /**
   * At 0 there is no bubble and no number in the spoken label. Above 99 the bubble stops at "99+",
   * while the label still gets the full count: 120 is drawn as "99+" but passed whole to
   * `formatCount`.
   */
  pendingPurchasesCount?: number
  onRefresh?(): void
  /**
   * Spins the icon and also disables the button, so a second refresh can't be started from here
   * while one runs.
   */
  isRefreshing?: boolean
  onCreateProduct?(): void
  createDisabled?: boolean
  /**
   * The divider before this tool is drawn only if another tool stands to its left.
   */
  onClearCart?(): void
  clearDisabled?: boolean
  /**
   * F4 is only drawn on the button; the key itself is not listened for in this component.
   */
  onSave?(): void
  saveDisabled?: boolean
  /**
   * Separate from `saveDisabled`: it goes to the button as `busy`, and a caller may set either
   * without the other.
   */
  isSaving?: boolean
  saveLabel?: string
}) {
  // Selecting the supplier alone keeps the bar from redrawing with every line that is added to the
  // cart.
  const supplier = usePurchaseStore((state) => state.supplier)
  return (
    <nav className="purchase-nav">
      <SupplierSegment supplier={supplier} {...segment} />
      {supplier && (
        <>
          {onOpenPendingPurchases && (
            <Tooltip label="Compras por pagar o sin recibir">
              <Button
                variant="outline"
                size="icon"
                className="relative"
                aria-label={[
                  "Ver compras abiertas del proveedor",
                  pendingPurchasesCount > 0 && formatCount(pendingPurchasesCount, "abierta", "abiertas"),
                ]
                  .filter(Boolean)
                  .join(", ")}
                onClick={onOpenPendingPurchases}
              >
                <ClipboardList aria-hidden />
                {pendingPurchasesCount > 0 && (
                  <span className="count">{pendingPurchasesCount > 99 ? "99+" : pendingPurchasesCount}</span>
                )}
              </Button>
            </Tooltip>
          )}
          <dl>
            <Metric
              label="Deuda"
              value={supplier.accumulated_debt}
              tone="is-bad"
              hint="Deuda acumulada con el proveedor"
            />
            <Metric
              label="Saldo"
              value={supplier.credit_balance}
              tone="is-good"
              hint="Saldo a favor con el proveedor"
            />
          </dl>
        </>
      )}
      {(onRefresh || onCreateProduct || onClearCart) && (
        <fieldset aria-label="Herramientas de la compra">
          {onRefresh && (
            <ToolButton
              label="Actualizar productos y proveedores"
              icon={RefreshCw}
              spins={isRefreshing}
              disabled={isRefreshing}
              onClick={onRefresh}
            />
          )}
          {onCreateProduct && (
            <Button variant="ghost" disabled={createDisabled} onClick={onCreateProduct}>
              <PackagePlus aria-hidden className="text-success" />
              Nuevo producto
            </Button>
          )}
          {onClearCart && (
            <>
              {(onRefresh || onCreateProduct) && <i aria-hidden />}
              <ToolButton
                label="Vaciar carrito"
                shortcut="Esc"
                icon={Trash2}
                className="text-destructive"
                disabled={clearDisabled}
                onClick={onClearCart}
              />
            </>
          )}
        </fieldset>
      )}
      {onSave && (
        <Button disabled={saveDisabled} busy={isSaving} onClick={onSave}>
          <Save aria-hidden />
          {saveLabel}
          <kbd className="kbd solid">F4</kbd>
        </Button>
      )}
    </nav>
  )
}

/**
 * The supplier's name as a button that opens the choice. It also stands there without a supplier,
 * then asking for one.
 */
function SupplierSegment({
  supplier,
  title = "Nueva compra",
  supplierReadOnly = false,
  onChangeSupplier,
}: SupplierProps & { supplier: ActiveSupplier | null }) {
  // Missing and blank texts drop out, so a broker "Ana " with an empty phone gives just "Ana". The
  // line is drawn only once `broker` is no longer undefined: a loaded purchase brings at first
  // just the supplier's id and name, and saying that there is no contact would be premature. A
  // broker that is null or blank has been read, and may lead to "Sin asesor ni contacto".
  const contact = [supplier?.broker, supplier?.phone].map((text) => text?.trim()).filter(Boolean)
  return (
    <button
      type="button"
      className="supplier"
      disabled={supplierReadOnly}
      title={
        supplierReadOnly
          ? "El proveedor no se puede cambiar en edición"
          : supplier
            ? "Cambiar proveedor"
            : undefined
      }
      onClick={onChangeSupplier}
    >
      <span className="min-w-0">
        <small>
          {title}
          {supplierReadOnly && <Lock aria-hidden />}
        </small>
        <Cut as="strong" text={supplier ? supplier.legal_name : "Seleccionar proveedor"} />
        {supplier?.broker !== undefined && (
          <Cut as="small" text={contact.join(" · ") || "Sin asesor ni contacto"} />
        )}
      </span>
      {!supplierReadOnly && <ChevronsUpDown aria-hidden />}
    </button>
  )
}

/**
 * An amount under its label. Undefined and 0 are told apart: the first is a dash, the second a
 * formatted zero, and both stay quiet in colour.
 */
const Metric = ({
  label,
  value,
  tone,
  hint,
}: {
  label: string
  /** Not known yet while a stored purchase is being opened. */
  value: number | undefined
  /** Its colour while it is above 0. */
  tone: string
  /**
   * Shown as the native tooltip of the whole figure.
   */
  hint: string
}) => (
  <div title={hint} className={value && value > 0 ? tone : "quiet"}>
    <dt>{label}</dt>
    <dd className="money">{value === undefined ? "—" : formatCurrency(value)}</dd>
  </div>
)

/**
 * A button with nothing but an icon, which is why the label goes both to the tooltip and to
 * `aria-label`.
 */
const ToolButton = ({
  label,
  shortcut,
  icon: Icon,
  spins,
  className,
  disabled,
  onClick,
}: {
  label: string
  /**
   * Only passed to the tooltip; no key is bound by it.
   */
  shortcut?: string
  /**
   * The component, not an element. It is renamed to `Icon` on the way in, because JSX takes a
   * lower-case name for an HTML tag.
   */
  icon: LucideIcon
  spins?: boolean
  className?: string
  disabled?: boolean
  onClick(): void
}) => (
  <Tooltip label={label} shortcut={shortcut}>
    <Button
      variant="ghost"
      size="icon"
      className={className}
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon aria-hidden className={joinClasses(spins && "animate-spin")} />
    </Button>
  </Tooltip>
)
