import { showErrorBox } from "../../../platform/windows/message-box.ts"
import { initDataSource } from "../../database/init-data-source.ts"
import { undoCutImport } from "../../integrations/legacy-import/undo-import.ts"
import { runBoot } from "../boot/run-boot.ts"
import { createBootWindow } from "../windows/main-windows.ts"

/**
 * Makes the database of a server ready, at start-up and at the switch to server mode. The caller closes whatever
 * window this leaves open.
 *
 * TENDALIX_EXTERNAL_DATABASE=1 says that DATABASE_URL names a database which somebody else provides, as the tests
 * do: it is then only opened and migrated, without looking for PostgreSQL on this machine.
 */
export async function bootServer(): Promise<"ok" | "aborted"> {
  if (process.env.TENDALIX_EXTERNAL_DATABASE !== "1") return runBoot(createBootWindow())
  try {
    await initDataSource()
    await undoCutImport()
    return "ok"
  } catch (error) {
    await showErrorBox("La base de datos no está lista", (error as Error).message)
    return "aborted"
  }
}
