import { formatNumber } from "../../../common/formats/numbers.ts"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { ProductDrawing, ProductImage, productHue } from "../../shell/kit/product-image.tsx"
import { usePOSStore } from "../pos-store.ts"
import { getProductBadge, type POSProduct } from "./pos-product.ts"

interface PictureProps {
  product: POSProduct
  /** Of the drawing that stands in for a photo. */
  width?: number
}

export const pictureFrame = ({ name }: POSProduct) => ({
  className: "pic pk",
  style: { "--h": productHue(name) },
})

export const ProductPicture = ({ product, width }: PictureProps) => (
  <ProductImage
    url={resolveImageSrc(product.image_url)}
    alt={product.name}
    className="size-full min-h-0 object-contain!"
    fallback={<ProductDrawing name={product.name} kind={getProductBadge(product).kind} width={width} />}
  />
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
      <ProductPicture product={product} width={width} />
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
      Stock: <b className={product.stock > 0 ? undefined : "out"}>{formatNumber(product.stock)}</b>
      {packaging && ` · ${packaging}`}
    </span>
  )
}
