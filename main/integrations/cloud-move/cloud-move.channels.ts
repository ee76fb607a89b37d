import { handle } from "../../service-access/bridge/channels.ts"
import { type EnterCloudSession, migrateToCloud } from "./cloud-move.ts"
import { getCloudMigrationState } from "./move-state.ts"

/** The move asks for an owner itself where there is a shop to send, and answers a refusal like any other failure. */
export function registerCloudMigrationController(enterSession: EnterCloudSession): void {
  handle("config:migrate-to-cloud", {
    access: "public",
    run: ([input]) => migrateToCloud(input, enterSession),
  })
  handle("config:get-cloud-migration-state", { access: "public", run: getCloudMigrationState })
}
