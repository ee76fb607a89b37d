import type { ProfilePayload } from "../../common/access/profile.ts"
import { BusinessError, forbidden } from "../../common/business-error.ts"
import { isPrivilegedUser } from "../identity/acting-user.ts"
import { getToken } from "../identity/stored-session.ts"
import { lanFetch } from "../service-access/lan/lan-client.ts"
import { isRemoteMode } from "../service-access/machine/machine-settings.ts"

/** No other server checks what this machine does by itself. It only says who is signed in here. */
async function checkRemoteUser(right: "owner" | "signed-in"): Promise<void> {
  if (!isRemoteMode()) return
  if (!getToken()) throw new BusinessError("No autorizado", { status: 401 })
  if (right === "signed-in") return
  const { success, payload, error } = await lanFetch("GET", "/auth/profile")
  if (success === false) throw new BusinessError(error || "Error al obtener el perfil")
  const { user_profile } = (payload ?? {}) as Partial<ProfilePayload>
  if (!user_profile || !isPrivilegedUser(user_profile)) throw forbidden()
}

/** Answers a channel whose work never reaches the server, with the same right in every mode. */
export const guarded = <Values extends unknown[], Reply>(
  access: "owner" | "signed-in",
  run: (...values: Values) => Promise<Reply>,
) => ({
  access,
  run: async (values: Values) => {
    await checkRemoteUser(access)
    return run(...values)
  },
})
