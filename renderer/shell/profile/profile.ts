import { useQuery } from "@tanstack/react-query"
import { useState } from "react"
import { type ProfilePayload, resolvePosMode, type UserProfile } from "../../../common/access/profile.ts"
import { ApiError, failureText } from "../http/api-error.ts"
import { queryClient } from "../http/query-client.ts"
import { getProfile } from "./sign-in-service.ts"

interface Profile {
  companyProfile: ProfilePayload["company_profile"] | null
  userProfile: UserProfile | null
}

const UNKNOWN: Profile = { companyProfile: null, userProfile: null }

const FAILED = "No se pudo cargar el perfil. Verifique su conexión o contacte al administrador."

/** A till that is switched on before its server finds it by itself. */
const ASK_AGAIN_MS = 5000
/** Other machines change the business and its rights too, and none of them can tell this one. */
const LOOK_AGAIN_MS = 60_000

async function readProfile(): Promise<Profile> {
  const { success, payload } = await getProfile()
  if (!success || !payload?.company_profile || !payload.user_profile)
    throw new Error("El perfil del usuario o la empresa no está disponible")
  const { company_profile: companyProfile, user_profile: userProfile } = payload
  // Which till the back end opens depends on how the business sells.
  window.api?.pos.setMode(resolvePosMode(companyProfile.primary?.pos_mode)).catch(() => {})
  return { companyProfile, userProfile }
}

export const PROFILE_QUERY = {
  queryKey: ["profile"] as const,
  queryFn: readProfile,
  retry: false,
  // A right that was taken away must not come back with the next window.
  meta: { inSnapshot: false },
}

/** The business and who is signed in, as this window knows them at this moment. */
export const getKnownProfile = (): Profile => queryClient.getQueryData(PROFILE_QUERY.queryKey) ?? UNKNOWN

/** A part of the profile. The window's top screen reads it, with `useLoadProfile`. */
export function useProfile<Part>(select: (profile: Profile) => Part): Part {
  const { data } = useQuery({ ...PROFILE_QUERY, enabled: false })
  return select(data ?? UNKNOWN)
}

/** For the top screen of a window. */
export function useLoadProfile() {
  const { isFetched, error, refetch } = useQuery({
    ...PROFILE_QUERY,
    refetchInterval: ({ state }) => (state.status === "error" ? ASK_AGAIN_MS : LOOK_AGAIN_MS),
  })
  // While it is read again the query has no error: what was said stays until there is an answer.
  const [problem, setProblem] = useState(error)
  if (error && error !== problem) setProblem(error)
  return { isFetched, problem: problem && textOf(problem), refetch }
}

/** With a 401 the client is already signing this window out. */
const textOf = (problem: Error) =>
  problem instanceof ApiError && problem.status === 401 ? null : failureText(problem, FAILED)

export const useBusinessMode = () =>
  useProfile(({ companyProfile }) => resolvePosMode(companyProfile?.primary?.pos_mode))

export const useIsLenderMode = () => useBusinessMode() === "lender"

export const useIsRestaurantMode = () => useBusinessMode() === "restaurant"
