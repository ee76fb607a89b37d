/*
 * Fetches the fiscal catalogues and the municipalities, and treats what has arrived as never
 * stale. Searching and looking up by id use the same endpoint and the same first key part, but the
 * second part is a string for a search and an object for an id, so their results don't mix in the
 * cache.
 */
import { keepPreviousData, useQuery } from "@tanstack/react-query"
import type { FiscalCatalogues, Municipality } from "../../../common/access/fiscal-catalogues.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useElectronicBilling } from "../../shell/profile/company-features.ts"

const MUNICIPALITIES = "/fe/catalogs/municipalities"

const getFeCatalogs = () => payloadOf(api.get<FiscalCatalogues>("/fe/catalogs"))

const searchMunicipalities = (search: string) =>
  payloadOf(api.get<Municipality[]>(MUNICIPALITIES, { params: { search: search || undefined } }))

/**
 * The endpoint answers with a list even for one id. An empty list becomes null, because a query
 * function must not return undefined.
 */
const getMunicipalityById = async (id: number) =>
  (await payloadOf(api.get<Municipality[]>(MUNICIPALITIES, { params: { id } })))[0] ?? null

const NEVER_CHANGES = { staleTime: Number.POSITIVE_INFINITY, meta: { inSnapshot: false } }

export const useFeCatalogs = () =>
  useQuery({
    ...NEVER_CHANGES,
    queryKey: ["fe-catalogs"],
    queryFn: getFeCatalogs,
    enabled: useElectronicBilling(),
  })

export const useMunicipalitySearch = (search: string) =>
  useQuery({
    ...NEVER_CHANGES,
    queryKey: ["fe-municipalities", search],
    queryFn: () => searchMunicipalities(search),
    placeholderData: keepPreviousData,
  })

export const useMunicipality = (id: number | null) =>
  useQuery({
    ...NEVER_CHANGES,
    queryKey: ["fe-municipalities", { id }],
    queryFn: () => getMunicipalityById(id!),
    enabled: id !== null,
  })
