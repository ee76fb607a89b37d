import { readFileSync, readlinkSync, rmSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { type Browser, connect } from "puppeteer-core"
import { findBrowser } from "../../../platform/windows/find-browser.ts"

/** The application talks to its browser through a pipe. This is a second way in, for tests and measurements. */
export class BrowserDoor {
  /** What TENDALIX_BROWSER must name. */
  readonly executable: string
  readonly profile: string
  readonly #portFile: string

  constructor(dataFolder: string, screen = { width: 1366, height: 768 }) {
    this.executable = join(dataFolder, "browser.sh")
    this.profile = join(dataFolder, "windows")
    this.#portFile = join(this.profile, "DevToolsActivePort")
    const added = `--remote-debugging-port=0 '--screen-info={${screen.width}x${screen.height}}'`
    writeFileSync(this.executable, `#!/bin/sh\nexec '${findBrowser()}' "$@" ${added}\n`, { mode: 0o700 })
  }

  /** Before each start: the next browser listens elsewhere. */
  forget(): void {
    rmSync(this.#portFile, { force: true })
  }

  /** Undefined until the browser listens. */
  enter(): Promise<Browser> | undefined {
    const [port, path] = readText(this.#portFile).split("\n")
    if (path) return connect({ browserWSEndpoint: `ws://127.0.0.1:${port}${path}`, defaultViewport: null })
  }

  /** Ends it as a crash would. */
  kill(): void {
    process.kill(this.#holder(), "SIGKILL")
  }

  #holder = () => Number(readlinkSync(join(this.profile, "SingletonLock")).split("-").at(-1))

  /** A browser that is still ending would send the next one to another profile. */
  isProfileInUse(): boolean {
    try {
      const state = readText(`/proc/${this.#holder()}/stat`)
      return state !== "" && !state.includes(") Z ")
    } catch {
      return false
    }
  }
}

function readText(path: string): string {
  try {
    return readFileSync(path, "utf8")
  } catch {
    return ""
  }
}
