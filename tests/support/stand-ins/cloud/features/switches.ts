/*
 * Keeps three on/off settings in memory and gives each a read and a write route, while the object
 * it returns lets other features see a change at once.
 */
import { z } from "zod"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/** The settings of the till that only the cloud keeps, by their paths. */
export default function switches(cloud: Cloud) {
  const state = { "credit-payment": true, "third-party-loan": false, "show-daily-quota-bar": false }
  for (const name of Object.keys(state) as (keyof typeof state)[]) {
    cloud.route(`GET /app-settings/${name}`, () => ({ enabled: state[name] }))
    cloud.route(
      `PUT /app-settings/${name}`,
      ({ body }) => {
        // A body that is refused throws before this assignment.
        state[name] = strictly(body, { enabled: z.boolean() }).enabled
        return { enabled: state[name] }
      },
      { access: "canAccessSettings" },
    )
  }
  return state
}
