/*
 * Finds products for the purchase by typed text or scanned code and hands the picked one to the
 * purchase store. The text is filtered into the found list, over which a mark moves with the
 * keyboard while the focus stays in the input. Enter and a click both end in pickProduct, which
 * opens either a cart line or the configurator. Escape is shared with the window: a press that is
 * used up here is marked as prevented. When nothing is found, the whole catalogue is searched to
 * explain why.
 */
import { Check, PackageSearch, Plus, Search } from "lucide-react"
import { type KeyboardEvent, memo, type ReactNode, type RefObject, useEffect, useMemo, useState } from "react"
import { flushSync } from "react-dom"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { useProducts } from "../../../catalogue/product-service.ts"
import { ProductPicture, pictureFrame } from "../../../shell/catalogue/product-picture.tsx"
import { useGoodsScanner } from "../../../shell/catalogue/use-goods-scanner.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { focusField } from "../../../shell/kit/keyboard/focus.ts"
import { moveHighlight } from "../../../shell/kit/lists/move-highlight.ts"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { useMarkedRow } from "../../../shell/kit/lists/use-marked-row.ts"
import { VirtualList } from "../../../shell/kit/lists/virtual-list.tsx"
import { useShowAllBaseProductsInPurchases } from "../../../shell/profile/company-features.ts"
import { usePurchaseStore } from "../purchase-store.ts"
import {
  describeStock,
  filterPurchaseProducts,
  hasProductCode,
  usePurchaseProducts,
} from "./purchase-products.ts"

/** With the gap under it. */
const ROW_HEIGHT = 64
/**
 * Defined outside the component, so that the list gets the same function on each render.
 */
const rowHeight = () => ROW_HEIGHT

/** A product that the cart holds opens its line, the last one where it has several. */
function pickProduct(product: NormalizedProduct) {
  // Read at the moment of picking and without a subscription, so the lines are the current ones
  // and no component redraws on their account.
  const { lines, setLineToEdit, setProductToConfig } = usePurchaseStore.getState()
  const line = lines.findLast(({ product_id }) => product_id === product.id)
  if (line) setLineToEdit(line)
  else setProductToConfig(product)
}

/** The search field has the keyboard whenever nothing else does, ready to type over the last search. */
function useSearchFocus(field: RefObject<HTMLInputElement | null>, blocked: boolean) {
  const closings = usePurchaseStore((store) => store.configuratorCloseTick)
  // Runs at mount and again when the block is lifted, because a disabled input cannot take the
  // focus.
  useEffect(() => {
    if (!blocked) field.current?.focus()
  }, [field, blocked])
  // Depends on a counter and not on an open flag, so each change of it brings the keyboard back.
  // At 0 it does nothing, which leaves the mount to the effect above.
  useEffect(() => {
    if (closings > 0) focusField(field.current)
  }, [field, closings])
}

interface SearchProps {
  /** Nothing can be picked before the purchase has a supplier. */
  blocked?: boolean
  /**
   * Owned by the window, which uses it to bring the keyboard back here from its other parts.
   */
  field: RefObject<HTMLInputElement | null>
}

const PRODUCT_LIST = "purchase-products"
/**
 * The card's id and the input's aria-activedescendant must agree, or the marked row goes
 * unannounced. Product 12 becomes "purchase-product-12" in both.
 */
const optionId = ({ id }: NormalizedProduct) => `purchase-product-${id}`

