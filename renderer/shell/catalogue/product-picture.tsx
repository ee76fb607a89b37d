import { ProductDrawing, ProductImage, type ProductKind, productHue } from "../kit/product-image.tsx"
import { resolveImageSrc } from "./image-source.ts"

interface PicturedProduct {
  name: string
  /** Only the cloud service keeps pictures. */
  image_url?: string | null
}

/** The tinted ground on which a picture lies. */
export const pictureFrame = ({ name }: PicturedProduct) => ({
  className: "pic pk",
  style: { "--h": productHue(name) },
})

/** A product's photo, or the drawing that stands in for it. */
export const ProductPicture = ({
  product: { name, image_url },
  kind,
  width,
}: {
  product: PicturedProduct
  kind?: ProductKind
  /** Of the drawing. */
  width?: number
}) => (
  <ProductImage
    url={resolveImageSrc(image_url)}
    alt={name}
    className="size-full min-h-0 object-contain!"
    fallback={<ProductDrawing name={name} kind={kind} width={width} />}
  />
)
