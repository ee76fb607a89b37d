import { beforeEach } from "vitest"
import { type CurrentUser, setCurrentUser } from "../../../main/identity/acting-user.ts"
import { setToken } from "../../../main/identity/stored-session.ts"
import { generateToken } from "../../../main/identity/tokens.ts"
import { setAppMode, setServerUrl } from "../../../main/service-access/machine/machine-settings.ts"
import { createApp } from "../../../main/service-access/rest/application.ts"
import { MOUNT_TABLE } from "../../../main/shell/server/mount-table.ts"
import { serveLocally } from "../stand-ins/local-server.ts"

/**
 * Sends the channels of these tests down one road: to the routes in this process, or as a till to a real
 * server on the same database. Needs a data folder. Gives the way to sign somebody in.
 */
export function useRoad(mode: "server" | "client") {
  beforeEach(async () => {
    setAppMode(mode)
    if (mode === "client") setServerUrl(await serveLocally(createApp(MOUNT_TABLE)))
  })
  return async (user: CurrentUser) => {
    setCurrentUser(user)
    if (mode === "client") setToken(await generateToken(user))
  }
}
