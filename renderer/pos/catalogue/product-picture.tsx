import { formatNumber } from "../../../common/formats/numbers.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { ProductPicture, pictureFrame } from "../../shell/catalogue/product-picture.tsx"
import { usePOSStore } from "../pos-store.ts"
import { getProductBadge, type POSProduct } from "./pos-product.ts"

interface PictureProps {
  product: POSProduct
  /** Of the drawing that stands in for a photo. */
  width?: number
}

export const TillPicture = ({ product, width }: PictureProps) => (
  <ProductPicture product={product} kind={getProductBadge(product).kind} width={width} />
)

/** The picture as the way to the product's information; the click picks nothing. */
export function ProductInfoButton({ product, width }: PictureProps) {
  const label = `Ver información de ${product.name}`
  return (
    // biome-ignore lint/a11y: it lies within an option of a list, where nothing else may take the focus
    <div
      role="button"
      title={label}
      aria-label={product.image_url ? label : undefined}
      {...pictureFrame(product)}
      onClick={(event) => {
        event.stopPropagation()
        usePOSStore.getState().setInfoProduct(product)
      }}
    >
      <TillPicture product={product} width={width} />
    </div>
  )
}

export function StockLine({
  product,
  withPackaging = false,
}: {
  product: POSProduct
  withPackaging?: boolean
}) {
  const packaging = withPackaging && formatPackagingLabel(product.packaging)
  return (
    <span className="stock">
      Stock: <b className={product.stock > 0 ? undefined : "out"}>{formatNumber(product.stock, 3)}</b>
      {packaging && ` · ${packaging}`}
    </span>
  )
}
