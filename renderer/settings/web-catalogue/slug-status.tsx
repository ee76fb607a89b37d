/*
 * Tells whether a name can be used for the catalogue, and words that for the field.
 * `useSlugStatus` settles what it can without the service, waits for the typing to rest, and then
 * asks. Its result is one tagged value, which `SlugStatusLine` turns into text.
 */
import { useQuery } from "@tanstack/react-query"
import { Check, TriangleAlert } from "lucide-react"
import { Button } from "../../shell/kit/button.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import { checkCatalogSlug } from "./catalogue-service.ts"

const SLUG_MIN_LENGTH = 3
/**
 * Typing on within this time puts the question off, so a quickly typed name is asked about once.
 */
const TYPING_REST_MS = 400

/**
 * Only the refusals have a `reason`; the form looks for that key to show the line as an error.
 */
type SlugStatus =
  | { is: "idle" | "checking" | "ok" | "current" }
  | { is: "taken" | "invalid"; reason: string }
  | { is: "unchecked"; retry: () => void }

/** Whether the business can have this name. An answer counts only for the name that was asked. */
export function useSlugStatus(slug: string, savedSlug: string): SlugStatus {
  const rested = useDebouncedValue(slug, TYPING_REST_MS)
  // The saved name and names under three characters are never sent.
  const isAsked = slug !== savedSlug && slug.length >= SLUG_MIN_LENGTH
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ["catalog-slug", rested],
    // The signal lets the query abandon a request that nobody waits for any more.
    queryFn: ({ signal }) => checkCatalogSlug(rested, signal),
    enabled: isAsked && rested === slug,
    retry: false,
    staleTime: 0,
    gcTime: 0,
    meta: { inSnapshot: false },
  })
  if (!slug) return { is: "idle" }
  if (slug === savedSlug) return { is: "current" }
  if (!isAsked) return { is: "invalid", reason: "Demasiado corto." }
  // Has to come before the error and the data are read: until `rested` catches up with `slug`,
  // both belong to the earlier name.
  if (rested !== slug || isFetching) return { is: "checking" }
  if (error) return { is: "unchecked", retry: refetch }
  // Neither an error nor an answer, as when the query is paused.
  if (!data) return { is: "checking" }
  if (!data.valid) return { is: "invalid", reason: data.reason || "Nombre inválido." }
  if (!data.available) return { is: "taken", reason: data.reason || "Ya está en uso." }
  return { is: "ok" }
}

/** Says it under the field, in a line that is always there. */
export function SlugStatusLine({ status }: { status: SlugStatus }) {
  switch (status.is) {
    case "checking":
      return (
        <>
          <Spinner /> Comprobando disponibilidad…
        </>
      )
    case "ok":
      return (
        <b className="is-good">
          <Check aria-hidden /> Disponible
        </b>
      )
    case "current":
      return (
        <>
          <Check aria-hidden /> Este es tu nombre actual
        </>
      )
    case "idle":
      return "Usa solo letras y números, sin espacios ni símbolos."
    case "unchecked":
      return (
        <>
          No se pudo comprobar el nombre.
          <Button variant="link" onClick={status.retry}>
            Reintentar
          </Button>
        </>
      )
    // Left are "taken" and "invalid". A new status without a `reason` would fail the type check
    // here.
    default:
      return (
        <b className="is-bad">
          <TriangleAlert aria-hidden /> {status.reason}
        </b>
      )
  }
}
