import { type ChildProcess, spawn } from "node:child_process"
import { once } from "node:events"
import { join } from "node:path"
import type { Browser, CDPSession } from "puppeteer-core"
import { BusinessError } from "../../common/business-error.ts"
import { getDataFolder } from "../storage/data-folder.ts"
import { type CommandError, runCommand } from "../system/child-process.ts"
import { pipeTo } from "./browser-pipe.ts"
import { prepareProfile } from "./browser-profile.ts"
import { findBrowser } from "./find-browser.ts"

/** The one address of our pages, whatever port serves them: what a page stores survives a restart. */
export const PAGE_ORIGIN = "http://tendalix.localhost"

/** The process that draws every window. It stays alive while no window is open and ends with this process. */
export interface BrowserProcess {
  browser: Browser
  child: ChildProcess
  session: CDPSession
  headless: boolean
  executable: string
  profile: string
  /** What every further start of the browser needs in order to open its window in this process. */
  sharedArguments: string[]
}

export const hasDisplay = () =>
  process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

let darkMode = false

/** Gives new windows a dark ground until their page has painted. The browser's own ground is set when it starts. */
export function setDarkMode(dark: boolean): void {
  darkMode = dark
}

export const isDarkMode = () => darkMode

const isRoot = () => process.getuid?.() === 0

export const LANGUAGE_ARGUMENTS = [
  "--lang=es-CO",
  "--accept-lang=es-CO,es",
  // Date fields write day before month even where the browser speaks only English.
  "--enable-features=LangAttributeAwareFormControlUI",
]

/** Without a display each window would bring two more, of the address bar that ours don't have. */
export const NO_ADDRESS_BAR = "WebUIOmniboxPopup,WebUIOmniboxAimPopup"

const fixedArguments = [
  "--remote-debugging-pipe",
  "--no-startup-window",
  "--no-first-run",
  "--no-default-browser-check",
  "--no-service-autorun",
  "--hide-crash-restore-bubble",
  "--disable-sync",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-background-timer-throttling",
  "--disable-backgrounding-occluded-windows",
  "--disable-renderer-backgrounding",
  // Without this the browser may ask for the desktop's keyring, which no page of ours uses.
  "--password-store=basic",
  "--use-mock-keychain",
  // What windows keep is on the disk a second later, and not minutes: a machine may go out.
  "--enable-aggressive-domstorage-flushing",
  "--class=Tendalix",
  ...LANGUAGE_ARGUMENTS,
  // Requests from a page to the REST server on this machine would otherwise wait for a permission question. With
  // scripts fetched in the background, each new window would compile them anew: the stored code doesn't reach it.
  `--disable-features=LocalNetworkAccessChecks,BackgroundResourceFetch,Translate,MediaRouter,GlobalMediaControls,${NO_ADDRESS_BAR}`,
]

/** Each kind is a process of its own: only a headless browser prints pages that nobody is to see. */
type BrowserKind = "shown" | "hidden"

/** A browser installed as a snap may write only below its own folder. */
function profileFolder(executable: string, kind: BrowserKind, attempt: number): string {
  const root = executable.startsWith("/snap/")
    ? join(process.env.HOME ?? "", "snap", "chromium", "common", "tendalix")
    : getDataFolder()
  const name = kind === "shown" ? "windows" : "hidden-windows"
  return join(root, attempt ? `${name}-${attempt + 1}` : name)
}

