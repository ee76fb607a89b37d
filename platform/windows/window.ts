import { EventEmitter } from "node:events"
import { setTimeout as wait } from "node:timers/promises"
import type { CDPSession, Page, Protocol, Target } from "puppeteer-core"
import { blankPageAddress } from "./blank-page.ts"
import { type BrowserProcess, getBrowser, isBrowserStarted, stopHiddenBrowser } from "./browser.ts"
import { openAddress } from "./open-address.ts"
import { type AgentReport, type AgentSettings, connectPage, type KeyRule, watchPage } from "./page-agent.ts"
import { startAgain } from "./second-start.ts"

export interface WindowBridge {
  /** The body of a function that runs in the page before any script of it; `host` is its `PageHost`. */
  script: string
  /** Answers what the page asks. A failure reaches the page with its message. */
  onMessage(window: AppWindow, text: string): Promise<string> | undefined
}

export interface WindowOptions {
  url: string
  width: number
  height: number
  /** Like the size, never more than the work area. */
  minWidth?: number
  minHeight?: number
  /** In the middle of the work area unless given. */
  position?: { x: number; y: number }
  /** Holds over the name that the page gives itself. */
  title?: string
  /** False puts the size back whenever the user changes it. */
  resizable?: boolean
  maximized?: boolean
  /** Never shown, now or later: for pages that are printed. */
  hidden?: boolean
  /** False for a window that belongs to no screen: it stays out of the list and of the creation hooks. */
  listed?: boolean
  /** Offers the browser's context menu, reload keys and developer tools. */
  developer?: boolean
  bridge?: WindowBridge
  /** Gets each address that leads to another site or asks for a window of its own; else the system opens it. */
  onOpenAddress?(url: string): void
}

export interface WorkArea {
  x: number
  y: number
  width: number
  height: number
}

export type EditCommand = "undo" | "redo" | "cut" | "copy" | "paste" | "selectAll"

interface WindowEvents {
  /** The page and what it shows have arrived; again after each reload. */
  loaded: []
  "load-failed": [failure: { code: string; url: string }]
  /** The page's process has ended; the window stays, empty. */
  crashed: [end: { reason: string; exitCode: number }]
  console: [message: { level: string; text: string; source: string; line: number }]
  focus: []
  blur: []
  closed: []
  /** A button of a message box was chosen. */
  "box-answered": [box: number, choice: number]
  /** Alt was pressed and released by itself, which asks for the application menu. */
  "menu-key": []
  /** An item of the application menu was chosen. */
  "menu-chosen": [menu: number, item: number]
}

interface Standing {
  process: BrowserProcess
  target: Target
  targetId: string
  session: CDPSession
  windowId: number
  area: WorkArea
}

/** Every live window, the one used last in front. */
const windows: AppWindow[] = []
const creationHooks: ((window: AppWindow) => void)[] = []
let lastId = 0

const call = (callback: (...values: never[]) => unknown, ...texts: string[]) =>
  `(${callback})(${texts.join(", ")})`

/** A page that takes longer hangs, and is closed as it is. */
const HEARS_WITHIN_MS = 10_000
const AGENT_WORLD = "tendalix-shell"
/** Tells the page that a window stands on at first from the one that it was opened for. */
const BLANK_MARK = "#tendalix-blank-"

export class AppWindow extends EventEmitter<WindowEvents> {
  readonly id = ++lastId
  readonly options: Readonly<WindowOptions>
  /** Settled once the window stands and its page is on the way; when that fails the window counts as closed. */
  readonly opened: Promise<void>
  /** What the page's address is now; a screen changes it as it navigates. */
  url: string
  isDestroyed = false
  isLoading = true
  isFocused = false
  readonly #agent: AgentSettings
  readonly #keyListeners: ((press: { repeat: boolean }) => void)[] = []
  readonly #standing: Promise<Standing>
  readonly #shellScripts = new Set<string>()
  #agentContext: number | undefined
  #posted: Promise<unknown> = Promise.resolve()
  #closing: Promise<void> | undefined

