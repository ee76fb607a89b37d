import type { Readable } from "node:stream"
import { type Right, requireRight } from "../../identity/rights.ts"
import { assertConvertible } from "./request-values.ts"

/** Who may call a route; a function decides from the request where the right depends on what is asked for. */
export type Access = "public" | Right | ((request: RouteRequest) => Right | Promise<Right>)

/** What a route reads of its request: everything outside is unknown until the route has parsed it. */
export interface RouteRequest {
  params: Record<string, string>
  query: Record<string, unknown>
  body: Record<string, unknown>
  /** The network address of the caller. */
  address: string
  /** The site of the web page that asks. Our windows have one too, scripts have none. */
  origin?: string | undefined
  /** A body of bytes, still unread: nothing of it is taken in for a caller who is refused. */
  upload?: Readable
}

export interface Route {
  access: Access
  /** The status of a success; 200 unless the route creates something. */
  status?: 200 | 201
  /** Answers the payload of the reply or a `FileReply`, or throws a `BusinessError`. */
  run: (request: RouteRequest) => unknown
}

/** The answer of a route that did its work and has something to point out: the warnings travel beside the payload. */
export class WithWarnings {
  readonly payload: unknown
  readonly warnings: object

  constructor(payload: unknown, warnings: object) {
    this.payload = payload
    this.warnings = warnings
  }
}

/** Does a route's work for a caller who may ask for it. */
export async function runRoute(route: Route, request: RouteRequest): Promise<unknown> {
  assertConvertible(request.body)
  const right = typeof route.access === "function" ? await route.access(request) : route.access
  if (right !== "public") await requireRight(right)
  return route.run(request)
}

type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE"

/** One resource: its path prefix and its routes. A route that does not say who may call it does not compile. */
export interface Resource {
  prefix: `/${string}`
  routes: Record<`${Method} /${string}`, Route>
}

export const resource = (prefix: Resource["prefix"], routes: Resource["routes"]): Resource => ({
  prefix,
  routes,
})

/** The routes with their whole paths, in the order in which a request meets them. */
export const listRoutes = (resources: readonly Resource[]) =>
  resources.flatMap(({ prefix, routes }) =>
    Object.entries(routes).map(([signature, route]) => {
      const [method, path] = signature.split(" ") as [Method, string]
      return { method, path: `${prefix}${path}`.replace(/\/+/g, "/").replace(/(.)\/$/, "$1"), route }
    }),
  )
