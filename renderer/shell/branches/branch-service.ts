/*
 * Sends the branch requests, one per function, and hands back what payloadOf makes of the answer.
 * Copying and sharing build their body with productsOf, so both ask for everything in the same
 * way. Failures are not caught here.
 */
import type {
  BranchPayload,
  BranchShare,
  CloneProductsResult,
  ShareProductsResult,
} from "../../../common/access/branches.ts"
import { api, payloadOf } from "../http/api.ts"

/**
 * [4, 7] gives { productIds: [4, 7] }, but [] gives {}, which means everything: a caller whose
 * selection has become empty must not call.
 */
const productsOf = (productIds: readonly number[]) => (productIds.length ? { productIds } : {})

export const createBranch = (branch: BranchPayload) => payloadOf(api.post("/branches", branch))

/**
 * The type allows a null payload or one without a token, so check before use.
 */
export const switchBranch = (companyId: number) =>
  payloadOf(api.post<{ access_token?: string } | null>(`/branches/${companyId}/switch`, {}))

/** Without products it is the whole inventory. */
export const cloneProductsToBranch = (branchCompanyId: number, productIds: readonly number[] = []) =>
  payloadOf(
    api.post<CloneProductsResult>(`/branches/${branchCompanyId}/clone-products`, productsOf(productIds)),
  )

/** Without products it is the whole inventory. */
export const shareProductsToBranch = (branchCompanyId: number, productIds: readonly number[] = []) =>
  payloadOf(
    api.post<ShareProductsResult>(`/branches/${branchCompanyId}/share-products`, productsOf(productIds)),
  )

export const getBranchShares = (branchCompanyId: number) =>
  payloadOf(api.get<BranchShare[]>(`/branches/${branchCompanyId}/shares`))

/** Without a product the branch loses everything that was shared with it. */
export const unshareFromBranch = (branchCompanyId: number, productId?: number) =>
  payloadOf(
    api.delete(`/branches/${branchCompanyId}/shares`, {
      body: productId === undefined ? {} : { productId },
    }),
  )
