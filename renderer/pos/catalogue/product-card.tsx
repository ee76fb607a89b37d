/*
 * Draws one product as an option, either a card for the grid or a row for the list. Both take the
 * highlight from outside and hand a click up with the product, even one that is not valid: the
 * receiver decides what a click does. Both are memoized, so a move of the highlight redraws only
 * the options that gain or lose it, as long as the other props stay the same.
 */
import { Plus, ShoppingCart, TriangleAlert } from "lucide-react"
import { memo } from "react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { pictureFrame } from "../../shell/catalogue/product-picture.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { activateOnKey } from "../../shell/kit/lists/report-rows.tsx"
import { usePOSStore } from "../pos-store.ts"
import {
  getProductBadge,
  getProductValidationMessage,
  isProductValid,
  type POSProduct,
} from "./pos-product.ts"
import { ProductInfoButton, StockLine, TillPicture } from "./product-picture.tsx"

/**
 * What the card and the row have in common. The options keep no highlight of their own.
 */
interface OptionProps {
  product: POSProduct
  isHighlighted: boolean
  /**
   * Pass the same function from render to render: a new one defeats memo and redraws every option
   * on the screen.
   */
  onClick(product: POSProduct): void
}

/** "500 g" and "x 6" tell one product from the next: no line ends within them. */
const keepSizesWhole = (name: string) =>
  name.replace(/(?<=\d) (?=\p{L}{1,3}(?!\p{L}))|(?<=\bx) (?=\d)/giu, "\u00a0")

/**
 * The search field names the highlighted option by this id in aria-activedescendant, so the card,
 * the row and the field must all take it from here.
 */
export const optionId = ({ id }: POSProduct) => `till-product-${id}`

/** A change of the cart redraws only the cards whose own quantity changed. */
const useQuantityInCart = (productId: number) =>
  usePOSStore(({ cart }) =>
    cart.reduce((total, line) => total + (line.item_id === productId ? line.quantity : 0), 0),
  )

/**
 * Unlike the row, a card takes no key itself, and its tabIndex keeps it out of the Tab order: the
 * focus stays in the search field.
 */
export const ProductCard = memo(
  ({ product, isHighlighted, marksCart, onClick }: OptionProps & { marksCart: boolean }) => {
    // Called even when marksCart is false, because a hook must run on every render. One product
    // may stand on several lines: quantities of 2 and 1.5 give 3.5.
    const quantity = useQuantityInCart(product.id)
    // Zero takes away both the count and the "in" look.
    const inCart = marksCart ? quantity : 0
    const isValid = isProductValid(product)
    // Undefined when the product has no prices; the badge and the amount below allow for that.
    const price = product.prices[0]?.sale_price
    const badge = getProductBadge(product)
    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: the search field holds the keys of the grid
      <div
        id={optionId(product)}
        role="option"
        tabIndex={-1}
        aria-selected={isHighlighted}
        aria-disabled={!isValid}
        className={joinClasses("product-card", isHighlighted ? "lit" : inCart > 0 && "in", !isValid && "off")}
        onClick={() => onClick(product)}
      >
        {isValid ? (
          <ProductInfoButton product={product} width={52} />
        ) : (
          <div {...pictureFrame(product)}>
            <TillPicture product={product} width={52} />
          </div>
        )}
        <div className="text">
          <h3 title={product.name}>{keepSizesWhole(product.name)}</h3>
          <StockLine product={product} />
          <div className="price">
            <Badge tone={price ? badge.tone : "neutral"}>
              {price ? badge.label : "Sin lista de precios"}
            </Badge>
            {price ? <b className="money">{formatCurrency(price)}</b> : null}
          </div>
        </div>
        {isValid && inCart > 0 && (
          <span className="count">
            <ShoppingCart aria-hidden />
            {formatNumber(inCart, 3)}
          </span>
        )}
        {!isValid && (
          <div className="why">
            <TriangleAlert aria-hidden />
            {getProductValidationMessage(product)}
          </div>
        )}
      </div>
    )
  },
)

/**
 * A valid row can be reached with Tab and answers keys through activateOnKey, with the same call
 * as a click. One that is not valid leaves the Tab order and shows a warning in place of the
 * picture that opens the information.
 */
export const ProductRow = memo(({ product, isHighlighted, onClick }: OptionProps) => {
  const isValid = isProductValid(product)
  const price = product.prices[0]?.sale_price
  return (
    <div
      id={optionId(product)}
      role="option"
      tabIndex={isValid ? 0 : -1}
      aria-selected={isHighlighted}
      aria-disabled={!isValid}
      className={joinClasses("product-row", isHighlighted && "lit", !isValid && "off")}
      onClick={() => onClick(product)}
      onKeyDown={(event) => activateOnKey(event, () => onClick(product))}
    >
      {isValid ? (
        <ProductInfoButton product={product} width={44} />
      ) : (
        <span className="pic is-due">
          <TriangleAlert aria-hidden />
        </span>
      )}
      <div className="min-w-0 flex-1">
        <Cut as="h3" text={product.name} />
        <p className="cut">
          {product.sku_code && `SKU: ${product.sku_code} · `}
          <StockLine product={product} withPackaging />
        </p>
        {!isValid && <p className="is-due">{getProductValidationMessage(product)}</p>}
      </div>
      {price ? <b className="money">{formatCurrency(price)}</b> : <Badge>Sin precio</Badge>}
      <span className="add">
        <Plus aria-hidden />
      </span>
    </div>
  )
})
