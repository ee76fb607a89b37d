/*
 * A profile is kept in memory for each product, and a fixed suggestion is offered in place of one
 * written by a model. Saving checks the shape and limits of the body, adds the names of related
 * products and replaces the earlier profile whole. A suggestion is only returned, so it takes
 * effect once it is sent back through the saving route.
 */
import { z } from "zod"
import type {
  AssistantProfile,
  AssistantProfileSuggestion,
} from "../../../../../common/catalogue/assistant-profile.ts"
import type { NormalizedProduct } from "../../../../../common/catalogue/products.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

const texts = z.array(z.string().min(1)).max(20)

/** What the sales agent knows of each product. */
export default function assistantProfiles(cloud: Cloud) {
  const state = {
    stored: new Map<number, AssistantProfile>(),
    suggestion: {
      description: "Contenedor de icopor con dos compartimentos.",
      uses: ["hamburguesa con papas", "domicilio"],
      aliases: ["portacomida"],
      attributes: [{ name: "Material", value: "icopor" }],
    } as AssistantProfileSuggestion,
  }
  // Saving and suggesting both ask for this permission; the reading route below is declared
  // without it.
  const changesProducts = { access: "canAccessInventory" } as const

  // A product without a saved profile yields undefined.
  cloud.route("GET /inventory/:id/assistant-profile", ({ params }) => state.stored.get(Number(params.id)))

  cloud.route(
    "PUT /inventory/:id/assistant-profile",
    async ({ params, body, ask }) => {
      // `related` is split off because it arrives with ids only and is stored with names; the
      // other fields are kept as sent.
      const { related, ...profile } = strictly(body, {
        ...{ description: z.string().max(500), uses: texts, aliases: texts },
        attributes: z
          .array(z.strictObject({ name: z.string().min(1).max(40), value: z.string().min(1).max(120) }))
          .max(15),
        related: z
          .array(
            z.strictObject({
              product_id: z.int(),
              kind: z.enum(["upgrade", "alternative", "complement"]),
            }),
          )
          .max(10),
      })
      const products = await ask<NormalizedProduct[]>("GET /inventory")
      // Each related id must be in the inventory. The name is copied when the profile is saved, so
      // renaming that product later does not change it here.
      const nameOf = (id: number) => products.find((product) => product.id === id)!.name
      const saved = {
        ...profile,
        related: related.map((item) => ({ ...item, name: nameOf(item.product_id) })),
      }
      state.stored.set(Number(params.id), saved)
      return saved
    },
    changesProducts,
  )

  cloud.route(
    "POST /inventory/:id/assistant-profile/suggest",
    ({ body }) => {
      // The body has to be an empty object: a field that the screen might send is refused and not
      // silently ignored.
      strictly(body, {})
      return state.suggestion
    },
    changesProducts,
  )
  return state
}