  constructor(options: WindowOptions) {
    super()
    this.options = options
    this.url = options.url
    this.#agent = {
      origin: new URL(options.url).origin,
      title: options.title,
      swallowedKeys: [],
      developer: options.developer ?? false,
    }
    windows.unshift(this)
    this.#standing = this.#stand()
    this.opened = this.#standing.then(() => this.load(options.url))
    this.opened.catch((error) => {
      if (!this.isDestroyed && isBrowserStarted())
        console.error("[ventanas] No se pudo abrir la ventana:", error)
      this.#end()
    })
    if (isListed(this)) for (const hook of creationHooks) hook(this)
  }

  async load(url: string): Promise<void> {
    this.isLoading = true
    const answer = await this.#use(({ session }) => session.send("Page.navigate", { url }))
    if (!answer?.errorText) return
    this.isLoading = false
    this.emit("load-failed", { code: answer.errorText, url })
  }

  async reload(): Promise<void> {
    this.isLoading = true
    await this.#use(({ session }) => session.send("Page.reload"))
  }

  /** Hands a text to the receiver that the bridge script has named in the page. */
  post(text: string): Promise<void> {
    const posted = this.#evaluate(`globalThis.shellLine?.post(${JSON.stringify(text)})`)
    this.#posted = posted.catch(() => {})
    return posted
  }

  /** What was posted is heard first, however busy the page is: it may be the last chance to keep something. */
  close(): Promise<void> {
    this.#closing ??= this.#close()
    return this.#closing
  }

  async #close(): Promise<void> {
    const standing = await this.#standing.catch(() => undefined)
    if (!standing || this.isDestroyed) return
    await Promise.race([this.#posted, wait(HEARS_WITHIN_MS, undefined, { ref: false })])
    if (this.isDestroyed) return
    const closed = new Promise<void>((resolve) => this.once("closed", resolve))
    // The browser refuses only a window that it no longer has: its user was faster.
    standing.process.session
      .send("Target.closeTarget", { targetId: standing.targetId })
      .catch(() => this.#end())
    await closed
  }

  /** Brings the window to the front; a minimised one stays minimised. */
  async focus(): Promise<void> {
    this.#setFocused(true)
    await this.#use(({ session }) => session.send("Page.bringToFront"))
  }

  /** Brings the window to the front, out of the task bar when it was minimised. */
  async show(): Promise<void> {
    if (await this.isMinimized()) await this.restore()
    await this.focus()
  }

  async isMinimized(): Promise<boolean> {
    return (await this.#getBounds())?.windowState === "minimized"
  }

  minimize = () => this.#setBounds({ windowState: "minimized" })
  restore = () => this.#setBounds({ windowState: "normal" })
  setBounds = ({ x, y, width, height }: Partial<WorkArea>) =>
    this.#setBounds({ left: x, top: y, width, height })

  /** Keeps a key from the page; the listener hears of each press. */
  async swallowKey(rule: KeyRule, onPress: (press: { repeat: boolean }) => void = () => {}): Promise<void> {
    this.#agent.swallowedKeys.push(rule)
    this.#keyListeners.push(onPress)
    if (this.#agentContext !== undefined)
      await this.#runShellScript(`shellSettings = ${JSON.stringify(this.#agent)}`)
  }

  /**
   * Runs a script in the shell's own world of the page, now and again after each reload, until the returned function
   * is called.
   */
  runInShellWorld(script: string): () => void {
    this.#shellScripts.add(script)
    if (this.#agentContext !== undefined) void this.#runShellScript(script)
    return () => this.#shellScripts.delete(script)
  }

  async toggleFullScreen(): Promise<void> {
    const isFull = (await this.#getBounds())?.windowState === "fullscreen"
    await this.#setBounds({ windowState: isFull ? "normal" : "fullscreen" })
  }

  /** Edits the field in use, as the keys of that command would. */
  async edit(command: EditCommand): Promise<void> {
    await this.#use(({ session }) =>
      session.send("Input.dispatchKeyEvent", { type: "rawKeyDown", commands: [command] }),
    )
  }

  /** The page as the browser's driver sees it. */
  async page(): Promise<Page> {
    const { target } = await this.#standing
    return (await target.page()) ?? target.asPage()
  }

  /** Runs a command on the standing window; one that has closed meanwhile answers nothing. */
  async #use<T>(command: (standing: Standing) => Promise<T>): Promise<T | undefined> {
    const standing = await this.#standing
    try {
      return await command(standing)
    } catch (error) {
      if (this.isDestroyed || standing.session.detached) return undefined
      throw error
    }
  }

  async #evaluate(expression: string, contextId?: number): Promise<void> {
    await this.#use(({ session }) => session.send("Runtime.evaluate", { expression, contextId }))
  }

  /** A page that has just been left takes no script any more; the next one gets it when it reports. */
  async #runShellScript(script: string): Promise<void> {
    await this.#evaluate(script, this.#agentContext).catch(() => {})
  }

  async #getBounds(): Promise<Protocol.Browser.Bounds | undefined> {
    const answer = await this.#use(({ session, windowId }) =>
      session.send("Browser.getWindowBounds", { windowId }),
    )
    return answer?.bounds
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    await this.#use(({ session, windowId }) => session.send("Browser.setWindowBounds", { windowId, bounds }))
  }

  async #stand(): Promise<Standing> {
    const process = await getBrowser(this.options.hidden ? "hidden" : "shown")
    const blank = blankPage(this)
    const target = await (process.headless ? openHeadless(process, blank) : openVisible(process, blank))
    const session = await target.createCDPSession()
    session.on("Runtime.bindingCalled", (event) => this.#hear(event))
    const { targetId } = (await session.send("Target.getTargetInfo")).targetInfo
    this.#follow(process, targetId, session)
    const { origin } = this.#agent
    const bridge = this.options.bridge && `(host) => {${this.options.bridge.script}\n}`
    const [{ windowId, bounds: first }, area] = await Promise.all([
      session.send("Browser.getWindowForTarget"),
      readWorkArea(process),
      session.send("Page.enable"),
      session.send("Runtime.enable"),
      session.send("Runtime.addBinding", { name: "sendToShell" }),
      session.send("Runtime.addBinding", { name: "reportToShell", executionContextName: AGENT_WORLD }),
      session.send("Page.addScriptToEvaluateOnNewDocument", {
        source: call(watchPage, JSON.stringify(this.#agent), JSON.stringify(BLANK_MARK)),
        worldName: AGENT_WORLD,
      }),
      session.send("Page.addScriptToEvaluateOnNewDocument", {
        source: call(connectPage, JSON.stringify(origin), bridge ?? "undefined"),
      }),
    ])
    const place = (bounds: Protocol.Browser.Bounds) =>
      session.send("Browser.setWindowBounds", { windowId, bounds })
    // The browser opens a window as the last of its kind was left, and takes no size for one that is maximised.
    if (first.windowState !== "normal") await place({ windowState: "normal" })
    await place(startBounds(area, this.options))
    if (this.options.maximized) await place({ windowState: "maximized" })
    return { process, target, targetId, session, windowId, area }
  }

  /** Turns what the browser tells of this window into its events. */
  #follow({ browser, session: browserSession }: BrowserProcess, targetId: string, session: CDPSession): void {
    const end = () => this.#end()
    const onDestroyed = (gone: Protocol.Target.TargetDestroyedEvent) => gone.targetId === targetId && end()
    const onCrashed = (crash: Protocol.Target.TargetCrashedEvent) =>
      crash.targetId === targetId && this.emit("crashed", { reason: crash.status, exitCode: crash.errorCode })
    browserSession.on("Target.targetDestroyed", onDestroyed).on("Target.targetCrashed", onCrashed)
    browser.on("disconnected", end)
    this.once("closed", () => {
      browserSession.off("Target.targetDestroyed", onDestroyed).off("Target.targetCrashed", onCrashed)
      browser.off("disconnected", end)
    })

    session.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      if (frameId === targetId) this.url = url
    })
    session.on("Runtime.consoleAPICalled", ({ type, args, stackTrace }) => {
      const { url = "", lineNumber = -1 } = stackTrace?.callFrames[0] ?? {}
      const text = args.map((value) => value.description ?? value.value).join(" ")
      this.emit("console", { level: type, text, source: url, line: lineNumber + 1 })
    })
    session.on(
      "Runtime.exceptionThrown",
      ({ exceptionDetails: { exception, text, url = "", lineNumber } }) => {
        const said = exception?.description ?? text
        this.emit("console", { level: "error", text: said, source: url, line: lineNumber + 1 })
      },
    )
  }

  /** The browser offers neither fixed nor smallest sizes, so a size out of bounds is put back. */
  async #holdSize(): Promise<void> {
    const { area } = await this.#standing
    const { minWidth = 0, minHeight = 0, resizable = true } = this.options
    const least = fitInto(area, { width: minWidth, height: minHeight })
    const bounds = await this.#getBounds()
    if (!bounds?.width || !bounds.height || bounds.windowState === "minimized") return
    const held = resizable
      ? { width: Math.max(bounds.width, least.width), height: Math.max(bounds.height, least.height) }
      : fitInto(area, this.options)
    if (held.width === bounds.width && held.height === bounds.height) return
    if (bounds.windowState !== "normal") await this.restore()
    await this.#setBounds(held)
  }

  #hear(event: Protocol.Runtime.BindingCalledEvent): void {
    const { name, payload, executionContextId } = event
    if (name === "sendToShell") {
      const end = payload.indexOf(" ")
      const id = Number(payload.slice(0, end))
      const text = payload.slice(end + 1)
      if (id) void this.#answer(id, text, executionContextId)
      else if (text) this.#openAddress(text)
      else void this.close()
      return
    }
    const report: AgentReport = JSON.parse(payload)
    switch (report.type) {
      case "document":
        this.#agentContext = executionContextId
        if (report.focused) this.#setFocused(true)
        for (const script of this.#shellScripts) void this.#runShellScript(script)
        break
      case "loaded":
        this.isLoading = false
        // The back button of a mouse would otherwise lead to the blank page that the window stood on.
        this.#use(({ session }) => session.send("Page.resetNavigationHistory")).catch(() => {})
        this.emit("loaded")
        break
      case "focus":
        this.#setFocused(true)
        break
      case "blur":
        this.#setFocused(false)
        break
      case "resize":
        void this.#holdSize()
        break
      case "key":
        this.#keyListeners[report.rule]?.({ repeat: report.repeat })
        break
      case "answer":
        this.emit("box-answered", report.box, report.choice)
        break
      case "menu-key":
        this.emit("menu-key")
        break
      case "menu":
        this.emit("menu-chosen", report.menu, report.item)
        break
      case "open":
        this.#openAddress(report.url)
        break
    }
  }

  #openAddress(url: string): void {
    if (this.options.onOpenAddress) this.options.onOpenAddress(url)
    else openAddress(url)
  }

  async #answer(id: number, question: string, contextId: number): Promise<void> {
    let failed = false
    let text: string
    try {
      text = (await this.options.bridge?.onMessage(this, question)) ?? ""
    } catch (error) {
      failed = true
      text = error instanceof Error ? error.message : String(error)
    }
    const expression = `shellLine.answer(${id}, ${failed}, ${JSON.stringify(text)})`
    // The page that asked may be gone: nobody waits for the answer then.
    await this.#evaluate(expression, contextId).catch(() => {})
  }

  #setFocused(focused: boolean): void {
    if (this.isFocused === focused || this.isDestroyed || this.options.hidden) return
    if (focused) {
      for (const other of windows) other.#setFocused(false)
      windows.splice(windows.indexOf(this), 1)
      windows.unshift(this)
    }
    this.isFocused = focused
    this.emit(focused ? "focus" : "blur")
  }

  #end(): void {
    if (this.isDestroyed) return
    this.isDestroyed = true
    this.isFocused = false
    windows.splice(windows.indexOf(this), 1)
    if (this.options.hidden && !windows.some(({ options }) => options.hidden)) void stopHiddenBrowser()
    this.emit("closed")
  }
}

