import { decodeJwt } from "jose"
import { z } from "zod"
import type { CurrentUser } from "../../../../main/identity/acting-user.ts"
import { type AccessTokenClaims, readUserFromToken } from "../../../../main/identity/tokens.ts"
import { Refusal } from "../refusal.ts"

/** "GET /salons/:id". A parameter named `id` or `…Id` takes digits only, so it never swallows a sibling path. */
export type Signature = `${"GET" | "POST" | "PUT" | "PATCH" | "DELETE"} /${string}`

/** The one company of a new database. */
export const MAIN_COMPANY = 1

export interface Caller {
  user: CurrentUser
  /** The branch that the token names, or the main company. */
  companyId: number
}

export interface CloudRequest extends Caller {
  params: Record<string, string>
  query: Record<string, string>
  /** Empty unless the request carries JSON. */
  body: Record<string, unknown>
  /** The parts of a multipart body. */
  form(): Promise<FormData>
  /** Asks the real server as the same caller, past every feature. Gives the payload, or throws the refusal. */
  ask<Payload>(signature: Signature, body?: unknown): Promise<Payload>
}

export async function callerOf(token: unknown): Promise<Caller | undefined> {
  if (typeof token !== "string") return
  const user = await readUserFromToken(token)
  if (user) return { user, companyId: decodeJwt<AccessTokenClaims>(token).company_id ?? MAIN_COMPANY }
}

/** Gives a function that answers the parameters of a request with that signature, and nothing for any other. */
export function matcherOf(signature: Signature) {
  const pattern = new RegExp(
    `^${signature.replace(/:(\w+)/g, (_, name) => `(?<${name}>${/^id$|Id$/.test(name) ? "\\d+" : "[^/]+"})`)}$`,
  )
  return (what: string): Record<string, string> | undefined => {
    const found = pattern.exec(what)
    return found ? { ...found.groups } : undefined
  }
}

/** A body with these fields and no other: what the product sends by mistake fails here, not at a customer's. */
export function strictly<Shape extends z.ZodRawShape>(body: unknown, shape: Shape) {
  const parsed = z.strictObject(shape).safeParse(body)
  if (!parsed.success) throw new Refusal(400, `Solicitud no válida: ${z.prettifyError(parsed.error)}`)
  return parsed.data
}
