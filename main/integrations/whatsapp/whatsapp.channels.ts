import type { ProfilePayload } from "../../../common/access/profile.ts"
import { BusinessError, forbidden } from "../../../common/business-error.ts"
import { isPrivilegedUser } from "../../identity/acting-user.ts"
import { getToken } from "../../identity/stored-session.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { lanFetch } from "../../service-access/lan/lan-client.ts"
import { isRemoteMode } from "../../service-access/machine/machine-settings.ts"
import { enqueueTicketSend, sendFollowUpMessage, sendTestMessage } from "./outgoing.ts"
import { getWhatsappState } from "./session.ts"
import { connectWhatsapp, logoutWhatsapp } from "./whatsapp-service.ts"

/** The link is this machine's own, so no other server checks these calls. It only says who is signed in here. */
async function checkRemoteUser(right: "owner" | "signed-in"): Promise<void> {
  if (!isRemoteMode()) return
  if (!getToken()) throw new BusinessError("No autorizado", { status: 401 })
  if (right === "signed-in") return
  const { success, payload, error } = await lanFetch("GET", "/auth/profile")
  if (success === false) throw new BusinessError(error || "Error al obtener el perfil")
  const { user_profile } = (payload ?? {}) as Partial<ProfilePayload>
  if (!user_profile || !isPrivilegedUser(user_profile)) throw forbidden()
}

const guarded = <Values extends unknown[], Reply>(
  access: "owner" | "signed-in",
  run: (...values: Values) => Promise<Reply>,
) => ({
  access,
  run: async (values: Values) => {
    await checkRemoteUser(access)
    return run(...values)
  },
})

export function registerWhatsappController(): void {
  handle(
    "whatsapp:get-state",
    guarded("signed-in", async () => getWhatsappState()),
  )
  handle(
    "whatsapp:connect",
    guarded("owner", async () => {
      await connectWhatsapp()
      return { success: true as const }
    }),
  )
  handle(
    "whatsapp:logout",
    guarded("owner", async () => {
      await logoutWhatsapp()
      return { success: true as const }
    }),
  )
  handle(
    "whatsapp:send-test",
    guarded("owner", ({ number }) => sendTestMessage(number)),
  )
  handle(
    "whatsapp:send-follow-up",
    guarded("signed-in", ({ number, text }) => sendFollowUpMessage(number, text)),
  )
  handle("whatsapp:enqueue-ticket", guarded("signed-in", enqueueTicketSend))
}