/** Some desktops draw these outside a window's bounds: a window as high as the screen would have them out of reach. */
const TITLE_BAR = 40
const BOTTOM_BORDER = 12

/** The part of the main screen that no task bar covers, less the room for a window's frame. */
async function readWorkArea({ browser }: BrowserProcess): Promise<WorkArea> {
  const screens = await browser.screens()
  const screen = screens.find(({ isPrimary }) => isPrimary) ?? screens[0]
  if (!screen) throw new Error("No screen is known")
  const { availLeft, availTop, availWidth, availHeight } = screen
  const height = availHeight - TITLE_BAR - BOTTOM_BORDER
  return { x: availLeft, y: availTop + TITLE_BAR, width: availWidth, height }
}

const fitInto = (area: WorkArea, { width, height }: { width: number; height: number }) => ({
  width: Math.min(width, area.width),
  height: Math.min(height, area.height),
})

function startBounds(area: WorkArea, options: WindowOptions): Protocol.Browser.Bounds {
  const { width, height } = fitInto(area, options)
  if (options.position) return { left: options.position.x, top: options.position.y, width, height }
  const margin = (room: number, size: number) => Math.floor((room - size) / 2)
  const left = area.x + margin(area.width, width)
  const top = area.y + margin(area.height, height)
  return { left, top, width, height }
}

