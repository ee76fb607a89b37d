import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import type { Browser } from "puppeteer-core"
import { hasDisplay } from "../platform/browser.ts"
import { BrowserDoor } from "../tests/support/browser-door.ts"
import { median, report } from "./report.ts"

// From the command to the first window with something painted in it, beside a browser that shows one word.

const GOAL_MS = 1500
const RUNS = 5

const folder = mkdtempSync(join(tmpdir(), "tendalix-start-"))
const door = new BrowserDoor(folder)
const env = { ...process.env, TENDALIX_DATA_FOLDER: folder, TENDALIX_BROWSER: door.executable }

const PAINTED_AT = `new Promise((resolve) => new PerformanceObserver((list) => {
  const [paint] = list.getEntriesByName("first-contentful-paint")
  if (paint) resolve(performance.timeOrigin + paint.startTime)
}).observe({ type: "paint", buffered: true }))`

/** By the page's own clock, so that it does not matter how late it is asked. */
async function paintedAt(browser: Browser, address: string): Promise<number> {
  const target = await browser.waitForTarget((target) => target.url().startsWith(address))
  try {
    const session = await target.createCDPSession()
    const { result } = await session.send("Runtime.evaluate", { expression: PAINTED_AT, awaitPromise: true })
    return result.value
  } catch {
    // The window gave way to the next before it was asked: that one counts.
    return paintedAt(browser, address)
  }
}

async function timeStart(address: string, [command, ...values]: string[]): Promise<number> {
  door.forget()
  const start = Date.now()
  const child = spawn(command!, values, {
    env,
    cwd: join(import.meta.dirname, ".."),
    detached: true,
    stdio: "ignore",
  })
  const ended = once(child, "exit")
  let entering = door.enter()
  for (; !entering; entering = door.enter()) {
    if (child.exitCode !== null) throw new Error(`${command} ended before it had a window`)
    await wait(10)
  }
  const browser = await entering
  try {
    return (await paintedAt(browser, address)) - start
  } finally {
    process.kill(-child.pid!, "SIGTERM")
    await ended
    while (browser.connected || door.isProfileInUse()) await wait(20)
  }
}

const WORD = "data:text/html,Tendalix"
const bareWindow = [
  ...[door.executable, `--user-data-dir=${door.profile}`, "--no-first-run", "--password-store=basic"],
  ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
  ...(hasDisplay() ? [`--app=${WORD}`] : ["--headless", WORD]),
]

const times = { application: [] as number[], bare: [] as number[] }
try {
  // The first round prepares the machine: it builds the screens and makes the browser's profile.
  for (let round = 0; round <= RUNS; round++) {
    const application = await timeStart("http://tendalix.localhost/", ["npm", "start"])
    const bare = await timeStart(WORD, bareWindow)
    if (round === 0) continue
    times.application.push(application)
    times.bare.push(bare)
  }
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}

const road = median(times.application)
report("npm start to the first paint", { road, floor: median(times.bare), unit: "ms" })
report("the same, against its goal", { road, floor: GOAL_MS, unit: "ms", atMost: 1 })
