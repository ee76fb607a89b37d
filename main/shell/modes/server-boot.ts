import { setTimeout as wait } from "node:timers/promises"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
import { openDataSource } from "../../database/data-source.ts"
import { initDataSource } from "../../database/init-data-source.ts"
import { findPendingMigrations } from "../../database/migrator.ts"
import { undoCutImport } from "../../integrations/legacy-import/undo-import.ts"
import { readWayBack } from "../../integrations/way-back.ts"
import { startBundledInUse } from "../boot/bundled-postgres.ts"
import { runBoot } from "../boot/run-boot.ts"
import { createBootWindow } from "../windows/main-windows.ts"

/** Who has waited so long is shown what for. */
const PATIENCE_MS = 1500

/**
 * Makes the database of a server ready, at start-up and at the switch to server mode. The caller closes whatever
 * window this leaves open; most mornings there is none, since the database stands as the evening left it.
 *
 * TENDALIX_EXTERNAL_DATABASE=1 says that DATABASE_URL names a database which somebody else provides, as the tests
 * do: it is then only opened and migrated, without looking for PostgreSQL on this machine.
 */
export async function bootServer(): Promise<"ok" | "aborted"> {
  const isExternal = process.env.TENDALIX_EXTERNAL_DATABASE === "1"
  const showSteps = () => runBoot(createBootWindow())
  if (!isExternal && !(await Promise.race([standsAsItWas(), wait(PATIENCE_MS, false)]))) return showSteps()
  try {
    await initDataSource()
    await undoCutImport()
    return "ok"
  } catch (error) {
    // They tell of the failure too, and offer another try.
    if (!isExternal) return showSteps()
    await showErrorBox("La base de datos no está lista", (error as Error).message)
    return "aborted"
  }
}

/** Only looks: the boot's own steps may begin meanwhile, and they tell of whatever fails. */
async function standsAsItWas(): Promise<boolean> {
  if (!process.env.DATABASE_URL) return false
  try {
    await startBundledInUse()
    await openDataSource()
    return (await findPendingMigrations()).length === 0 && !(await readWayBack())
  } catch {
    return false
  }
}
