import { decodeJwt } from "jose"
import { isInService } from "./rights.ts"
import { getToken, setToken } from "./stored-session.ts"
import { type AccessTokenClaims, generateToken, isTokenValid } from "./tokens.ts"

/** On the reply to a change that was made shortly before its session ends. */
export const RENEWED_TOKEN_HEADER = "Renewed-Token"

/**
 * Sessions end at night, and a sale in their last three hours means that the shop is still open. With more hours a sale
 * in the afternoon would be enough to keep a forgotten session open until the next morning.
 */
const LAST_HOURS_MS = 3 * 60 * 60 * 1000

/**
 * A new token for the holder of one that ends soon. Called for changes only: windows read by themselves, and a session
 * that nobody uses has to end at night.
 */
export async function renewToken(token: string): Promise<string | undefined> {
  const { exp = 0, jti, ...holder } = decodeJwt<AccessTokenClaims>(token)
  if (exp * 1000 - Date.now() > LAST_HOURS_MS || !(await isTokenValid(token))) return undefined
  const { user_id, type = "owner" } = holder
  // While the database is away nobody can tell who still works here: a later change renews the token.
  const isStaff = await isInService({ user_id, type }).catch(() => false)
  return isStaff ? generateToken(holder, jti) : undefined
}

/** Puts the renewed token in the place of `token`, unless its holder has signed out meanwhile. */
export function takeRenewed(token: string, renewed: string): void {
  if (getToken() === token) setToken(renewed)
}

/** Renews the session of this machine, after a change that its own windows made here. */
export async function renewOwnSession(): Promise<void> {
  const token = getToken()
  const renewed = token && (await renewToken(token).catch(() => undefined))
  if (renewed) takeRenewed(token, renewed)
}
