import { BusinessError } from "../../../common/business-error.ts"

const WINDOW_MS = 60_000
const MOST_ATTEMPTS = 10

const loginAttempts = new Map<string, { count: number; resetAt: number }>()

/** Lets ten sign-ins of one address pass in a minute, whether they succeed or not; the minute is not extended. */
export function loginRateLimit(address: string): void {
  const now = performance.now()
  const attempts = loginAttempts.get(address)
  if (!attempts || now >= attempts.resetAt) {
    loginAttempts.set(address, { count: 1, resetAt: now + WINDOW_MS })
  } else if (attempts.count < MOST_ATTEMPTS) {
    attempts.count++
  } else {
    throw new BusinessError("Demasiados intentos. Espera un momento.", { status: 429 })
  }
}
