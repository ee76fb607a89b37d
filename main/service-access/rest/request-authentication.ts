import type { Request, RequestHandler } from "express"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { RENEWED_TOKEN_HEADER, renewOwnSession, renewToken } from "../../identity/session-renewal.ts"
import { getToken } from "../../identity/stored-session.ts"
import { readUserFromToken } from "../../identity/tokens.ts"

const extractToken = (request: Request): string | undefined =>
  /^Bearer (\S+)$/.exec(request.headers.authorization ?? "")?.[1]

/** Refuses whoever has no valid token, and binds the token's user to the rest of the request. */
export const authMiddleware =
  (publicPaths: ReadonlySet<string>): RequestHandler =>
  async (request, response, next) => {
    if (publicPaths.has(request.path)) return next()
    const token = extractToken(request)
    const user = token && (await readUserFromToken(token))
    if (!user) {
      response.status(401).json({ success: false, error: "No autorizado" })
      return
    }
    if (request.method !== "GET") {
      // This machine's own windows share its session; a till hears of its new token.
      if (token === getToken()) await renewOwnSession()
      else {
        const renewed = await renewToken(token)
        if (renewed) response.set(RENEWED_TOKEN_HEADER, renewed)
      }
    }
    runWithHttpUser(user, next)
  }
