import { useQuery } from "@tanstack/react-query"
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
  registers: ["cash-register-balance"],
}
const EVERYTHING = Object.keys(READS) as Part[]

/**
 * The version of each part that this window has read, such as the catalogue's. It is empty at first, so the first look
 * reads everything.
 */
const known: ShopVersions = {}

/** The versions that are being read now: the next look must not start a slow read again. */
const awaited: ShopVersions = {}

/** Undefined if the server can't tell versions: the cloud service and older servers don't have this route. */
async function askVersions(parts: readonly Part[]): Promise<ShopVersions | undefined> {
  if (isCloudService()) return
  const options = { params: { parts: parts.join() }, signal: AbortSignal.timeout(ANSWER_WITHIN_MS) }
  return payloadOf(api.get<ShopVersions>("/pos-data/versions", options)).catch((failure) => {
    if (failure instanceof ApiError && failure.status === 404) return undefined
    throw failure
  })
}

const findShownItems = () =>
  queryClient.getQueryCache().find<PosCatalogItem[]>({ queryKey: POS_ITEMS_QUERY.queryKey, type: "active" })

/** After a sale only the stock has changed: it is put into the rows that this till has. */
async function readStock(version: string | undefined) {
  const { queryKey } = POS_ITEMS_QUERY
  const shown = findShownItems()
  // A whole list that is on its way may be older than the sale.
  await shown?.promise?.catch(() => {})
  const rows = shown?.state.data
  // The till takes sold goods off these rows before the server answers. An older stock must not overwrite that, and
  // after the answer it is read anyway.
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

/** One after the other: of two at once the later one would find rows that the first has changed. */
let stockRead = Promise.resolve()
const readStockInTurn = (version: string | undefined) => {
  const read = stockRead.then(() => readStock(version))
  stockRead = read.catch(() => {})
  return read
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
    // Reading the catalogue reads the stock as well.
    if (part === "stock") return changed.includes("catalogue") || readStockInTurn(now.stock)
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
    // No message here: a screen shows by itself that its read has failed, and the next look tries again.
    console.warn("No se pudo ver qué cambió en el negocio:", failure)
  })
}

/**
 * A sale, a refund or a purchase of this machine changes the till's stock, and a purchase its costs too. Ten thousand
 * products are read again only for those.
 */
const OWN_CHANGES_QUERY = {
  queryKey: ["pos-stock"] as const,
  queryFn: async () => {
    // Until the first look at everything, no version tells whether the products have changed.
    if (findShownItems()) await lookForNews(known.catalogue ? ["catalogue", "stock"] : ["stock"])
    return null
  },
  initialData: null,
  staleTime: Number.POSITIVE_INFINITY,
  refetchOnWindowFocus: true,
  notifyOnChangeProps: [],
  meta: { inSnapshot: false },
}

/**
 * Within a minute the window shows what other machines have changed, though it keeps the focus all day, and at once what
 * this one has.
 */
export function useShopNews() {
  useQuery(OWN_CHANGES_QUERY)
  useEffect(() => {
    const timer = setInterval(catchUpWithShop, LOOK_EVERY_MS, ...EVERYTHING)
    return () => clearInterval(timer)
  }, [])
}
