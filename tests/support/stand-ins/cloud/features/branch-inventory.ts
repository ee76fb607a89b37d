/*
 * Narrows the product reads to what the asking business has, and lets the owner copy or share the
 * main business's products into a branch. `fieldsIn` judges each product from `madeIn`, `copied`
 * and `shares`, which the routes fill, so a change shows at the next read. Branch ids are checked
 * against the rows of the branches feature, whose `sharing` set is kept in step by `setShares`.
 */
import { z } from "zod"
import type {
  BranchShare,
  CloneProductsResult,
  ShareProductsResult,
} from "../../../../../common/access/branches.ts"
import { notFound } from "../../../../../common/business-error.ts"
import type { NormalizedProduct } from "../../../../../common/catalogue/products.ts"
import type { Cloud } from "../cloud.ts"
import { type CloudRequest, MAIN_COMPANY, strictly } from "../request.ts"
import branches from "./branches.ts"

const products = { productIds: z.array(z.int()).nonempty().optional() }

/** Which products each business sees. They are rows of the one database, so a branch's copy is the same row. */
export default function branchInventory(cloud: Cloud) {
  const { rows, sharing } = cloud.feature(branches)
  const state = {
    /** By product, the branch that made it; every other is the main business's. */
    madeIn: new Map<number, number>(),
    /** By branch, the products that were copied into it. */
    copied: new Map<number, Set<number>>(),
    shares: new Map<number, BranchShare[]>(),
  }
  let lastShare = 0

  /** How a business has a product, or nothing where it hasn't. */
  function fieldsIn(companyId: number, id: number) {
    // The order decides the mark: a business's own product has none, and a copy wins over a share,
    // so a product both copied into and shared with branch 2 reads as `is_clone`.
    if ((state.madeIn.get(id) ?? MAIN_COMPANY) === companyId) return {}
    if (state.copied.get(companyId)?.has(id)) return { is_clone: true }
    const isShared = state.shares
      .get(companyId)
      ?.some(({ product_id }) => product_id === null || product_id === id)
    // Without the second test, a share of the whole stock would also show what other branches
    // made.
    if (isShared && !state.madeIn.has(id)) return { is_shared: true }
  }

  for (const signature of ["GET /inventory", "GET /pos-data/items"] as const) {
    cloud.around<{ id: number }[]>(signature, async ({ companyId }, next) =>
      (await next()).flatMap((product) => {
        const fields = fieldsIn(companyId, product.id)
        return fields ? [{ ...product, ...fields }] : []
      }),
    )
  }
  cloud.around<{ id: number }>("GET /inventory/:id", async ({ companyId, params }, next) => {
    // Decided before `next`, so a product this business hasn't got ends in the 404 without being
    // read.
    const fields = fieldsIn(companyId, Number(params.id))
    if (!fields) throw notFound("Producto no encontrado")
    return { ...(await next()), ...fields }
  })
  cloud.around<{ id: number }>("POST /inventory", async ({ companyId }, next) => {
    const product = await next()
    // The id exists only once `next` has answered. The main business needs no entry, as a missing
    // one already counts as its own.
    if (companyId !== MAIN_COMPANY) state.madeIn.set(product.id, companyId)
    return product
  })

  function branchOf({ params }: CloudRequest) {
    const id = Number(params.companyId)
    if (!rows.some(({ companyId }) => companyId === id)) throw notFound("Sucursal no encontrada")
    return id
  }
  const chosenProducts = async ({ ask }: CloudRequest, productIds?: number[]) =>
    (await ask<NormalizedProduct[]>("GET /inventory")).filter(
      ({ id }) => !state.madeIn.has(id) && (!productIds || productIds.includes(id)),
    )
  // Changes to a branch's shares go through here, so that it is in `sharing` exactly while it has
  // at least one.
  function setShares(branch: number, shares: BranchShare[]) {
    state.shares.set(branch, shares)
    if (shares.length) sharing.add(branch)
    else sharing.delete(branch)
  }
  const owners = { access: "owner" } as const

  cloud.route(
    "POST /branches/:companyId/clone-products",
    async (request): Promise<CloneProductsResult> => {
      const { productIds } = strictly(request.body, products)
      const branch = branchOf(request)
      const copies = state.copied.get(branch) ?? new Set()
      state.copied.set(branch, copies)
      const result: CloneProductsResult = { created: 0, skipped: [] }
      for (const { id, name, product_type } of await chosenProducts(request, productIds)) {
        // A combo is refused even when never copied. With two plain products and one combo, the
        // first call creates 2 and skips 1; the same call again creates 0 and skips 3.
        const reason = product_type === "COMBO" ? "combo" : copies.has(id) && "name"
        if (reason) result.skipped.push({ name, reason })
        else {
          copies.add(id)
          result.created++
        }
      }
      return result
    },
    owners,
  )

  cloud.route(
    "POST /branches/:companyId/share-products",
    async (request): Promise<ShareProductsResult> => {
      const { productIds } = strictly(request.body, products)
      const branch = branchOf(request)
      const shared = await chosenProducts(request, productIds)
      // One row with null covers the whole main stock, products added later included, while the
      // answer's `shared` counts just those found now.
      const ids = productIds ? shared.map(({ id }) => id) : [null]
      const added = ids.map((product_id) => ({ id: ++lastShare, product_id }))
      setShares(branch, [...(state.shares.get(branch) ?? []), ...added])
      return { mode: productIds ? "selected" : "all", shared: shared.length }
    },
    owners,
  )

  cloud.route(
    "GET /branches/:companyId/shares",
    (request) => state.shares.get(branchOf(request)) ?? [],
    owners,
  )

  cloud.route(
    "DELETE /branches/:companyId/shares",
    (request) => {
      const { productId } = strictly(request.body, { productId: z.int().optional() })
      const branch = branchOf(request)
      // No `productId` drops every share. With rows for null, 5 and 7, removing 5 leaves null and
      // 7, so 5 still shows through the null row.
      const kept = (state.shares.get(branch) ?? []).filter(
        ({ product_id }) => productId !== undefined && product_id !== productId,
      )
      setShares(branch, kept)
    },
    owners,
  )
  return state
}
