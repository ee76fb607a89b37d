import { useEffect } from "react"
import { create } from "zustand"
import { type ProfilePayload, resolvePosMode, type UserProfile } from "../../../common/access/profile.ts"
import { ApiError, failureText } from "../http/api-error.ts"
import { onProfileOutdated } from "../http/request.ts"
import { getProfile } from "./sign-in-service.ts"

interface ProfileStore {
  companyProfile: ProfilePayload["company_profile"] | null
  userProfile: UserProfile | null
  /** The first attempt to load has ended, well or badly. */
  loaded: boolean
  error: string | null
  /** Never rejects. */
  fetchProfile: () => Promise<void>
}

const INCOMPLETE = "El perfil del usuario o la empresa no está disponible"
const FAILED = "No se pudo cargar el perfil. Verifique su conexión o contacte al administrador."

const readProfile = async () => {
  const { success, payload } = await getProfile()
  if (!success || !payload?.company_profile || !payload.user_profile) throw new Error(INCOMPLETE)
  return payload
}

/** Which till the back end opens depends on how the business sells. */
const syncPosModeWithMain = (mode: unknown) => {
  window.api?.pos.setMode(resolvePosMode(mode)).catch(() => {})
}

export const useProfileStore = create<ProfileStore>((set) => ({
  companyProfile: null,
  userProfile: null,
  loaded: false,
  error: null,
  fetchProfile: async () => {
    try {
      const { company_profile, user_profile } = await readProfile()
      syncPosModeWithMain(company_profile.primary?.pos_mode)
      set({ companyProfile: company_profile, userProfile: user_profile, loaded: true, error: null })
    } catch (failure) {
      // The client is already signing this window out.
      if (failure instanceof ApiError && failure.status === 401) return
      const said = failure instanceof Error ? failure.message.trim() : ""
      set({ error: said || failureText(failure, FAILED), loaded: true })
    }
  },
}))

onProfileOutdated(() => useProfileStore.getState().fetchProfile())

/** For the top screen of a window: every window has a profile of its own to load. */
export const useLoadProfile = () => {
  useEffect(() => {
    useProfileStore.getState().fetchProfile()
  }, [])
}

export const useBusinessMode = () =>
  useProfileStore((store) => resolvePosMode(store.companyProfile?.primary?.pos_mode))

export const useIsLenderMode = () => useBusinessMode() === "lender"

export const useIsRestaurantMode = () => useBusinessMode() === "restaurant"
