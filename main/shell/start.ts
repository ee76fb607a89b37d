import { sql } from "kysely"
import packageFile from "../../package.json" with { type: "json" }
import { stopBrowser } from "../../platform/browser.ts"
import { getDataFolder } from "../../platform/data-folder.ts"
import { getToken } from "../access/stored-session.ts"
import { closeDataSource, openDataSource } from "../database/data-source.ts"
import { handle } from "../service-access/channels.ts"
import { openAppWindow } from "./app-windows.ts"
import { registerDialogController } from "./dialog.channels.ts"
import {
  registerConfigController,
  registerThemeController,
  registerUserPrefsController,
} from "./machine-settings.channels.ts"

/** What is set already holds: first the environment, then this folder's file, then that of the data folder. */
function loadSettingsFiles() {
  for (const folder of [".", getDataFolder()]) {
    try {
      process.loadEnvFile(`${folder}/.env`)
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error
    }
  }
}

async function checkDatabase() {
  const { rows } = await sql<{ server_version: string }>`show server_version`.execute(await openDataSource())
  return { success: true, message: `PostgreSQL ${rows[0]?.server_version.split(" ")[0]}` }
}

function registerAllControllers() {
  handle("auth:get-token", { access: "public", run: getToken })
  registerDialogController()
  registerConfigController()
  registerThemeController()
  registerUserPrefsController()
  handle("app:get-version", { access: "public", run: () => packageFile.version })
  handle("boot:start", { access: "public", run: checkDatabase })
}

async function quit() {
  await Promise.allSettled([stopBrowser(), closeDataSource()])
  process.exit()
}

export function start() {
  loadSettingsFiles()
  registerAllControllers()
  openAppWindow("/", { width: 620, height: 420, resizable: false }).once("closed", quit)
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, quit)
}
