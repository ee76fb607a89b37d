import { useQuery } from "@tanstack/react-query"
import { useMemo } from "react"
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"
import { POS_ITEMS_QUERY } from "../../shell/till-data/till-queries.ts"
import { catalogueOf } from "./catalogue.ts"

const NO_ROWS: PosCatalogItem[] = []

/** The whole catalogue, held in memory; a failed read leaves the last good one in use. */
export function useProducts(searchQuery = "") {
  const catalogue = catalogueOf(useQuery(POS_ITEMS_QUERY).data ?? NO_ROWS)
  const filteredProducts = useMemo(() => catalogue.filter(searchQuery), [catalogue, searchQuery])
  return { catalogue, filteredProducts }
}
