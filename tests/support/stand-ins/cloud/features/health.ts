/*
 * Answers the liveness check with a fixed status, on a public route.
 */
import type { Cloud } from "../cloud.ts"

export default function health(cloud: Cloud) {
  cloud.route("GET /health/live", () => ({ status: "ok" }), { access: "public" })
}
