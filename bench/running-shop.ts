/*
 * Runs the real application for measurements, on a data folder and a port picked for the occasion.
 * Both shop set-ups fill a database from this process and store the settings and tokens with which
 * the application is to start. One then starts it itself and passes on its window, the other only
 * hands out what is needed to start each machine. The data folder travels through process.env,
 * which the whole process shares, so two set-ups must not overlap. Folders are removed at the end,
 * also after a failure.
 */
import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import type { Browser, Page } from "puppeteer-core"
import { signIn } from "../main/access/sign-in/sign-in.ts"
import { closeDataSource } from "../main/database/data-source.ts"
import { setToken } from "../main/identity/stored-session.ts"
import { generateToken, getJwtSecret } from "../main/identity/tokens.ts"
import { setAppMode, setServerUrl } from "../main/service-access/machine/machine-settings.ts"
import { BootOrchestrator } from "../main/shell/boot/boot-orchestrator.ts"
import { stopBundledPostgres } from "../main/shell/boot/bundled-postgres.ts"
import { BrowserDoor } from "../tests/support/drivers/browser-door.ts"
import { findFreePort } from "../tests/support/stand-ins/free-port.ts"
import { withDatabase } from "./database.ts"
import { fillShop, type ShopSize } from "./shop/fill-shop.ts"
import type { Seller } from "./shop/people.ts"
import type { Shop } from "./shop/shop.ts"

/** Starts a command that opens the browser behind `door`, and ends it once `use` is done with that browser. */
export async function withStarted<Result>(
  door: BrowserDoor,
  [command, ...values]: string[],
  env: NodeJS.ProcessEnv,
  use: (browser: Browser) => Promise<Result>,
): Promise<Result> {
  door.forget()
  // Detached makes the child the leader of a process group of its own, which the kill by group
  // below depends on. The values in env come last and so win over inherited ones.
  const child = spawn(command!, values, {
    cwd: join(import.meta.dirname, ".."),
    detached: true,
    stdio: "ignore",
    env: { ...process.env, TENDALIX_BROWSER: door.executable, ENABLE_LAN_DISCOVERY: "false", ...env },
  })
  // Listened for from the start: an exit that happens while the browser is in use would otherwise
  // be missed, and the wait for it below would never end.
  const ended = once(child, "exit")
  let entering = door.enter()
  // Asks again every 10 ms until the door has a browser to offer. A command that exits with a code
  // before that ends the wait with an error instead of leaving it to run forever.
  for (; !entering; entering = door.enter()) {
    if (child.exitCode !== null) throw new Error(`${command} ended before it had a window`)
    await wait(10)
  }
  const browser = await entering
  try {
    return await use(browser)
  } finally {
    // The negative number addresses the whole process group, so that what the command itself
    // started, such as the application behind npm, gets the signal too.
    process.kill(-child.pid!, "SIGTERM")
    await ended
    // The command's own exit does not prove that the browser has gone. Callers delete the
    // profile's folder or start on it again, so its last user must have left.
    while (browser.connected || door.isProfileInUse()) await wait(20)
  }
}

/**
 * Matches any address that contains the route, so "/dashboard" also finds a window at
 * "#/dashboard/settings".
 */
export async function windowOn(browser: Browser, route: string): Promise<Page> {
  return (await browser.waitForTarget((target) => target.url().includes(`#${route}`))).asPage()
}

interface RunningShop {
  shop: Shop
  dashboard: Page
  door: BrowserDoor
}

/** Runs a measurement in the real application: the server of a shop with so many products, its owner signed in. */
export async function withRunningShop(
  products: number,
  measure: (running: RunningShop) => Promise<void>,
  size: { customers?: number; purchases?: number } = {},
) {
  const folder = mkdtempSync(join(tmpdir(), "tendalix-shop-"))
  process.env.TENDALIX_DATA_FOLDER = folder
  try {
    await withDatabase(async () => {
      // The given size is spread last and overrides the zero purchases; tickets stay at none.
      const shop = await fillShop({ products, tickets: 0, today: 0, purchases: 0, ...size })
      // The token is made in this process, so the application must be given the same secret to
      // recognise it.
      const settings = {
        app_mode: "server",
        jwt_secret: Buffer.from(getJwtSecret()).toString("base64url"),
        access_token: await generateToken(shop.owner),
      }
      writeFileSync(join(folder, "settings.json"), JSON.stringify(settings))
      const door = new BrowserDoor(folder, { width: 1920, height: 1080 })
      const env = { TENDALIX_EXTERNAL_DATABASE: "1", HTTP_SERVER_PORT: String(await findFreePort()) }
      await withStarted(door, ["npm", "start"], env, async (browser) => {
        const dashboard = await windowOn(browser, "/dashboard")
        await dashboard.waitForSelector("#root > *")
        await measure({ shop, dashboard, door })
      })
    })
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** One on which nothing runs yet, and how its application is started. */
export interface Machine {
  door: BrowserDoor
  env: NodeJS.ProcessEnv
}

/**
 * A shop in the evening: its server, on the database that comes with the application, and a till. The owner is still
 * signed in on the one, a cashier on the other.
 */
export async function withShopAtRest(
  size: Partial<ShopSize>,
  measure: (machines: { server: Machine; till: Machine }) => Promise<void>,
) {
  const makeFolder = (name: string) => mkdtempSync(join(tmpdir(), `tendalix-${name}-`))
  const [serverFolder, tillFolder] = [makeFolder("server"), makeFolder("till")]
  const port = String(await findFreePort())
  // Both machines share this port: the server listens on it and the till's server address below
  // names it.
  const start = { HTTP_SERVER_PORT: port, TENDALIX_FIND_POSTGRES: "false" }
  const machineIn = (folder: string): Machine => ({
    door: new BrowserDoor(folder, { width: 1920, height: 1080 }),
    env: { ...start, TENDALIX_DATA_FOLDER: folder },
  })
  try {
    Object.assign(process.env, start, { TENDALIX_DATA_FOLDER: serverFolder })
    await new BootOrchestrator(() => {}).start()
    const { owner, cashiers, password } = await fillShop(size)
    const tokenOf = async ({ username }: Seller) => (await signIn({ username, password })).access_token
    // Both sign-ins need the server's database, so they come before the folder changes and
    // Postgres stops.
    const [ownerToken, cashierToken] = [await tokenOf(owner), await tokenOf(cashiers[0]!)]
    setAppMode("server")
    setToken(ownerToken)
    // The setters take no folder. Changing the variable here is what sends the next three settings
    // to the till and leaves the earlier two with the server.
    process.env.TENDALIX_DATA_FOLDER = tillFolder
    setAppMode("client")
    setServerUrl(`http://127.0.0.1:${port}`)
    setToken(cashierToken)
    // Connections are closed before the database under them stops.
    await closeDataSource()
    await stopBundledPostgres()
    // The server's own settings name it.
    delete process.env.DATABASE_URL
    await measure({ server: machineIn(serverFolder), till: machineIn(tillFolder) })
  } finally {
    // Repeated for a set-up that failed before the stop above; the server's folder can only go
    // afterwards.
    await stopBundledPostgres()
    for (const folder of [serverFolder, tillFolder])
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}
