import { type IncomingMessage, type ServerResponse, request as send } from "node:http"
import { pipeline } from "node:stream"
import { buffer as readBytes } from "node:stream/consumers"
import { type Browser, launch, type Page } from "puppeteer-core"
import { createServer, type InlineConfig, type PreviewServer, preview, type ViteDevServer } from "vite"
import { afterAll } from "vitest"
import type { Events, Requests } from "../../../bridge/contract.ts"
import { type Answer, type Sent, type Told, windowScript } from "../../../bridge/window-script.ts"
import { decode, encode } from "../../../bridge/wire.ts"
import type { OutboxStatus } from "../../../common/sales/outbox.ts"
import { LANGUAGE_ARGUMENTS, NO_ADDRESS_BAR } from "../../../platform/windows/browser.ts"
import { type Person, profileOf } from "../fixtures/people.ts"
import { tokenOf } from "../fixtures/shop-people.ts"
import { PATIENCE_MS } from "../patience.ts"
import type { Cloud } from "../stand-ins/cloud/cloud.ts"
import { Refusal } from "../stand-ins/refusal.ts"

/**
 * Any screen in a headless browser, with a back end made of answers:
 *
 *   await using screen = await openScreen("/dashboard/inventory", { answers: { "GET /inventory": [product] } })
 *   await screen.page.click("text/Archivar")
 *   await screen.picture("/tmp/inventory.png")
 *
 * The page, its bridge and its HTTP client are the real ones.
 */
export const openScreen = async (route: string, given: ScreenOptions = {}): Promise<Screen> => {
  const { as = "owner", dark = false, width = 1366, height = 768, development = false } = given
  const { cloud } = given
  const answers: Answers = {
    ...(!cloud && { ...quietAnswers, "GET /auth/profile": profileOf(as) }),
    ...given.answers,
  }
  const preferences = new Map<string, string>()
  const channels: Channels = {
    ...quietChannels,
    "user-prefs:get": (key) => preferences.get(key) ?? null,
    "user-prefs:set": (key, value) => void preferences.set(key, String(value)),
    ...(cloud && cloudChannels(cloud, await tokenOf(as))),
    // The back end carries a window's changes to the cloud service.
    "cloud:change": async ({ id, method, path, body, inPieces }) => {
      const token = await channels["auth:get-token"]?.()
      const stop = new AbortController()
      underWay.set(id, stop)
      try {
        const reply = await fetch(`${origin}/api${path}`, {
          method,
          headers: { "content-type": "application/json", authorization: `Bearer ${token}` },
          body: JSON.stringify(body),
          signal: stop.signal,
        })
        if (!inPieces || !reply.ok) return { status: reply.status, body: await reply.text() }
        const pieces = reply.body!.pipeThrough(new TextDecoderStream())
        for await (const piece of pieces) await tell("cloud:piece", id, piece)
        return { status: reply.status, body: "" }
      } catch {
        return null
      }
    },
    "theme:get": () => ({ success: true, payload: { color_mode: dark ? "dark" : "white" } }),
    ...given.channels,
  }
  const asked: Asked[] = []
  const underWay = new Map<string, AbortController>()

  const server = await screenServer(development, (request, response) => {
    asked.push({ what: request.what, values: [request.body] })
    if (cloud && !Object.hasOwn(answers, request.what)) return passOn(cloud, request, response)
    return reply(answers, request, response)
  })
  const origin = server.resolvedUrls!.local[0]!.replace(/\/$/, "")
  browser ??= startBrowser()
  // As good as a new browser: nothing that another screen has stored is there.
  const visit = await (await browser).createBrowserContext()
  const close = async () => {
    await visit.close()
    await server.close()
  }
  const page = await visit.newPage()
  const tell: Screen["tell"] = (event, ...values) =>
    page.evaluate(
      (text) => {
        const { standInTell } = window as unknown as { standInTell: (text: string) => void }
        standInTell(text)
      },
      encode({ event, values } satisfies Told),
    )
  await page.setViewport({ width, height })
  page.setDefaultTimeout(PATIENCE_MS)
  await page.emulateFocusedPage(true)
  page.on("pageerror", (error) => console.error("page:", error))
  page.on("console", (message) => message.type() === "error" && console.error("page:", message.text()))

  await page.exposeFunction("standInSend", async (text: string): Promise<string> => {
    const { channel, values } = decode(text) as Sent
    asked.push({ what: channel, values })
    if (channel === "cloud:stop") underWay.get(values[0] as string)?.abort()
    const handler = channels[channel as keyof Requests] as ((...values: unknown[]) => unknown) | undefined
    const answer: Answer =
      channel === "config:get-effective-url"
        ? { value: `${origin}/api` }
        : handler
          ? { value: await handler(...values) }
          : { error: `Nadie atiende ${channel}` }
    return encode(answer)
  })
  await page.evaluateOnNewDocument(
    windowScript("{ ask: standInSend, receive: (listener) => { window.standInTell = listener } }"),
  )
  if (dark) await page.evaluateOnNewDocument('localStorage.setItem("app_color_mode", "dark")')
  // The first load from the sources also bundles every package.
  await page
    .goto(`${origin}/#${route}`, { waitUntil: "networkidle0", timeout: 2 * PATIENCE_MS })
    .catch(async (failure) => {
      // Nobody else can close it, and the next screens share its browser.
      await close()
      throw failure
    })

  return {
    page,
    asked,
    answers,
    tell,
    picture: async (path) => {
      await page.screenshot({ path })
    },
    [Symbol.asyncDispose]: close,
  }
}

/** One for all the screens of a test file: starting it takes longer than most tests. */
let browser: Promise<Browser> | undefined

