import path from "node:path"
import { writePsqlLauncher } from "../../../platform/bundled-postgres/psql-launcher.ts"
import { type BundledServer, readUsualPort, startServer } from "../../../platform/bundled-postgres/server.ts"
import { prepareServerFolder, serverFolderIn } from "../../../platform/bundled-postgres/server-folder.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { whenConnectionIsRefused } from "../../database/lost-database.ts"
import { readEnvDatabaseUrl, writeEnvFile } from "./env-file.ts"
import { type OsKind, PG_DEFAULTS, type PgLocation } from "./postgres-location.ts"

let running: Promise<BundledServer> | undefined

/** The bundled server is reached without a password through a local socket, which Windows lacks. */
export const canBundlePostgres = (osKind: OsKind) => osKind === "linux" || osKind === "macos"

const namesPort = (address: URL | null, port: number | undefined): address is URL =>
  [PG_DEFAULTS.host, "localhost"].includes(address?.hostname ?? "") && Number(address?.port) === port

/** Whether the shop's data are in the bundled server: it has run before, and no address leads elsewhere. */
export async function isBundledInUse(): Promise<boolean> {
  const port = await readUsualPort(serverFolderIn(getDataFolder()))
  const address = process.env.DATABASE_URL
  return port !== undefined && (!address || namesPort(URL.parse(address), port))
}

async function launch(dataFolder: string, onUnderWay?: () => void): Promise<BundledServer> {
  const folder = await prepareServerFolder(dataFolder)
  const usualPort = await readUsualPort(folder)
  const server = await startServer(folder, { onUnderWay })
  // Another program has taken the port: the stored address moves along with the server.
  const address = URL.parse(readEnvDatabaseUrl(dataFolder) ?? "")
  if (server.port !== usualPort && namesPort(address, usualPort)) {
    address.port = String(server.port)
    writeEnvFile(dataFolder, address.href)
    process.env.DATABASE_URL = address.href
  }
  return server
}

/** Starts this installation's own server, once, and tells where it is as one tells of a native one. */
export async function startBundledPostgres(onUnderWay?: () => void): Promise<PgLocation> {
  const dataFolder = getDataFolder()
  running ??= launch(dataFolder, onUnderWay).catch((error) => {
    running = undefined
    throw error
  })
  const server = await running
  whenConnectionIsRefused(server.revive)
  return {
    psqlBin: writePsqlLauncher(path.join(dataFolder, "bin"), server),
    dockerContainer: null,
    versionMajor: server.versionMajor,
    port: server.port,
    isBundled: true,
  }
}

/** Starts the server where the shop's data are in it. */
export async function startBundledInUse(onUnderWay?: () => void): Promise<void> {
  if (await isBundledInUse()) await startBundledPostgres(onUnderWay)
}

/** Does nothing if the server never started. The data source must be closed first. */
export async function stopBundledPostgres(): Promise<void> {
  const server = await running?.catch(() => undefined)
  running = undefined
  whenConnectionIsRefused(undefined)
  await server?.stop()
}