/** A change of the cart redraws only the cards of its products. */
export const ProductSearch = memo(({ blocked = false, field }: SearchProps) => {
  const products = usePurchaseProducts()
  const [search, setSearch] = useState("")
  // Kept between renders, so that moving the mark does not filter again. Until the products arrive
  // the list is empty.
  const found = useMemo(() => filterPurchaseProducts(products.data ?? [], search), [products.data, search])
  // An index into the found list, below zero while nothing is marked. The rows are told apart by
  // product id.
  const [highlighted, markRow] = useMarkedRow(found, search, ({ id }) => id)
  useSearchFocus(field, blocked)

  const { data: catalogue } = useProducts()
  useGoodsScanner({
    searchField: field,
    // Asks the whole catalogue and not just the products offered here. The code of a product that
    // is not offered still lands in the field, where the empty list can explain its absence.
    isKnown: (code) => hasProductCode(catalogue, code),
    onScan: (code) => {
      // The new text has to be in the input before it is selected. A plain state update would be
      // rendered after focusField had run on the old text.
      flushSync(() => setSearch(code))
      // Selected, so that the next word replaces it.
      focusField(field.current)
    },
  })

  const handleKeyDown = (event: KeyboardEvent) => {
    // It takes back one thing at a time: the mark, the text, and only then may the window ask about the cart.
    if (event.key === "Escape" && highlighted < 0 && search) {
      setSearch("")
      // The window's own Escape handler looks at this flag and stays out when it is set.
      return event.preventDefault()
    }
    // Has to come after the Escape case, or a search without results could not be cleared with the
    // keyboard.
    if (found.length === 0) return
    if (event.key === "Enter") {
      // Without a mark the index is below zero and finds no product, so Enter picks nothing,
      // though its default is still prevented.
      const product = found[highlighted]
      if (product) pickProduct(product)
    } else {
      // Without a highlight to clear, Escape is left to the window.
      if (event.key === "Escape" && highlighted < 0) return
      const next = moveHighlight(event.key, highlighted, found.length)
      // An undefined result means that the key moves nothing. It keeps its default action, without
      // which nobody could type in the field.
      if (next === undefined) return
      markRow(next)
    }
    event.preventDefault()
  }

  // The input announces a list and points to its id only while this holds, as the list is not
  // rendered otherwise.
  const showsList = !blocked && found.length > 0
  // The rows run from 0 to one below the count, which the lookup of each card's product relies on.
  // The order of the cases matters too: a missing supplier comes before loading, and loading
  // before an empty result.
  return (
    <section className="till-find" aria-label="Productos">
      <div className="top">
        <label className="input">
          <Search aria-hidden />
          <input
            ref={field}
            role="combobox"
            aria-expanded={showsList}
            aria-controls={showsList ? PRODUCT_LIST : undefined}
            aria-activedescendant={found[highlighted] && optionId(found[highlighted])}
            autoComplete="off"
            spellCheck={false}
            aria-label="Buscar producto"
            placeholder="Buscar producto por nombre, SKU o código de barras..."
            disabled={blocked}
            value={search}
            onChange={(event) => setSearch(event.target.value)}
            onKeyDown={handleKeyDown}
          />
        </label>
      </div>
      <p className="offer">Solo productos simples no archivados. Usa las flechas y Enter para seleccionar.</p>
      {blocked ? (
        <Nothing>Selecciona un proveedor para empezar a agregar productos a la compra.</Nothing>
      ) : (
        <Loaded
          query={products}
          what="el inventario"
          failed={(notice) => <div className="pr-4">{notice}</div>}
        >
          {() =>
            found.length > 0 ? (
              <VirtualList
                id={PRODUCT_LIST}
                className="product-list"
                aria-label="Productos"
                count={found.length}
                rowHeight={rowHeight}
                overscan={6}
                highlightedRow={highlighted}
                subject={search}
              >
                {(row) => <ProductCard product={found[row]!} isHighlighted={row === highlighted} />}
              </VirtualList>
            ) : (
              <Nothing hint={<WhyNothing search={search} offered={products.data ?? []} />}>
                {search
                  ? "No se encontraron productos"
                  : "Escribe para buscar productos o escanea un código de barras"}
              </Nothing>
            )
          }
        </Loaded>
      )}
    </section>
  )
})

const Nothing = ({ hint, children }: { hint?: ReactNode; children: string }) => (
  <ReportEmptyState className="my-auto text-balance" icon={PackageSearch} title={children} hint={hint} />
)

/** What the catalogue has is not always found here, nor by every name. */
function WhyNothing({ search, offered }: { search: string; offered: readonly NormalizedProduct[] }) {
  const { data: catalogue } = useProducts()
  const { enabled: showsAll } = useShowAllBaseProductsInPurchases()
  // Runs the same filter over the whole catalogue and looks at the first hit alone. An empty
  // search has no hit to explain.
  const [hidden] = search ? filterPurchaseProducts(catalogue, search) : []
  // The base is looked up among the products offered here, since advice to search for one that is
  // not offered would lead nowhere. A hit without a parent matches no id.
  const base = offered.find(({ id }) => id === hidden?.parent_id)
  // If the hit has parent_id 7 and product 7 is offered, the text sends the reader to product 7 by
  // name.
  if (base) return `«${hidden!.name}» se compra como «${base.name}»: búscalo así y elige el empaque.`
  // When all base products are shown already, the advice about the form's switch would not apply,
  // and false renders nothing.
  return !showsAll && "Aquí solo salen los que tienen encendido «Disponible para compra» en su formulario."
}

/** "Costo: $ 3.000 · Stock: 24 (2 Caja) · Caja" */
const describe = (product: NormalizedProduct) =>
  [`Costo: ${formatCurrency(product.cost)}`, `Stock: ${describeStock(product)}`, product.packaging?.name]
    .filter(Boolean)
    .join(" · ")

const ProductCard = memo(
  ({ product, isHighlighted }: { product: NormalizedProduct; isHighlighted: boolean }) => {
    // The selector gives a boolean, and a card redraws when that value changes. Another quantity
    // in the cart leaves true as it was, while adding the product or removing its last line flips
    // it.
    const inCart = usePurchaseStore(({ lines }) => lines.some(({ product_id }) => product_id === product.id))
    // Out of the tab order, because the keyboard reaches a card through the mark in the search
    // field and not by focus.
    return (
      <button
        type="button"
        id={optionId(product)}
        role="option"
        tabIndex={-1}
        aria-selected={isHighlighted}
        className={joinClasses("product-row", isHighlighted && "lit")}
        onClick={() => pickProduct(product)}
      >
        <span {...pictureFrame(product)}>
          <ProductPicture product={product} width={34} />
        </span>
        <span className="min-w-0 flex-1">
          <Cut as="strong" text={product.name} />
          <Cut as="small" text={describe(product)} />
        </span>
        {inCart && (
          <Badge tone="primary">
            <Check aria-hidden />
            En carrito
          </Badge>
        )}
        <span className="add">
          <Plus aria-hidden />
        </span>
      </button>
    )
  },
)
