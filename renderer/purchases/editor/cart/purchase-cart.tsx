import { Pencil, ShoppingCart, Trash2 } from "lucide-react"
import { type MouseEvent, memo, useEffect, useRef } from "react"
import { addMoney } from "../../../../common/amounts.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import { labelPackaging } from "../../../../common/purchasing/lines.ts"
import { CartList } from "../../../shell/cart/cart-list.tsx"
import { ProductPicture, pictureFrame } from "../../../shell/catalogue/product-picture.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { IconButton, RemoveButton } from "../../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { type PurchaseCartLine, usePurchaseStore, usePurchaseTotals } from "../purchase-store.ts"
import { useCatalogueProduct } from "../search/purchase-products.ts"

export function PurchaseCart({
  onLeave,
}: {
  /** Must stay the same function. */
  onLeave(): void
}) {
  const lines = usePurchaseStore((store) => store.lines)
  const { setLineToEdit, removeLine } = usePurchaseStore.getState()
  return (
    <aside className="till-side" aria-label="Compra">
      {lines.length > 0 ? (
        <CartList<PurchaseCartLine>
          lines={lines}
          newest="last"
          onEdit={setLineToEdit}
          onRemove={({ id }) => removeLine(id)}
          onLeave={onLeave}
        >
          {(line, isFocused) => (
            <LineItem key={line.id} line={line} isFocused={isFocused} onLeave={onLeave} />
          )}
        </CartList>
      ) : (
        <ReportEmptyState
          className="my-auto"
          icon={ShoppingCart}
          title="El carrito está vacío"
          hint="Agrega productos para comenzar"
        />
      )}
      <Totals />
    </aside>
  )
}

/** "12 × $ 3.000 · Caja ×24 · IVA 19%" */
function describeLine(line: PurchaseCartLine) {
  const { packaging_qty, packaging_price, iva_rate } = line
  return [
    `${formatNumber(packaging_qty, 4)} × ${formatCurrency(packaging_price)}`,
    labelPackaging(line),
    iva_rate > 0 && `IVA ${String(iva_rate).replace(".", ",")}%`,
  ]
    .filter(Boolean)
    .join(" · ")
}

interface LineProps {
  line: PurchaseCartLine
  isFocused: boolean
  onLeave(): void
}

const LineItem = memo(({ line, isFocused, onLeave }: LineProps) => {
  const { setLineToEdit, removeLine } = usePurchaseStore.getState()
  const product = { name: line.name, image_url: useCatalogueProduct(line.product_id)?.image_url }
  const details = describeLine(line)

  const row = useRef<HTMLLIElement>(null)
  useEffect(() => {
    if (isFocused) row.current?.scrollIntoView({ block: "nearest" })
  }, [isFocused])

  const handleClick = (event: MouseEvent) => {
    if (!(event.target as Element).closest("button")) setLineToEdit(line)
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list holds the keys of its lines
    <li ref={row} className={joinClasses("cart-line pictured", isFocused && "on")} onClick={handleClick}>
      <span {...pictureFrame(product)}>
        <ProductPicture product={product} width={34} />
      </span>
      <Cut as="strong" text={line.name} />
      <b className="money">{formatCurrency(line.total)}</b>
      <Cut className="details" text={details} />
      <div className="tools">
        <IconButton
          icon={Pencil}
          label={`Editar ${line.name}`}
          title="Editar línea"
          onClick={() => setLineToEdit(line)}
        />
        <RemoveButton
          icon={Trash2}
          label={`Quitar ${line.name}`}
          title="Quitar de la compra"
          onClick={() => {
            removeLine(line.id)
            onLeave()
          }}
        />
      </div>
    </li>
  )
})

function Totals() {
  const { subtotal, ivaTotal, total, lineCount } = usePurchaseTotals()
  const freight = usePurchaseStore((store) => store.transport.transportCost)
  const hasFreight = freight > 0
  const amount = formatCurrency(hasFreight ? addMoney(total, freight) : total)
  return (
    <div className="till-sum display dark">
      <Pair label={`Subtotal · ${formatCount(lineCount, "ítem", "ítems")}`} value={subtotal} />
      <Pair label="IVA" value={ivaTotal} />
      {hasFreight && (
        <>
          <Pair label="Total compra" value={total} />
          <Pair label="Flete" value={freight} />
        </>
      )}
      <div className="total">
        <span>{hasFreight ? "Total con flete" : "Total compra"}</span>
        <b className={amount.length > 13 ? "money long" : "money"}>{amount}</b>
      </div>
    </div>
  )
}

const Pair = ({ label, value }: { label: string; value: number }) => (
  <div>
    <span>{label}</span>
    <span className="money">{formatCurrency(value)}</span>
  </div>
)
