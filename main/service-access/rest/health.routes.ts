import { hostname } from "node:os"
import { getLanIp } from "../machine/lan-address.ts"
import { resource } from "./resource.ts"

/** Answers without a token: tills look for their server with it before anybody has signed in. */
export const health = resource("/health", {
  "GET /": {
    access: "public",
    run: () => ({
      status: "ok",
      timestamp: new Date().toISOString(),
      hostname: hostname(),
      ipv4: getLanIp(),
      platform: process.platform,
    }),
  },
})
