/*
 * Offers the branch requests to components as queries and mutations, and decides who may switch.
 * Creating, sharing and unsharing refresh the profile afterwards. Switching goes further: it gets
 * a token, has the bridge store it, clears the persisted cache and reloads the window.
 */
import { useMutation, useQuery } from "@tanstack/react-query"
import { bridge } from "../bridge.ts"
import { toastFailure } from "../forms/alert-failure.ts"
import { clearPersistedQueryCache } from "../http/query-snapshot.ts"
import { refresh } from "../operations/refresh.ts"
import { useIsCloudMode } from "../profile/app-mode.ts"
import { usePermissions } from "../profile/permissions.ts"
import { useProfile } from "../profile/profile.ts"
import {
  cloneProductsToBranch,
  createBranch,
  getBranchShares,
  shareProductsToBranch,
  switchBranch,
  unshareFromBranch,
} from "./branch-service.ts"

interface BranchProducts {
  branchCompanyId: number
  /** Left out for the whole inventory. */
  productIds?: readonly number[]
}

/**
 * All three must hold. While the profile is not there the flag is undefined, which counts as no.
 */
export function useCanSwitchBranch() {
  const isCloud = useIsCloudMode()
  const { isAdmin } = usePermissions()
  const isEnabled = useProfile((profile) => profile.userProfile?.branches_enabled)
  return isCloud && isAdmin && isEnabled === true
}

/** What a branch may do is in the profile. */
const refreshProfile = () => refresh(["profile"])

/**
 * React Query waits for what onSuccess returns, so a promise from the refresh keeps the mutation
 * pending until it settles. The sharing hooks discard it with void and end at once.
 */
export const useCreateBranch = () => useMutation({ mutationFn: createBranch, onSuccess: refreshProfile })

export const useShareProductsToBranch = () =>
  useMutation({
    mutationFn: ({ branchCompanyId, productIds }: BranchProducts) =>
      shareProductsToBranch(branchCompanyId, productIds),
    onSuccess: () => void refreshProfile(),
  })

export const useUnshareFromBranch = () =>
  useMutation({
    mutationFn: ({ branchCompanyId, productId }: { branchCompanyId: number; productId?: number }) =>
      unshareFromBranch(branchCompanyId, productId),
    onSuccess: () => void refreshProfile(),
  })

export const useCloneProductsToBranch = () =>
  useMutation({
    mutationFn: ({ branchCompanyId, productIds }: BranchProducts) =>
      cloneProductsToBranch(branchCompanyId, productIds),
  })

export const branchSharesKey = (branchCompanyId: number | undefined) =>
  ["branch-shares", branchCompanyId] as const

export const useBranchShares = (branchCompanyId: number | undefined, enabled: boolean) =>
  useQuery({
    queryKey: branchSharesKey(branchCompanyId),
    // The id is there whenever enabled lets the query run. A manual refetch() ignores enabled, so
    // don't call it without one.
    queryFn: () => getBranchShares(branchCompanyId!),
    enabled: enabled && branchCompanyId !== undefined,
    meta: { inSnapshot: false },
  })

const SWITCH_FAILED = "No se pudo cambiar de negocio"

/** From the new token on every request is the other business's, and nothing that this window has read holds. */
async function enterBranch(companyId: number) {
  // The order matters: the cache is cleared before the reload, or the new page could start from
  // the former business's data, and both wait until the token is stored.
  const token = (await switchBranch(companyId))?.access_token
  const isStored = token && (await bridge().auth.setToken(token)).success
  // Reached without a token or when storing fails; cache and page are then untouched.
  if (!isStored) throw new Error(SWITCH_FAILED)
  clearPersistedQueryCache()
  window.location.reload()
}

export const useSwitchBranch = () =>
  useMutation({
    mutationFn: enterBranch,
    // Gets failed requests as well as the error thrown above.
    onError: (failure) => toastFailure(failure, SWITCH_FAILED),
  })
