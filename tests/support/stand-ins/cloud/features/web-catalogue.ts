/*
 * Keeps one business's public name, its two display choices and its cover in memory, and adds them
 * to the company's record when that is read. The name has a check route and a save that refuses
 * reserved and taken names. The cover is uploaded, removed and served apart, under a random name
 * that the record turns into an address.
 */
import { randomUUID } from "node:crypto"
import { z } from "zod"
import type { CompanyRecord } from "../../../../../common/access/business.ts"
import { notFound } from "../../../../../common/business-error.ts"
import { Refusal } from "../../refusal.ts"
import { addFields } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/** The page with its products that a business publishes. */
export default function webCatalogue(cloud: Cloud) {
  const state = {
    slug: "",
    isPublished: false,
    isGrouped: false,
    cover: undefined as { name: string; file: File } | undefined,
    /** The names of other businesses. */
    taken: new Set(["donjose"]),
    /** The names that nobody can have. */
    reserved: new Set(["catalogo"]),
  }
  const managers = { access: "canAccessSettings" } as const

  // Without a name or a cover the record has null in its place.
  addFields<CompanyRecord>(cloud, ["GET /companies"], () => ({
    catalog_slug: state.slug || null,
    catalog_enabled: state.isPublished,
    catalog_group_by_category: state.isGrouped,
    catalog_cover_image_url: state.cover ? `/catalog-covers/${state.cover.name}` : null,
  }))

  cloud.route("GET /companies/catalog/check-slug", ({ query }) => {
    const slug = query.slug ?? ""
    if (state.reserved.has(slug))
      return { valid: false, available: false, reason: "Ese nombre no se puede usar." }
    return { valid: true, available: !state.taken.has(slug) }
  })

  cloud.route(
    "PUT /companies/catalog",
    ({ body }) => {
      const asked = strictly(body, {
        slug: z.string(),
        catalog_enabled: z.boolean(),
        catalog_group_by_category: z.boolean(),
      })
      // NFD parts letters from their accents, and the filter then drops accents, spaces and signs:
      // "Café Ñandú 2" becomes "cafenandu2". The checks below run on this form, so "Catálogo"
      // counts as the reserved "catalogo".
      const slug = asked.slug
        .normalize("NFD")
        .replace(/[^a-z\d]/gi, "")
        .toLowerCase()
      if (state.reserved.has(slug)) throw new Refusal(400, "Ese nombre no se puede usar")
      if (state.taken.has(slug)) throw new Refusal(409, "Ese nombre ya lo usa otro negocio")
      // The name may be missing as long as nothing is published.
      if (asked.catalog_enabled && !slug) throw new Refusal(400, "Falta el nombre del catálogo")
      // Reached only when no check threw, so a refused save changes nothing.
      Object.assign(state, {
        slug,
        isPublished: asked.catalog_enabled,
        isGrouped: asked.catalog_group_by_category,
      })
    },
    managers,
  )

  cloud.route(
    "POST /companies/catalog/cover",
    async ({ form }) => {
      const file = (await form()).get("image")
      if (!(file instanceof File)) throw new Refusal(400, "Falta la imagen")
      // Each upload gets a new name, so the address changes with the picture and the former one is
      // no longer found.
      state.cover = { name: randomUUID(), file }
    },
    managers,
  )
  cloud.route(
    "DELETE /companies/catalog/cover",
    () => void Object.assign(state, { cover: undefined }),
    managers,
  )

  // An image element sends no token.
  cloud.route(
    "GET /catalog-covers/:name",
    ({ params }) => {
      if (!state.cover || params.name !== state.cover.name) throw notFound("Imagen no encontrada")
      return new Response(state.cover.file)
    },
    { access: "public" },
  )
  return state
}
