import { EventEmitter } from "node:events"
import type { Told } from "../../../bridge/window-script.ts"
import { decode } from "../../../bridge/wire.ts"
import type { WindowOptions } from "../../../platform/windows/window.ts"

// The platform's windows without a browser, for tests of which window opens, closes or is told what:
//
//   vi.mock("../../platform/windows/window.ts", () => import("../../tests/support/stand-ins/pretend-windows.ts"))

const windows: PretendWindow[] = []
const creationHooks: ((window: PretendWindow) => void)[] = []

export class PretendWindow extends EventEmitter {
  readonly options: WindowOptions
  readonly url: string
  readonly route: string
  readonly opened = Promise.resolve()
  /** Each event that it was sent, as its name and values. */
  readonly told: unknown[][] = []
  isDestroyed = false
  isLoading = false
  isMinimized = false

  constructor(options: WindowOptions) {
    super()
    this.setMaxListeners(0)
    this.options = options
    this.url = options.url
    this.route = new URL(options.url).hash.slice(1)
    windows.unshift(this)
    for (const hook of creationHooks) hook(this)
  }

  async post(text: string) {
    const { event, values } = decode(text) as Told
    this.told.push([event, ...values])
  }

  /** As with real ones, the end comes later than the request for it. */
  async close() {
    await undefined
    if (this.isDestroyed) return
    this.isDestroyed = true
    windows.splice(windows.indexOf(this), 1)
    this.emit("closed")
  }

  async focus() {
    windows.unshift(...windows.splice(windows.indexOf(this), 1))
  }

  async show() {
    this.isMinimized = false
    await this.focus()
  }

  async swallowKey() {}
}

export const createWindow = (options: WindowOptions) => new PretendWindow(options)
export const getWindows = () => [...windows]
export const getFocusedWindow = () => windows[0]
export const onWindowCreated = (hook: (window: PretendWindow) => void) => creationHooks.push(hook)

export const openOn = (route: string) => createWindow({ url: `http://test/#${route}`, width: 1, height: 1 })
/** Front to back. */
export const openRoutes = () => windows.map(({ route }) => route)
export const closeAll = () => Promise.all(getWindows().map((window) => window.close()))