async function launch(kind: BrowserKind, pagePort: number): Promise<BrowserProcess> {
  const executable = findBrowser()
  if (!executable)
    throw new BusinessError(
      "No se encontró Chromium, Google Chrome ni Microsoft Edge. Instala uno para abrir Tendalix.",
    )
  const headless = kind === "hidden" || !hasDisplay()
  if (kind === "shown" && headless)
    console.log("[ventanas] No hay pantalla: las ventanas se abren sin mostrarse")
  // Without "--test-type" a bar in English warns of "unsupported" arguments at each start.
  const trustArguments = ["--test-type", ...(isRoot() ? ["--no-sandbox"] : [])]
  const dark = darkMode && !headless

  // A profile serves one browser process at a time. A second copy of the application takes the next folder.
  for (let attempt = 0; ; attempt++) {
    const profile = profileFolder(executable, kind, attempt)
    prepareProfile(profile, headless)
    const sharedArguments = [`--user-data-dir=${profile}`, ...trustArguments]
    try {
      const values = [
        ...sharedArguments,
        ...fixedArguments,
        ...(headless ? ["--headless", "--screen-info={1366x768}"] : []),
        ...(dark ? ["--force-dark-mode"] : []),
        `--host-resolver-rules=MAP tendalix.localhost 127.0.0.1:${pagePort}`,
      ]
      const child = spawn(executable, values, {
        // On Linux a new window has the toolkit's colour before the browser paints at all.
        // There the browser also takes its own language from LANGUAGE, not from "--lang".
        env: { ...(dark && { GTK_THEME: "Adwaita:dark" }), ...process.env, LANGUAGE: "es" },
        stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
        // Out of reach of a terminal's Ctrl+C, which this process answers by closing it in order.
        detached: process.platform !== "win32",
      })
      // One that can't be started closes its pipe too.
      child.on("error", () => {})
      // It ends with this process by itself, unless it hangs.
      const kill = () => child.kill("SIGKILL")
      process.once("exit", kill)
      child.once("exit", () => process.off("exit", kill))
      const transport = pipeTo(child)
      // Its driver takes a good part of a second to load, in which the browser starts.
      const { connect } = await import("puppeteer-core")
      const browser = await connect({ transport, defaultViewport: null }).catch((error) => {
        kill()
        throw error
      })
      const session = await browser.target().createCDPSession()
      await session.send("Target.setDiscoverTargets", { discover: true })
      return { browser, child, session, headless, executable, profile, sharedArguments }
    } catch (error) {
      if (attempt < 4) continue
      const reason = (await askForReason(executable, sharedArguments, headless)) ?? (error as Error).message
      throw new BusinessError(`No se pudo iniciar el navegador de las ventanas: ${reason}`)
    }
  }
}

/** The driver tells only that the browser went. Started by itself it says why, among remarks on the desktop's services. */
async function askForReason(
  executable: string,
  sharedArguments: string[],
  headless: boolean,
): Promise<string | undefined> {
  const values = headless ? ["--headless", "--dump-dom", "about:blank"] : ["--no-startup-window"]
  const said = await runCommand(executable, [...sharedArguments, ...values], { timeoutMs: 5000 }).then(
    () => "",
    ({ message }: CommandError) => message,
  )
  const lines = said
    .split("\n")
    .filter((line) => line.trim() && !/:ERROR:(dbus|content\/zygote|ui\/aura)|^\s*#\d/.test(line))
  const last = lines.findLast((line) => line.includes(":FATAL:")) ?? lines.at(-1)
  return last?.replace(/^\[\S+\] /, "")
}

const running = new Map<BrowserKind, Promise<BrowserProcess>>()
let servedPort: number | undefined
let onLost: (end: Promise<string | number>) => void = () => {}

/**
 * Names who hears when the browser of the shown windows ends without being asked to. Its windows count as closed by
 * then; the promise gives its signal or its exit code.
 */
export function onBrowserLost(listener: typeof onLost): void {
  onLost = listener
}

async function endOf({ child }: BrowserProcess): Promise<string | number> {
  if (child.exitCode === null && child.signalCode === null) await once(child, "exit")
  return child.signalCode ?? child.exitCode ?? 0
}

/** Starts the browser whose windows show what `pagePort` of this machine serves. */
export function startBrowser(pagePort: number): Promise<BrowserProcess> {
  servedPort = pagePort
  return getBrowser()
}

export const isBrowserStarted = () => servedPort !== undefined

/** The running browser; started anew when it has ended on its own. */
export function getBrowser(wanted: BrowserKind = "shown"): Promise<BrowserProcess> {
  const kind = hasDisplay() ? wanted : "shown"
  const started = running.get(kind)
  if (started) return started
  if (servedPort === undefined) return Promise.reject(new Error("The browser has not been started"))
  const starting = launch(kind, servedPort)
  const forget = () => running.get(kind) === starting && running.delete(kind)
  const follow = (started: BrowserProcess) =>
    started.browser.once("disconnected", () => {
      if (forget() && kind === "shown") onLost(endOf(started))
    })
  starting.then(follow, forget)
  running.set(kind, starting)
  return starting
}

async function end(kind: BrowserKind): Promise<void> {
  const ending = running.get(kind)
  running.delete(kind)
  const started = await ending?.catch(() => undefined)
  await started?.browser.close()
  // Whoever starts next needs its profile.
  if (started) await endOf(started)
}

/** Ends the browser with all its windows. */
export async function stopBrowser(): Promise<void> {
  servedPort = undefined
  await Promise.all([end("shown"), end("hidden")])
}

/** Ends what only hidden windows need; it starts again with the next one. */
export const stopHiddenBrowser = () => end("hidden")
