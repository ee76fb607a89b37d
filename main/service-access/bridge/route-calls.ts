import type { Requests } from "../../../bridge/contract.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { getCurrentUserOrNull, runWithHttpUser } from "../../identity/acting-user.ts"
import { type LanResult, lanOrLocal } from "../lan/lan-client.ts"
import type { HttpMethod } from "../lan/lan-request.ts"
import { type Resource, runRoute } from "../rest/resource.ts"
import { handle } from "./channels.ts"

interface Asked {
  params?: Record<string, number>
  /** What is absent is not sent. */
  query?: Record<string, string | number | boolean | null | undefined>
  body?: object
}

/** One request of a channel: what a till sends to its server, and what a server does with it in this process. */
export interface RouteCall {
  method: HttpMethod
  path: string
  body: object | undefined
  runHere: () => Promise<unknown>
}

/** A till and a server use the same route, so both check the same rights and accept the same values. */
export function routeCall(
  { prefix, routes }: Resource,
  signature: keyof Resource["routes"],
  { params = {}, query = {}, body }: Asked = {},
): RouteCall {
  const [method, pattern] = signature.split(" ") as [HttpMethod, string]
  const asText = (values: object) =>
    Object.fromEntries(
      Object.entries(values).flatMap(([name, value]) =>
        value === undefined || value === null ? [] : [[name, String(value)]],
      ),
    )
  const request = { params: asText(params), query: asText(query), body: { ...body }, address: "local" }
  // Numbers only: nothing that a window sends can lead to another path.
  const filled = pattern.replace(/:(\w+)/g, (_, name) => String(Number(params[name])))
  const search = new URLSearchParams(request.query).toString()
  const path = `${prefix}${filled === "/" ? "" : filled}${search && `?${search}`}`
  // The user of this moment: somebody else may sign in before the work is done.
  const caller = getCurrentUserOrNull()
  const run = () => runRoute(routes[signature]!, request)
  return { method, path, body, runHere: () => (caller ? runWithHttpUser(caller, run) : run()) }
}

/** Takes the road of the operation mode; a failure is logged under its channel. */
export async function ask<Payload>(channel: string, call: RouteCall): Promise<LanResult<Payload>> {
  const result = await lanOrLocal(call.method, call.path, call.body, call.runHere)
  if (!result.success) console.error(`[${channel}]`, result.error)
  return result as LanResult<Payload>
}

/** For channels that answer the payload itself and fail the window's request otherwise. */
export async function askOrThrow<Payload>(channel: string, call: RouteCall): Promise<Payload> {
  const { success, payload, error, code } = await ask<Payload>(channel, call)
  if (!success) throw new BusinessError(error || "El servidor no pudo completar la operación", { code })
  return payload
}

/** A channel that is its route and nothing more. */
export function handleByRoute<Channel extends keyof Requests>(
  channel: Channel,
  callOf: (...values: Parameters<Requests[Channel]>) => RouteCall,
): void {
  handle(channel, {
    access: "by-route",
    run: (values) => askOrThrow<Awaited<ReturnType<Requests[Channel]>>>(channel, callOf(...values)),
  })
}
