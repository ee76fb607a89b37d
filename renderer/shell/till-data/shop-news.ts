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
 * The versions that this window shows, or newer ones. Before the first look none are known, so it reads everything once
 * more.
 */
const known: ShopVersions = {}

/**
 * The versions that are being read. A read may take longer than the time between two looks, and must not begin anew.
 */
const awaited: ShopVersions = {}

/** Nothing from the cloud service and from older servers, which don't know the question. */
async function askVersions(parts: readonly Part[]): Promise<ShopVersions | undefined> {
  if (isCloudService()) return
  const options = { params: { parts: parts.join() }, signal: AbortSignal.timeout(ANSWER_WITHIN_MS) }
  return payloadOf(api.get<ShopVersions>("/pos-data/versions", options)).catch((failure) => {
    if (failure instanceof ApiError && failure.status === 404) return undefined
    throw failure
  })
}

/** After a sale at another till only the stock has changed: it is put into the rows that this till has. */
async function readStock(version: string | undefined) {
  const { queryKey } = POS_ITEMS_QUERY
  const shown = queryClient.getQueryCache().find<PosCatalogItem[]>({ queryKey, type: "active" })
  const rows = shown?.state.data
  // While a sale of this till is on its way, its goods are off the rows already: its answer reads the whole list.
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
    // The catalogue is read with its stock.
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

/** Reads what others have changed, when a dialog opens or a scanned code is unknown. Nothing waits for it. */
export function catchUpWithShop(...parts: Part[]): void {
  lookForNews(parts).catch((failure) => {
    // The screen tells if its read failed, and the next look tries again.
    console.warn("No se pudo ver qué cambió en el negocio:", failure)
  })
}

/** Within a minute the window shows what other machines have changed, though it keeps the focus all day. */
export function useShopNews() {
  useEffect(() => {
    const timer = setInterval(catchUpWithShop, LOOK_EVERY_MS, ...EVERYTHING)
    return () => clearInterval(timer)
  }, [])
}
