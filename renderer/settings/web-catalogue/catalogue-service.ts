import { api, payloadOf } from "../../shell/http/api.ts"
import { ApiError, failureText } from "../../shell/http/api-error.ts"
import { getBaseUrl } from "../../shell/http/base-url.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"

export const COVER_MAX_MB = 6

/** The name as the cloud service will store it: "Don José" is "donjose". */
export const normalizeSlug = (text: string) =>
  text
    .normalize("NFD")
    .toLowerCase()
    .replace(/[^a-z0-9]/g, "")

/** Without a host of their own, the cloud service publishes the catalogues on its. */
const catalogBaseUrl = (): string => import.meta.env.TENDALIX_CATALOG_URL || new URL(getBaseUrl()).origin

export const catalogUrl = (slug: string) => `${catalogBaseUrl().replace(/\/+$/, "")}/catalog/${slug}`

const changed = <Saved>(saved: Saved) => refresh(SETTINGS_QUERY_KEYS.company).then(() => saved)

export const updateCatalogSettings = (change: {
  slug: string
  catalog_enabled: boolean
  catalog_group_by_category: boolean
}) => api.put("/companies/catalog", change).then(changed)

export const checkCatalogSlug = (slug: string, signal: AbortSignal) =>
  payloadOf(
    api.get<{ valid: boolean; available: boolean; reason?: string }>("/companies/catalog/check-slug", {
      params: { slug },
      signal,
    }),
  )

export function uploadCatalogCover(file: File) {
  const form = new FormData()
  form.set("image", file)
  return api.post("/companies/catalog/cover", form).then(changed)
}

export const removeCatalogCover = () => api.delete("/companies/catalog/cover").then(changed)

/** Here the service words `message` for people, and `error` may be a mere label. */
export function extractError(
  failure: unknown,
  fallback = "No se pudo guardar el catálogo. Intenta de nuevo.",
): string {
  const { message, error } = Object(failure instanceof ApiError && failure.reply)
  return failureText({ error: message, message: error }, fallback)
}

/** A picture that is too heavy is often refused on its way, with a text for nobody or with none. */
export function extractCoverError(failure: unknown): string {
  const said = extractError(failure, "No se pudo subir la portada. Intenta de nuevo.")
  const { status } = Object(failure)
  if (status === 413 || /too large|límite|supera/i.test(said))
    return `La imagen pesa demasiado. El peso máximo es ${COVER_MAX_MB} MB.`
  if (status === 503)
    return `No se pudo subir la imagen. Revisa que no supere ${COVER_MAX_MB} MB y tu conexión.`
  return said
}
