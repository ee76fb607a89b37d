import { randomBytes, randomUUID } from "node:crypto"
import { decodeJwt, type JWTPayload, jwtVerify, SignJWT } from "jose"
import { BUSINESS_TZ } from "../../common/business-day.ts"
import type { UserType } from "../../common/enumerations.ts"
import { getTextSetting, setSetting } from "../../platform/storage/settings-store.ts"
import { type CurrentUser, clearCurrentUser, setCurrentUser } from "./acting-user.ts"
import { countPasswordChanges, isSessionOpen } from "./ended-sessions.ts"

/** What a token says of its holder. A token without a type is an owner's. */
export interface AccessTokenClaims {
  user_id: number
  name?: string
  lastname?: string
  type?: UserType
  account?: CurrentUser["account"]
  email?: string
  company_id?: number
  /** Tells the shop's books from any others, wherever its server stands. */
  books?: string
  password_changes?: number
}

const ALGORITHM = "HS256"
const SECRET_SETTING = "jwt_secret"
const USER_TYPES: readonly unknown[] = ["employee", "manager", "owner", "superadmin"] satisfies UserType[]

let secret: Uint8Array | undefined

/**
 * The key that signs this installation's tokens, made at first use. It stays on this machine, where only its user
 * can read it, and never goes into the database, whose tables travel in backups.
 */
export function getJwtSecret(): Uint8Array {
  if (secret) return secret
  const stored = getTextSetting(SECRET_SETTING)
  secret = stored ? Buffer.from(stored, "base64url") : renewJwtSecret()
  return secret
}

/** Makes a new key, which ends every session. */
export function renewJwtSecret(): Uint8Array {
  const renewed = randomBytes(32)
  setSetting(SECRET_SETTING, renewed.toString("base64url"))
  secret = renewed
  return secret
}

const HOUR = 3_600_000
const DAY = 24 * HOUR
const MORNING = "04:00"

/**
 * How long, in milliseconds, a token for such a user lives. A refused token closes every window, open sales
 * included, so tokens end at night when nobody sells: an employee's tonight, but never within half a day; an
 * owner's six nights later.
 */
export function tokenTtlForType(type: UserType, now = Date.now()): number {
  const earliest = Temporal.Instant.fromEpochMilliseconds(now + 12 * HOUR).toZonedDateTimeISO(BUSINESS_TZ)
  const sameDay = earliest.withPlainTime(MORNING)
  const night = Temporal.ZonedDateTime.compare(sameDay, earliest) < 0 ? sameDay.add({ days: 1 }) : sameDay
  return night.epochMilliseconds - now + (type === "employee" ? 0 : 6 * DAY)
}

/** A token that replaces another one names the same `session`. */
export function generateToken(claims: AccessTokenClaims, session: string = randomUUID()): Promise<string> {
  return new SignJWT({ ...claims, password_changes: countPasswordChanges(claims.user_id) })
    .setProtectedHeader({ alg: ALGORITHM })
    .setJti(session)
    .setExpirationTime(new Date(Date.now() + tokenTtlForType(claims.type ?? "owner")))
    .sign(getJwtSecret())
}

/** What a token says of its holder, unverified: only its server can tell whether it holds. */
export function claimsOf(token: string | null): Partial<AccessTokenClaims & JWTPayload> {
  try {
    return decodeJwt<AccessTokenClaims>(token ?? "")
  } catch {
    return {}
  }
}

/** By this machine's own clock. */
export const isTokenOver = (token: string | null) =>
  (claimsOf(token).exp ?? Number.POSITIVE_INFINITY) * 1000 < Date.now()

/** The user that a valid token names; null for one that is forged, expired or malformed. */
export async function readUserFromToken(token: string): Promise<CurrentUser | null> {
  const claims = await readClaims(token)
  if (!claims) return null
  const name = claims.name ?? ""
  const lastname = claims.lastname ?? ""
  return {
    user_id: claims.user_id,
    name,
    lastname,
    full_name: [name.trim(), lastname.trim()].filter(Boolean).join(" "),
    type: claims.type || "owner",
    account: claims.account === "employee" ? "employee" : "user",
    session: claims.jti,
  }
}

async function readClaims(token: string): Promise<(AccessTokenClaims & JWTPayload) | null> {
  try {
    const { payload } = await jwtVerify<AccessTokenClaims>(token, getJwtSecret(), { algorithms: [ALGORITHM] })
    const { user_id, type, password_changes = 0 } = payload
    const isKnown = Number.isInteger(user_id) && (!type || USER_TYPES.includes(type))
    return isKnown && isSessionOpen(user_id, password_changes, payload.jti) ? payload : null
  } catch {
    return null
  }
}

export const isTokenValid = async (token: string): Promise<boolean> => (await readClaims(token)) !== null

/** Makes the token's holder the person signed in on this machine, or nobody when the token does not hold. */
export async function setSessionFromToken(token: string): Promise<void> {
  const user = await readUserFromToken(token)
  if (user) setCurrentUser(user)
  else clearCurrentUser()
}
