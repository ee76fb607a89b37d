import { type ChildProcess, spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import type { Browser, Page } from "puppeteer-core"
import { afterAll, afterEach, beforeAll, expect, inject } from "vitest"
import type { Requests } from "../../../bridge/contract.ts"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { getJwtSecret } from "../../../main/identity/tokens.ts"
import type { Person } from "../fixtures/people.ts"
import { addShopPeople, tokenOf } from "../fixtures/shop-people.ts"
import { PATIENCE_MS } from "../patience.ts"
import type { Cloud } from "../stand-ins/cloud/cloud.ts"
import { findFreePort } from "../stand-ins/free-port.ts"
import { BrowserDoor } from "./browser-door.ts"

/**
 * The real application for the tests of a file: its own process, data folder, port and browser, the built screens.
 * A test fails when one of the pages that it asked for has an uncaught error.
 *
 *   useTestDatabase()
 *   beforeAll(() => addProduct({ name: "Arroz" }))
 *   const shop = useApplication()                                // a server, the owner signed in
 *   const till = useApplication({ server: shop, as: "cajero" })  // a client till of that server
 *
 *   test("…", async () => {
 *     const page = await shop.goTo("/dashboard/inventory")
 *     await page.screenshot({ path: "/tmp/inventory.png" })
 *     await till.ask("pos:open-window", {})
 *     await (await till.window("/pos")).keyboard.type("arroz")
 *     await till.restart()
 *   })
 *
 * A server works on the file's database, so `getDataSource()` and the rows of shop.ts are its own.
 */
export function useApplication(options: ApplicationOptions = {}): Application {
  const application = new Application(options)
  beforeAll(() => application.start())
  // Emptied, so that one error fails one test and not all that follow.
  afterEach(() => expect(application.pageErrors.splice(0)).toEqual([]))
  afterAll(() => application[Symbol.asyncDispose]())
  return application
}

interface ApplicationOptions {
  /**
   * Who is signed in; the owner unless given. The people of shop-people.ts exist with "nobody" too, but not with
   * "new shop".
   */
  as?: Person | "nobody" | "new shop"
  /** Makes it a client till of that server, or of the address that the function gives, such as a proxy's. */
  server?: Application | (() => string)
  /** Makes it a till of that cloud service, without a database; with `mode: "server"`, a shop that could move there. */
  cloud?: Cloud
  /** Null for an installation that has chosen none. "server" unless given; "client" or "cloud" with one of those. */
  mode?: AppMode | null
  /** Runs the boot steps of a machine that has no database yet, instead of working on the file's database. */
  boot?: boolean
  dark?: boolean
  /** Of the screen, which maximised windows fill. */
  width?: number
  height?: number
  /** Added to the environment: DISPLAY shows real windows. */
  env?: Record<string, string>
  /** The command line of the first start. */
  argv?: string[]
}

const ROOT = join(import.meta.dirname, "../../..")
/** A run that is killed leaves no application behind. */
const ENDS_WITH_THE_TEST = `data:text/javascript,
  setInterval(() => { try { process.kill(${process.pid}, 0) } catch { process.exit() } }, 1000).unref()`

// The tokens' secret is made at first use: in a folder of this run, not in that of the person who runs it.
process.env.TENDALIX_DATA_FOLDER ??= mkdtempSync(join(tmpdir(), "tendalix-test-"))

export class Application {
  /** Its data folder. */
  readonly folder = mkdtempSync(join(tmpdir(), "tendalix-app-"))
  /** Where its REST server listens in server mode, the same after a restart. */
  url = ""
  /** All that its back end has written, over all starts. */
  log = ""
  /** The uncaught errors of the pages that were asked for, since the last test. */
  readonly pageErrors: string[] = []
  browser!: Browser
  readonly #options: ApplicationOptions
  readonly #door: BrowserDoor
  readonly #known = new WeakSet<Page>()
  #process: ChildProcess | undefined

  constructor(options: ApplicationOptions) {
    this.#options = options
    const { width = 1366, height = 768 } = options
    this.#door = new BrowserDoor(this.folder, { width, height })
  }

  /** Waits for the window that stays: the dashboard when somebody is signed in. With `boot`, for the first one. */
  async start(argv = this.url ? [] : this.#options.argv): Promise<void> {
    if (!this.url) await this.#install()
    this.#door.forget()
    this.#process = this.run(argv)
    await this.#enter()
  }

  async #enter(): Promise<void> {
    this.browser = await this.#waitFor("its browser", () => this.#door.enter())
    await this.#waitFor("its first window", () =>
      this.routes().find((route) => this.#options.boot || !["/", "/boot"].includes(route)),
    )
  }

  /** Starts a process of this installation and leaves it to itself: a second copy, while one runs. */
  run(argv: string[] = []): ChildProcess {
    const { PATH, LANG, TZ, TMPDIR } = process.env
    const { boot, server, cloud, mode, env } = this.#options
    const hasDatabase = !boot && !server && (!cloud || mode === "server")
    const child = spawn(
      process.execPath,
      ["--import", ENDS_WITH_THE_TEST, join(ROOT, "main/main.ts"), ...argv],
      {
        cwd: this.folder,
        stdio: ["ignore", "pipe", "pipe"],
        env: {
          ...{ PATH, LANG, TZ, TMPDIR, HOME: this.folder },
          TENDALIX_DATA_FOLDER: this.folder,
          TENDALIX_BROWSER: this.#door.executable,
          HTTP_SERVER_PORT: new URL(this.url).port,
          // Shared, since every data folder here is new.
          NODE_COMPILE_CACHE: join(ROOT, "node_modules/.cache/compiled"),
          ENABLE_LAN_DISCOVERY: "false",
          TENDALIX_FIND_POSTGRES: "false",
          ...(cloud && { TENDALIX_CLOUD_API_URL: cloud.url }),
          ...(hasDatabase && { TENDALIX_EXTERNAL_DATABASE: "1", DATABASE_URL: testDatabaseUrl() }),
          ...env,
        },
      },
    )
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding("utf8").on("data", (text) => (this.log += text))
    return child
  }

  /** The routes of its open windows, with their queries. */
  routes = (): string[] => this.#windows().map(({ route }) => route)

  /** The page of the window on a route or below it, once it has drawn something. A query counts when given. */
  async window(route: string): Promise<Page> {
    const matches = (shown: string) =>
      shown === route || shown.startsWith(`${route}?`) || shown.startsWith(`${route}/`)
    const { target } = await this.#waitFor(`a window on ${route}`, () =>
      this.#windows().findLast((window) => matches(window.route)),
    )
    const page = await target.page().then((page) => page ?? target.asPage())
    if (!this.#known.has(page)) await this.#adopt(page)
    await page.waitForSelector("#root > *")
    return page
  }

  /** Leads the dashboard's window to one of its pages. */
  async goTo(route: string): Promise<Page> {
    const page = await this.window("/dashboard")
    // A dashboard that is still on its way to its first page would go there in place of this one.
    await page.waitForFunction(
      () =>
        location.hash !== "#/dashboard" ||
        (document.querySelector("#root button") && document.querySelector("main")?.textContent !== ""),
      { polling: 20 },
    )
    await page.evaluate((hash) => window.location.assign(`#${hash}`), route)
    return page
  }

  /** Asks on a channel from its oldest window. A channel that closes this window gives no answer. */
  async ask<Channel extends keyof Requests>(channel: Channel, ...values: Parameters<Requests[Channel]>) {
    const page = await this.window(await this.#waitFor("a window", () => this.routes()[0]))
    const invoke = `rawChannels.invoke(...${JSON.stringify([channel, ...values])})`
    return (await page.evaluate(invoke).catch((error: Error) => {
      if (!/Target closed|Session closed|context was destroyed|detached/i.test(error.message)) throw error
    })) as Awaited<ReturnType<Requests[Channel]>>
  }

  /** The path of a file that one of its windows has saved, once it is there. */
  async downloaded(name: RegExp): Promise<string> {
    // The browser puts an empty file in its place, and then the whole one over it.
    const find = () =>
      readdirSync(this.folder, { recursive: true, encoding: "utf8" })
        .filter((path) => name.test(path))
        .map((path) => join(this.folder, path))
        .find((path) => statSync(path).size > 0)
    return this.#waitFor(`a file like ${name}`, find)
  }

  /** Waits until the process has ended by itself, and its browser with it; answers its exit code. */
  async ended(): Promise<number | null> {
    const child = this.#process
    if (child?.exitCode === null && child.signalCode === null) await once(child, "exit")
    while (this.browser?.connected || this.#door.isProfileInUse()) await wait(20)
    return child?.exitCode ?? null
  }

  /** Ends it as a user would, through its shutdown sequence. */
  quit = () => this.#end("SIGTERM")

  /** Ends it as a power cut would. */
  kill = () => this.#end("SIGKILL")

  async restart(): Promise<void> {
    await this.kill()
    await this.start()
  }

  /** Kills its browser, and waits for the windows of the next one. */
  async loseBrowser(): Promise<void> {
    this.#door.forget()
    this.#door.kill()
    await this.#enter()
  }

  /** Has it start a new copy of itself, which is no child of this process: that one ends with its browser. */
  async relaunch(cause = (): Promise<unknown> => this.ask("config:relaunch")): Promise<void> {
    this.#door.forget()
    const gone = once(this.#process!, "exit")
    await cause()
    await gone
    this.#process = undefined
    await this.#enter()
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.quit()
    rmSync(this.folder, { recursive: true, force: true, maxRetries: 5 })
  }

  async #end(signal: NodeJS.Signals) {
    if (this.#process) this.#process.kill(signal)
    else if (this.browser?.connected) await this.browser.close()
    return this.ended()
  }

  async #install(): Promise<void> {
    const { server, cloud, boot, dark } = this.#options
    const { as = boot ? "new shop" : "owner", mode = cloud ? "cloud" : server ? "client" : "server" } =
      this.#options
    this.url = `http://127.0.0.1:${await findFreePort()}`
    if (as !== "new shop") {
      testDatabaseUrl()
      await addShopPeople()
    }
    const signedIn = as !== "new shop" && as !== "nobody"
    const settings = {
      app_mode: mode ?? undefined,
      server_url: typeof server === "function" ? server() : server?.url,
      color_mode: dark ? "dark" : "white",
      // With the secret of this process, `generateToken` makes tokens that the application takes.
      jwt_secret: Buffer.from(getJwtSecret()).toString("base64url"),
      access_token: signedIn ? await tokenOf(as) : undefined,
    }
    writeFileSync(join(this.folder, "settings.json"), JSON.stringify(settings))
  }

  #windows() {
    return this.browser.targets().flatMap((target) => {
      const [, route] = /^http:\/\/tendalix\.localhost\/#(.*)/.exec(target.url()) ?? []
      return route ? [{ route, target }] : []
    })
  }

  /** Without a display a window has the browser's toolbars; its page gets the room that they take. */
  async #adopt(page: Page): Promise<void> {
    this.#known.add(page)
    page.setDefaultTimeout(PATIENCE_MS)
    page.on("pageerror", (error) => this.pageErrors.push(String(error)))
    if (this.#options.env?.DISPLAY) return
    await page.setViewport(await page.evaluate(() => ({ width: outerWidth, height: outerHeight })))
    await page.emulateFocusedPage(true)
  }

  async #waitFor<T>(what: string, find: () => T | undefined): Promise<T> {
    const end = Date.now() + PATIENCE_MS
    const hasEnded = () => Number.isInteger(this.#process?.exitCode)
    for (; Date.now() < end && !hasEnded(); await wait(20)) {
      const found = find()
      if (found !== undefined) return found
    }
    const open = this.browser?.connected ? this.routes() : []
    throw new Error(
      `The application did not open ${what}. Windows: ${open.join(", ")}\n${this.log.slice(-4000)}`,
    )
  }
}

function testDatabaseUrl(): string {
  const url = process.env.DATABASE_URL
  if (!url?.startsWith(inject("databaseServer"))) throw new Error("Call useTestDatabase() first")
  return url
}
