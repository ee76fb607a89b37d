import type { PermissionKey } from "../../common/permission-keys.ts"

/** A list of keys admits whoever holds any one of them; owners pass every check. */
export type Right = "signed-in" | "owner" | PermissionKey | readonly PermissionKey[]

/** Who may call a route; a function decides from the request where the right depends on what is asked for. */
export type Access = "public" | Right | ((request: RouteRequest) => Right)

/** What a route reads of its request: everything outside is unknown until the route has parsed it. */
export interface RouteRequest {
  params: Record<string, string>
  query: Record<string, unknown>
  body: Record<string, unknown>
}

export interface Route {
  access: Access
  /** The status of a success; 200 unless the route creates something. */
  status?: 200 | 201
  run: (request: RouteRequest) => unknown
}

type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE"

/** One resource: its path prefix and its routes. A route that does not say who may call it does not compile. */
export interface Resource {
  prefix: `/${string}`
  routes: Partial<Record<`${Method} /${string}`, Route>>
}

export const resource = (prefix: Resource["prefix"], routes: Resource["routes"]): Resource => ({
  prefix,
  routes,
})
