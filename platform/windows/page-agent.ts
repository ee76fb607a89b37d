/*
 * The two functions below run inside a page, before any script of it. They travel as text, so they may use
 * nothing from outside their own body.
 */

/** A key press that a page never gets to see. Modifiers that are not named don't matter. */
export interface KeyRule {
  /** As `KeyboardEvent.key`, in lower case: "q", "f12". */
  key: string
  /** Only with Ctrl or Cmd held. */
  ctrl?: boolean
}

export interface AgentSettings {
  /** The origin that belongs to the application; everything else opens outside. */
  origin: string
  title: string | undefined
  swallowedKeys: KeyRule[]
  /** Whether the browser's own menu and developer tools may open. */
  developer: boolean
}

export type AgentReport =
  | { type: "document"; focused: boolean }
  | { type: "loaded" | "focus" | "blur" | "resize" | "menu-key" }
  | { type: "key"; rule: number; repeat: boolean }
  | { type: "open"; url: string }
  | { type: "answer"; box: number; choice: number }
  | { type: "menu"; menu: number; item: number }

/** Watches keys, focus, size and links from a world of its own that the page's scripts can't reach. */
export function watchPage(settings: AgentSettings, blankMark: string): void {
  if (window !== window.top || location.hash.startsWith(blankMark)) return
  const world = globalThis as unknown as {
    reportToShell(text: string): void
    shellSettings: AgentSettings
    boxKeys?: ((event: KeyboardEvent) => void)[]
    pressedAt?: number
  }
  const report = (value: AgentReport) => world.reportToShell(JSON.stringify(value))
  world.shellSettings = settings

  const { title } = settings
  if (title) {
    // As soon as the head, with the page's own title, has been read.
    new MutationObserver((_, observer) => {
      if (!document.body) return
      observer.disconnect()
      document.title = title
    }).observe(document, { childList: true, subtree: true })
  }

  // What the browser would do itself: open, close, save, print, find, reload, show its history, settings or tools.
  // Never a key with both Ctrl and Alt: that is how Windows reports AltGr, which types "@".
  const browserKeys = [
    /^ctrl\+([1-9defghjklnopqstuw]|tab|f4)$/,
    /^ctrl\+shift\+([abdghkmnopqstw]|delete)$/,
    /^alt\+(arrowleft|arrowright|home|shift\+[a-z])$/,
    /^(f[1367]|shift\+escape)$/,
  ]
  const developerKeys = /^(f12|f5|ctrl\+f5|ctrl\+r|ctrl\+shift\+[cijr])$/

  let altAlone = false
  for (const type of ["blur", "pointerdown"]) window.addEventListener(type, () => (altAlone = false), true)

  const onKey = (event: KeyboardEvent) => {
    const key = event.key?.toLowerCase()
    if (!key) return
    const altTapped = altAlone && event.type === "keyup" && key === "alt"
    altAlone =
      event.type === "keydown" && key === "alt" && !(event.ctrlKey || event.metaKey || event.shiftKey)
    const ctrl = event.ctrlKey || event.metaKey
    const { swallowedKeys, developer } = world.shellSettings
    const press = `${ctrl ? "ctrl+" : ""}${event.altKey ? "alt+" : ""}${event.shiftKey ? "shift+" : ""}${key}`
    const isBrowserKey = browserKeys.some((keys) => keys.test(press))
    if (isBrowserKey || (!developer && developerKeys.test(press))) event.preventDefault()
    if (event.type === "keydown" && /^(enter| )$/.test(key)) world.pressedAt = event.timeStamp
    const onTop = world.boxKeys?.at(-1)
    if (onTop) {
      event.stopImmediatePropagation()
      onTop(event)
      return
    }
    if (altTapped) {
      event.preventDefault()
      report({ type: "menu-key" })
    }
    const rule = swallowedKeys.findIndex((entry) => entry.key === key && (ctrl || !entry.ctrl))
    if (rule >= 0) {
      event.preventDefault()
      event.stopImmediatePropagation()
      if (event.type === "keydown") report({ type: "key", rule, repeat: event.repeat })
    }
  }
  for (const type of ["keydown", "keypress", "keyup"] as const) window.addEventListener(type, onKey, true)

  window.addEventListener("focus", (event) => event.target === window && report({ type: "focus" }))
  window.addEventListener("blur", (event) => event.target === window && report({ type: "blur" }))
  let resizing: ReturnType<typeof setTimeout> | undefined
  window.addEventListener("resize", () => {
    clearTimeout(resizing)
    resizing = setTimeout(() => report({ type: "resize" }), 120)
  })

  window.addEventListener("contextmenu", (event) => {
    if (!world.shellSettings.developer) event.preventDefault()
  })

  // A file dropped beside a drop zone would replace the screen by the file.
  for (const type of ["dragover", "drop"] as const)
    window.addEventListener(type, (event) => {
      if (!event.defaultPrevented) event.preventDefault()
    })

  const onClick = (event: MouseEvent) => {
    if (event.defaultPrevented || event.button > 1) return
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement)
    if (!link?.href || link.hasAttribute("download") || /^(javascript|blob|data):/.test(link.href)) return
    const elsewhere = link.target && link.target !== "_self"
    const another = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey
    if (!elsewhere && !another && new URL(link.href).origin === world.shellSettings.origin) return
    event.preventDefault()
    report({ type: "open", url: link.href })
  }
  window.addEventListener("click", onClick)
  window.addEventListener("auxclick", onClick)

  if (location.protocol !== "chrome-error:") window.addEventListener("load", () => report({ type: "loaded" }))
  report({ type: "document", focused: document.hasFocus() })
}

/** What a bridge script finds under the name `host`. */
export interface PageHost {
  /** Sends a text to the back end and gives its answer; fails with the back end's message. */
  ask(text: string): Promise<string>
  /** Names the receiver of the texts that the back end posts; those that came before it are handed over first. */
  receive(receiver: (text: string) => void): void
}

/** Gives the page its line to the back end; other sites and frames get none. */
export function connectPage(origin: string, startBridge?: (host: PageHost) => void): void {
  const world = globalThis as unknown as {
    sendToShell?: (text: string) => void
    shellLine: { answer(id: number, failed: boolean, text: string): void; post(text: string): void }
  }
  const send = world.sendToShell
  delete world.sendToShell
  if (!send || window !== window.top || location.origin !== origin) return

  window.open = (url) => {
    if (url) send(`0 ${new URL(url, location.href).href}`)
    return null
  }
  // The browser lets a page close only a window that a page has opened.
  window.close = () => send("0 ")

  let lastId = 0
  const waiting = new Map<number, { resolve(text: string): void; reject(error: Error): void }>()
  const early: string[] = []
  let receiver: ((text: string) => void) | undefined
  Object.defineProperty(world, "shellLine", {
    value: {
      answer(id: number, failed: boolean, text: string) {
        const caller = waiting.get(id)
        waiting.delete(id)
        if (failed) caller?.reject(new Error(text))
        else caller?.resolve(text)
      },
      post(text: string) {
        if (receiver) receiver(text)
        else early.push(text)
      },
    },
  })
  startBridge?.({
    ask: (text) =>
      new Promise((resolve, reject) => {
        waiting.set(++lastId, { resolve, reject })
        send(`${lastId} ${text}`)
      }),
    receive(next) {
      receiver = next
      for (const text of early.splice(0)) next(text)
    },
  })
}