const startBrowser = async () => {
  const started = await launch({
    executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
    args: [
      ...LANGUAGE_ARGUMENTS,
      `--disable-features=${NO_ADDRESS_BAR}`,
      ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
    ],
    timeout: PATIENCE_MS,
  })
  // One that crashes takes its test with it, not the rest of the file.
  started.once("disconnected", () => {
    browser = undefined
  })
  return started
}

afterAll(async () => {
  await (await browser)?.close()
})

interface ScreenOptions {
  /** Who is signed in. */
  as?: Person
  dark?: boolean
  width?: number
  height?: number
  /** From the sources, for what the build leaves out. Every load of the page takes seconds. */
  development?: boolean
  /** In cloud mode, really signed in: this stand-in gets every request that is not among the `answers`. */
  cloud?: Cloud
  /** Payloads of the business API by method and path ("GET /inventory"), or functions that make them from the body. */
  answers?: Answers
  /** Handlers of bridge channels. */
  channels?: Channels
}

interface Screen extends AsyncDisposable {
  page: Page
  /** Every request that the page made: "POST /sales" or the name of a channel, with what it carried. */
  asked: Asked[]
  /** May be changed while the screen is open. */
  answers: Answers
  /** Sends an event of the back end to the page. */
  tell<Event extends keyof Events>(event: Event, ...values: Parameters<Events[Event]>): Promise<void>
  picture(path: string): Promise<void>
}

export { Refusal }

type Answers = Record<string, unknown>
type Channels = { [Channel in keyof Requests]?: (...values: Parameters<Requests[Channel]>) => unknown }
interface Asked {
  what: string
  values: unknown[]
}

/** What the frame of a window asks for by itself. */
const quietAnswers: Answers = {
  "GET /app-alerts/unread-count": { count: 0 },
  "GET /health": { status: "ok" },
  "GET /pos-data/items": [],
  "GET /pos-data/customers": [],
  "GET /pos-data/payment-banks": [],
  "GET /pos-data/versions": {},
}

export const NOTHING_WAITS: OutboxStatus = {
  enabled: true,
  pending: 0,
  pendingEditInvoiceIds: [],
  pendingPaymentInvoiceIds: [],
  pendingOrderCreateCount: 0,
  pendingTableIds: [],
  pendingCash: 0,
  refused: 0,
  refusedToOthers: [],
  awaitingSignIn: [],
  ticketsAwaitingSignIn: [],
  otherServers: [],
}

const quietChannels: Channels = {
  "auth:get-token": () => "token",
  "auth:logout": () => ({ success: true }),
  "config:get-mode": () => "server",
  "config:is-server-there": () => true,
  "config:may-change-mode": () => false,
  "app:get-runtime-mode": () => ({ mode: "server", connectedClients: 2 }),
  "app:get-version": () => "1.0.0",
  "deep-link:consume-pending": () => null,
  "notifications:set-badge": () => true,
  "outbox:get-status": () => NOTHING_WAITS,
  "pos:set-mode": () => ({ success: true }),
  "pos:open-window": () => ({ success: true }),
  "theme:set": () => ({ success: true }),
  "updater:is-supported": () => false,
  "updater:get-state": () => ({ status: "not-available" }),
}

const cloudChannels = ({ url }: Cloud, token: string): Channels => ({
  "auth:get-token": () => token,
  "config:get-mode": () => "cloud",
  "config:get-cloud-api-url": () => url,
  "app:get-runtime-mode": () => ({ mode: "cloud", apiUrl: url, status: "connected" }),
})

interface ApiRequest {
  what: string
  body: unknown
  head: Pick<IncomingMessage, "method" | "url" | "headers">
  bytes: Buffer
}

/** The screens, with the business API under /api. */
const screenServer = async (
  development: boolean,
  answer: (request: ApiRequest, response: ServerResponse) => void,
) => {
  const mountApi = ({ middlewares }: PreviewServer | ViteDevServer) =>
    void middlewares.use("/api", async (request, response) => {
      const bytes = await readBytes(request)
      const text = bytes.toString()
      const isJson = request.headers["content-type"] === "application/json"
      const path = new URL(request.url!, "http://api").pathname
      const body = isJson && text ? JSON.parse(text) : text
      answer({ what: `${request.method} ${path}`, body, head: request, bytes }, response)
    })
  const address = { port: 0, host: "127.0.0.1" }
  const config: InlineConfig = {
    configFile: `${import.meta.dirname}/../../../vite.config.ts`,
    root: `${import.meta.dirname}/../../../renderer`,
    logLevel: "error",
    server: { ...address, hmr: false, watch: null },
    preview: address,
    plugins: [{ name: "business-api", configureServer: mountApi, configurePreviewServer: mountApi }],
  }
  return development ? (await createServer(config)).listen() : preview(config)
}

const passOn = (
  cloud: Cloud,
  { head: { method, url, headers }, bytes }: ApiRequest,
  response: ServerResponse,
) =>
  send(cloud.url + url, { method, headers, agent: false }, (answer) => {
    // The screen may have closed meanwhile.
    if (response.destroyed) return void answer.destroy()
    pipeline(answer, response.writeHead(answer.statusCode!, answer.headers), () => {})
  })
    .on("error", () => response.destroy())
    .end(bytes)

const reply = async (answers: Answers, { what, body }: ApiRequest, response: ServerResponse) => {
  const say = (status: number, content: object) => {
    response.writeHead(status, { "Content-Type": "application/json" }).end(JSON.stringify(content))
  }
  if (!Object.hasOwn(answers, what)) {
    console.error(`Nobody answers ${what}`)
    return say(404, { success: false, error: "Ruta no encontrada" })
  }
  try {
    const answer = answers[what]
    say(200, { success: true, payload: typeof answer === "function" ? await answer(body) : answer })
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
    say(failure.status, failure.body)
  }
}
