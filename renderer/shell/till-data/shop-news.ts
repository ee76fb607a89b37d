import { useEffect } from "react"
import type { PosCatalogItem, PosStock, ShopVersions } from "../../../common/treasury/till-data.ts"
import { api, payloadOf } from "../http/api.ts"
import { ApiError } from "../http/api-error.ts"
import { isCloudService } from "../http/base-url.ts"
import { queryClient } from "../http/query-client.ts"
import { type Change, refreshThisWindow } from "../operations/refresh.ts"
import { POS_ITEMS_QUERY } from "./till-queries.ts"

const LOOK_EVERY_MS = 50_000
const ANSWER_WITHIN_MS = 10_000

type Part = keyof ShopVersions

const READS: Record<Part, Change> = {
  catalogue: "catalogue",
  stock: POS_ITEMS_QUERY.queryKey,
  customers: "customers",
  banks: ["payment-banks"],
  settings: "settings",
}
const EVERYTHING = Object.keys(READS) as Part[]

/**
 * What this window shows is at least as new as these. There are none before the first look, which so reads
 * everything once more: nobody knows what the shop was like when the window opened.
 */
const known: ShopVersions = {}

/** On its way. Each look that found it again would begin the read anew, and one that takes longer would never end. */
const awaited: ShopVersions = {}

/** The cloud service doesn't know the question, nor does a server that is yet to be updated. */
async function askVersions(parts: readonly Part[]): Promise<ShopVersions | undefined> {
  if (isCloudService()) return
  const options = { params: { parts: parts.join() }, signal: AbortSignal.timeout(ANSWER_WITHIN_MS) }
  return payloadOf(api.get<ShopVersions>("/pos-data/versions", options)).catch((failure) => {
    if (failure instanceof ApiError && failure.status === 404) return undefined
    throw failure
  })
}

/** After each sale somewhere in the shop: the stock alone, put into the rows that the till has. */
async function readStock(version: string | undefined) {
  const { queryKey } = POS_ITEMS_QUERY
  const shown = queryClient.getQueryCache().find<PosCatalogItem[]>({ queryKey, type: "active" })
  const rows = shown?.state.data
  // While a sale of this till is on its way its goods are taken off already, and then the whole list is read.
  const isAtRest = () => shown?.state.fetchStatus === "idle" && shown.state.data === rows
  if (!rows || !isAtRest()) return
  const stocks = await payloadOf(api.get<PosStock[]>("/pos-data/stock"))
  if (!isAtRest()) return
  const byId = new Map(stocks.map((stock) => [stock[0], stock]))
  queryClient.setQueryData<PosCatalogItem[]>(
    queryKey,
    rows.map((row) => {
      const [, stock, parentStock] = byId.get(row.id) ?? []
      if (stock === undefined || (stock === row.stock && parentStock === (row.parent?.stock ?? null)))
        return row
      return { ...row, stock, parent: row.parent && { ...row.parent, stock: parentStock ?? 0 } }
    }),
  )
  known.stock = version
}

/** Reads again what others have changed of these parts of the shop. */
async function lookForNews(parts: readonly Part[]): Promise<void> {
  const now = await askVersions(parts)
  if (!now) {
    const reads = parts.map((part) => READS[part])
    return refreshThisWindow(reads, { cancelRefetch: false })
  }
  const changed = parts.filter((part) => now[part] !== known[part] && now[part] !== awaited[part])
  const read = async (part: Part) => {
    // The products bring their stock.
    if (part === "stock") return changed.includes("catalogue") || readStock(now.stock)
    await refreshThisWindow([READS[part]], { throwOnError: true })
    known[part] = now[part]
    if (part === "catalogue") known.stock = now.stock
  }
  await Promise.all(
    changed.map((part) => {
      awaited[part] = now[part]
      return read(part).finally(() => {
        if (awaited[part] === now[part]) delete awaited[part]
      })
    }),
  )
}

/** For a dialog that opens, and for a code that nobody knows: nothing waits for it. */
export function catchUpWithShop(...parts: Part[]): void {
  lookForNews(parts).catch((failure) => {
    // What shows a read tells of its failure, and the next look makes up for this one.
    console.warn("No se pudo ver qué cambió en el negocio:", failure)
  })
}

/** For a window that keeps the focus all day: within a minute it shows what other machines have changed. */
export function useShopNews() {
  useEffect(() => {
    const timer = setInterval(catchUpWithShop, LOOK_EVERY_MS, ...EVERYTHING)
    return () => clearInterval(timer)
  }, [])
}
