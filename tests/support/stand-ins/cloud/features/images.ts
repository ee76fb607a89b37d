/*
 * Takes in product photos, keeps them in memory and serves them by name. An upload or removal
 * changes `stored`, and saving a product changes `borrowing`. Product reads combine the two to
 * tell which photo to show, and its address leads back to the public image route.
 */
import { randomUUID } from "node:crypto"
import { invalidInput, notFound } from "../../../../../common/business-error.ts"
import type { NormalizedProduct } from "../../../../../common/catalogue/products.ts"
import { addFields, onProductSaved, PRODUCT_READS } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"

const TYPES = ["image/jpeg", "image/png", "image/webp"]
const CHANGES_PRODUCTS = { access: "canAccessInventory" } as const

/** The photos of products. */
export default function images(cloud: Cloud) {
  const state = {
    settings: { enabled: true, max_size_mb: 2 },
    /** By product. Each upload has a new name, or a window would go on showing the last one. */
    stored: new Map<number, { name: string; file: Blob }>(),
    /** The presentations that show their base's photo. */
    borrowing: new Set<number>(),
  }

  cloud.route("GET /inventory/image-settings", () => state.settings)

  cloud.route(
    "POST /inventory/:id/image",
    async ({ params, form, ask }) => {
      // Asking for the product first makes an unknown one fail before the form is read.
      const { id } = await ask<NormalizedProduct>(`GET /inventory/${params.id}`)
      const file = (await form()).get("image")
      // A missing field gives null and a plain text field a string, so the class is tested before
      // the type.
      if (!(file instanceof File && TYPES.includes(file.type))) throw invalidInput("La imagen no es válida")
      // With the setting at 2 the limit is 2,097,152 bytes, and a file of just that size still
      // passes.
      if (file.size > state.settings.max_size_mb * 2 ** 20)
        throw invalidInput("La imagen es demasiado grande")
      state.stored.set(id, { name: randomUUID(), file })
    },
    CHANGES_PRODUCTS,
  )

  cloud.route(
    "POST /inventory/:id/image/remove",
    ({ params }) => void state.stored.delete(Number(params.id)),
    CHANGES_PRODUCTS,
  )

  // An image element sends no token.
  cloud.route(
    "GET /images/:name",
    ({ params }) => {
      const image = state.stored.values().find(({ name }) => name === params.name)
      if (!image) throw notFound("Imagen no encontrada")
      return new Response(image.file)
    },
    { access: "public" },
  )

  onProductSaved(cloud, (id, { use_parent_image }) => {
    // Compared with both values because a save may leave the field out, which must change nothing.
    if (use_parent_image === true) state.borrowing.add(id)
    if (use_parent_image === false) state.borrowing.delete(id)
  })

  addFields<NormalizedProduct>(cloud, [...PRODUCT_READS, "GET /pos-data/items"], ({ id, parent_id }) => {
    const use_parent_image = state.borrowing.has(id)
    // A borrowing presentation shows its base's photo or none, even if it has one of its own. If 8
    // borrows from 5 and only 5 has a photo, 8 reads with a null `image` and the `image_url` of 5.
    const shown = state.stored.get(use_parent_image && parent_id ? parent_id : id)
    return {
      use_parent_image,
      image: state.stored.get(id)?.name ?? null,
      image_url: shown ? `/images/${shown.name}` : null,
    }
  })
  return state
}
