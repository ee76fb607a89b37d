import { useProfileStore } from "../shell/profile/profile-store.ts"
import { useUserPref } from "../shell/use-user-pref.ts"

/** How the signed-in user likes a part of the till; kept for that user on this machine. */
export function useTillPref(name: string, fallback: string) {
  const userId = useProfileStore((store) => store.userProfile?.id)
  return useUserPref(userId ? `${name}::${userId}` : null, fallback)
}
