import type { FirstOwner, LocalProfileReply, LocalSignInReply } from "../../../common/access/entry.ts"
import type { ProfilePayload } from "../../../common/access/profile.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { generateToken, readUserFromToken } from "../../identity/tokens.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { lanFetch } from "../../service-access/lan/lan-client.ts"
import { getAppMode, isRemoteMode, setAppMode } from "../../service-access/machine/machine-settings.ts"
import { describeFailure } from "../../service-access/rest/failure-reply.ts"
import { readCompany } from "../business/company.ts"
import { createFirstOwner, normalizeEmail } from "./first-owner.ts"
import { loginRateLimit } from "./login-rate-limit.ts"
import { readProfile } from "./profile.ts"
import { authenticate } from "./sign-in.ts"

const refuse = (error: string, message: string) => ({ success: false, error, message }) as const

/** Unexpected failures go to the log as well: these replies carry their text and nothing else. */
function reportFailure(title: string, code: string, error: unknown, fallback = "Error desconocido") {
  console.error(title, error)
  return refuse(code, error instanceof Error && error.message ? describeFailure(error).reply.error : fallback)
}

const fullName = ({ name, lastname }: { name: string; lastname: string }) => `${name} ${lastname}`.trim()

async function createOwner(owner: FirstOwner): Promise<LocalSignInReply> {
  try {
    const { userId, companyId } = await createFirstOwner(owner)
    const { name, lastname, email } = owner
    const access_token = await generateToken({
      user_id: userId,
      name: fullName(owner),
      email: normalizeEmail(email),
      company_id: companyId,
    })
    if (!getAppMode()) setAppMode("server")
    return { success: true, payload: { user: { name, lastname, type: "owner", email }, access_token } }
  } catch (error) {
    if (error instanceof BusinessError && error.code) return refuse(error.code, error.message)
    return reportFailure("Error creando owner offline:", "CREATE_ERROR", error)
  }
}

async function login(identifier: string, password: string): Promise<LocalSignInReply> {
  try {
    loginRateLimit("this machine")
    const { id, account, ...user } = await authenticate(identifier, password)
    const access_token = await generateToken({
      user_id: id,
      name: fullName(user),
      email: user.email,
      company_id: (await readCompany())?.id,
      type: user.type,
      account,
    })
    return { success: true, payload: { user, access_token } }
  } catch (error) {
    if (error instanceof BusinessError) return refuse("LOGIN_REFUSED", error.message)
    return reportFailure("Error en login offline:", "LOGIN_ERROR", error)
  }
}

/** The token of another server can only be judged there. */
async function getRemoteProfile(): Promise<LocalProfileReply> {
  const { success, payload, error } = await lanFetch("GET", "/auth/profile")
  if (success !== false) return { success: true, payload: payload as ProfilePayload }
  console.error("[offline:get-profile]", error)
  return refuse("PROFILE_ERROR", error || "Error al obtener el perfil")
}

async function getProfile(token: string): Promise<LocalProfileReply> {
  if (!token) {
    console.error("[offline:get-profile] No se recibió token")
    return refuse("NO_TOKEN", "No se recibió token de autenticación")
  }
  if (isRemoteMode()) return getRemoteProfile()
  const user = await readUserFromToken(token)
  if (!user) {
    console.error("[offline:get-profile] Token inválido:")
    return refuse("INVALID_TOKEN", "Token inválido o expirado")
  }
  try {
    return { success: true, payload: await readProfile(user) }
  } catch (error) {
    if (error instanceof BusinessError) {
      console.error(`[offline:get-profile] ${error.message}. ID:`, user.user_id)
      return refuse("USER_NOT_FOUND", error.message)
    }
    return reportFailure(
      "[offline:get-profile] Error obteniendo perfil offline:",
      "PROFILE_ERROR",
      error,
      "Error al obtener el perfil",
    )
  }
}

/** The first-run setup, and an older way to sign in on this machine. */
export function registerLocalAuthController() {
  handle("offline:create-owner", { access: "public", run: ([owner]) => createOwner(owner) })
  handle("offline:login", {
    access: "public",
    run: ([{ username, password }]) => login(username, password),
  })
  handle("offline:get-profile", { access: "public", run: ([token]) => getProfile(token) })
}
