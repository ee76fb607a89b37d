/*
 * Shows the product that the store holds as infoProduct in a dialog, with its stock, prices and
 * description, and a button to sell it. Setting infoProduct opens the dialog and null closes it.
 * Each opening asks for the shop's news, and the product is looked up in the catalogue on each
 * render, so fresh figures appear while the dialog is open. The picture opens larger in a second
 * dialog on top.
 */
import { ShoppingCart } from "lucide-react"
import { useEffect, useRef, useState } from "react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { pictureFrame } from "../../shell/catalogue/product-picture.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DialogDescription, DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { focusOnOpen, TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { catchUpWithShop } from "../../shell/till-data/shop-news.ts"
import { usePOSStore } from "../pos-store.ts"
import type { POSProduct } from "./pos-product.ts"
import { TillPicture } from "./product-picture.tsx"
import { usePickProduct } from "./use-pick-product.ts"
import { useProducts } from "./use-products.ts"

export function ProductInfoModal() {
  const chosen = usePOSStore((store) => store.infoProduct)
  // True when this product is the one open in the configurator; the button to sell it is then left
  // out. With neither set, both ids are undefined and this is true as well, which does not matter
  // because nothing is drawn.
  const isBeingSold = usePOSStore((store) => store.productToConfig?.id === store.infoProduct?.id)
  const { catalogue } = useProducts()
  const pick = usePickProduct()
  const sellButton = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    // Runs when another product is chosen, not when the dialog closes.
    if (chosen) catchUpWithShop("catalogue", "stock")
  }, [chosen])
  // Stays below the hooks, which must run on every render in the same order.
  if (!chosen) return null
  // The store keeps the product as it was when clicked, while the catalogue has its present row.
  // The clicked one serves if the product has left the catalogue meanwhile.
  const product = catalogue.products.find(({ id }) => id === chosen.id) ?? chosen
  // Four prices at most: of five, the first is shown large, the next three as badges and the fifth
  // not at all. With no prices, first is undefined and the section is left out.
  const [first, ...others] = product.prices.slice(0, 4).map((level) => level.sale_price)
  // A description of nothing but spaces becomes empty, and the texts below fall back with || to
  // cover that too.
  const description = product.description?.trim()
  const close = () => usePOSStore.getState().setInfoProduct(null)
  return (
    <TillDialog
      className="product-info"
      onClose={close}
      // Who clicked the picture to sell goes on with Enter.
      onOpenAutoFocus={isBeingSold ? undefined : focusOnOpen(sellButton)}
    >
      <Badge tone={product.stock > 0 ? "good" : "bad"} className="justify-self-start">
        Stock: {formatNumber(product.stock)}
      </Badge>
      <ZoomablePicture product={product} />
      <div>
        {product.sku_code && <p className="till-eyebrow">{product.sku_code}</p>}
        <DialogTitle>{product.name}</DialogTitle>
      </div>
      {first !== undefined && (
        <section>
          <h3 className="till-heading">Precio</h3>
          <p className="flex flex-wrap items-center gap-2">
            <b className="money mr-2 font-figures text-3xl">{formatCurrency(first)}</b>
            {others.map((price, position) => (
              <Badge key={position}>{formatCurrency(price)}</Badge>
            ))}
          </p>
        </section>
      )}
      <section>
        <h3 className="till-heading">Descripción</h3>
        <p className="quiet whitespace-pre-line">{description || "Este producto no tiene descripción."}</p>
      </section>
      {!isBeingSold && (
        <Button
          ref={sellButton}
          size="lg"
          onClick={() => {
            // Closing empties infoProduct in the store, but pick still has the product, which this
            // render holds.
            close()
            pick(product)
          }}
        >
          <ShoppingCart aria-hidden />
          Vender
        </Button>
      )}
      <DialogDescription className="sr">{description || `Información de ${product.name}`}</DialogDescription>
    </TillDialog>
  )
}

/**
 * Without a picture to enlarge it draws a plain frame, so that no button leads nowhere.
 */
function ZoomablePicture({ product }: { product: POSProduct }) {
  // Lives with this component: closing the product's dialog forgets the zoom.
  const [isZoomed, setIsZoomed] = useState(false)
  const source = resolveImageSrc(product.image_url)
  // One element for both cases, so the frame looks the same whether or not it can be clicked.
  const picture = <TillPicture product={product} width={140} />
  if (!source) return <div {...pictureFrame(product)}>{picture}</div>
  return (
    <>
      <button
        type="button"
        aria-label={`Ampliar imagen de ${product.name}`}
        {...pictureFrame(product)}
        onClick={() => setIsZoomed(true)}
      >
        {picture}
      </button>
      {isZoomed && (
        <TillDialog
          className="max-h-none w-auto gap-0 p-0 [&>.close]:bg-card"
          onClose={() => setIsZoomed(false)}
        >
          <DialogTitle className="sr">{product.name} — imagen completa</DialogTitle>
          <DialogDescription className="sr">Imagen a tamaño completo de {product.name}</DialogDescription>
          <img src={source} alt={`${product.name} (imagen completa)`} className="max-h-[90vh] max-w-[95vw]" />
        </TillDialog>
      )}
    </>
  )
}
