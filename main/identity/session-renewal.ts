import { decodeJwt } from "jose"
import { isInService } from "./rights.ts"
import { getToken, setToken } from "./stored-session.ts"
import { type AccessTokenClaims, generateToken, isTokenValid } from "./tokens.ts"

/** On the reply to whoever is at work while their session comes to its end. */
export const RENEWED_TOKEN_HEADER = "Renewed-Token"

/**
 * Who sells that late works through the night. With more hours a sale in the afternoon would do, and who forgets to sign
 * out in the evening would still be signed in for whoever opens the shop.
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
  // While the database is away nobody can tell: a later change renews it.
  const isStaff = await isInService({ user_id, type }).catch(() => false)
  return isStaff ? generateToken(holder, jti) : undefined
}

/** Puts a renewed token in the place of its own, unless its holder has signed out meanwhile. */
export function takeRenewed(token: string, renewed: string): void {
  if (getToken() === token) setToken(renewed)
}

/** The same for the person who is signed in on this machine, when the work is done here. */
export async function renewOwnSession(): Promise<void> {
  const token = getToken()
  const renewed = token && (await renewToken(token).catch(() => undefined))
  if (renewed) takeRenewed(token, renewed)
}