function blankPage({ id, options }: AppWindow): string {
  const { title, width, height, maximized } = options
  // Named by its size, no window has to jump from where the last of that name was.
  return `${blankPageAddress(`${width}x${height}${maximized ? "+" : ""}`, title)}${BLANK_MARK}${id}`
}

const findTarget = ({ browser }: BrowserProcess, url: string) =>
  browser.waitForTarget((target) => target.url() === url, { timeout: 15_000 })

/** A second start of the browser hands its window over to the running process: a title bar, no address bar. */
async function openVisible(process: BrowserProcess, url: string): Promise<Target> {
  await startAgain(process, `--app=${url}`)
  return findTarget(process, url)
}

async function openHeadless(process: BrowserProcess, url: string): Promise<Target> {
  await process.session.send("Target.createTarget", { url, newWindow: true })
  return findTarget(process, url)
}

export const createWindow = (options: WindowOptions) => new AppWindow(options)

const isListed = ({ options }: AppWindow) => !options.hidden && options.listed !== false

/** The open windows, the one used last first; hidden ones are not among them. */
export const getWindows = () => windows.filter(isListed)

export const getFocusedWindow = () => getWindows().find((window) => window.isFocused)

/** The hook runs for every window from now on, before its page loads. */
export function onWindowCreated(hook: (window: AppWindow) => void): void {
  creationHooks.push(hook)
}
