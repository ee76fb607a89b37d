import { AsyncLocalStorage } from "node:async_hooks"
import { once } from "node:events"
import { globSync, mkdtempSync } from "node:fs"
import { createServer } from "node:http"
import { tmpdir } from "node:os"
import { join } from "node:path"
import express, { type ErrorRequestHandler, type Response as Reply, type Request } from "express"
import type { BusinessMode } from "../../../../common/access/profile.ts"
import { type CurrentUser, runWithHttpUser } from "../../../../main/identity/acting-user.ts"
import { type Right, requireRight } from "../../../../main/identity/rights.ts"
import { describeFailure } from "../../../../main/service-access/rest/failure-reply.ts"
import { findFreePort } from "../free-port.ts"
import { Refusal } from "../refusal.ts"
import { envelopeOf, type Onward, payloadOf, startRealServer } from "./real-server.ts"
import { type CloudRequest, callerOf, MAIN_COMPANY, matcherOf, type Signature } from "./request.ts"
import { type Audience, serveSockets } from "./sockets.ts"

/**
 * The cloud service, for tests and for a developer's screen. It stands in front of the real REST server on this
 * process's database, so sign-in, sales, stock and money are real. What only the cloud keeps is in `features/`.
 *
 *   useTestDatabase()
 *   const cloud = await startCloud({ posMode: "restaurant" })
 *   const till = useApplication({ cloud, as: "cajero" })
 *
 * It keeps no process alive, so a test file need not close it.
 */
export async function startCloud(options: CloudOptions = {}): Promise<Cloud> {
  const cloud = new Cloud(options, await startRealServer())
  for (const file of globSync(join(import.meta.dirname, "features/*.ts")).sort()) {
    if (!file.endsWith(".test.ts")) cloud.feature((await import(file)).default)
  }
  await cloud.comeBack()
  return cloud
}

interface CloudOptions {
  posMode?: BusinessMode
  electronicBilling?: boolean
}

/** The default export of each file of `features/`: it adds its routes and gives its state, new for each stand-in. */
type Feature<State> = (cloud: Cloud) => State

interface RouteOptions {
  /** "signed-in" unless given. On a public route there may be no `user`. */
  access?: "public" | Right
  status?: 200 | 201
}

/** Gives the payload of the reply; a route may give a whole `Response` instead. */
type Handler = (request: CloudRequest) => unknown
/** `next` gives the payload of the route or of the real server; it may be handed another body. */
type Wrapper<Payload> = (request: CloudRequest, next: (body?: object) => Promise<Payload>) => unknown

interface Heard {
  /** "POST /sales" */
  what: string
  query: CloudRequest["query"]
  body: CloudRequest["body"]
}

/** A service is seldom at the root of its host: whoever forgets that fails here. */
const PREFIX = "/api"

const CORS_HEADERS = {
  "Access-Control-Allow-Origin": "*",
  "Access-Control-Allow-Headers": "Content-Type, Accept, Authorization",
  "Access-Control-Allow-Methods": "GET, POST, PUT, DELETE, PATCH, OPTIONS",
}

// The tokens' secret is made at first use: in a folder of this run, not in that of the person who runs it.
process.env.TENDALIX_DATA_FOLDER ??= mkdtempSync(join(tmpdir(), "tendalix-test-"))

type Matching<Rest> = Rest & { match: ReturnType<typeof matcherOf> }

export class Cloud {
  /** What TENDALIX_CLOUD_API_URL names. */
  url = ""
  /** Every request, in the order of arrival. */
  readonly heard: Heard[] = []
  readonly options: CloudOptions
  readonly #real: Awaited<ReturnType<typeof startRealServer>>
  readonly #states = new Map<Feature<unknown>, unknown>()
  readonly #routes: Matching<RouteOptions & { handler: Handler }>[] = []
  readonly #wrappers: Matching<{ wrapper: Wrapper<unknown> }>[] = []
  readonly #obstacles = new Set<Matching<{ meet: () => unknown }>>()
  readonly #current = new AsyncLocalStorage<{ companyId: number; reply: Reply }>()
  readonly #server = createServer(this.#application()).unref()
  readonly #sockets = serveSockets(this.#server, PREFIX)

  constructor(options: CloudOptions, real: Awaited<ReturnType<typeof startRealServer>>) {
    this.options = options
    this.#real = real
    this.#server.keepAliveTimeout = 0
  }

  /** A feature's state, for a test or for another feature: `cloud.feature(profile).posMode = "lender"`. */
  feature<State>(feature: Feature<State>): State {
    if (!this.#states.has(feature)) this.#states.set(feature, feature(this))
    return this.#states.get(feature) as State
  }

  /** Answers in place of the real server, and refuses by throwing. Of two for one path the later wins. */
  route(signature: Signature, handler: Handler, options: RouteOptions = {}): void {
    this.#routes.push({ match: matcherOf(signature), handler, ...options })
  }

  /** Wraps a call. A refusal is thrown by `next`, so what comes after it happens only on success. */
  around<Payload>(signature: Signature, wrapper: Wrapper<Payload>): void {
    this.#wrappers.push({ match: matcherOf(signature), wrapper: wrapper as Wrapper<unknown> })
  }

  /** Tells a company's windows. During a request they are the caller's, and hear of it after the reply. */
  emit(event: string, payload: unknown = {}, audience: Partial<Audience> = {}): void {
    const { companyId = MAIN_COMPANY, reply } = this.#current.getStore() ?? {}
    const send = () => this.#sockets.emit(event, payload, { companyId, ...audience })
    if (reply && !reply.closed) reply.once("close", send)
    else send()
  }

  /** Lets each feature whose state has an `addSamples` make rows to look at. */
  async addSamples(owner: CurrentUser): Promise<void> {
    for (const state of this.#states.values()) {
      await runWithHttpUser(owner, () => (state as { addSamples?(): unknown } | undefined)?.addSamples?.())
    }
  }

  /** Refuses such requests until the function that it gives is called. */
  refuse(signature: Signature, status: number, body: object | string = "Error interno"): () => void {
    return this.#obstruct(signature, () => Promise.reject(new Refusal(status, body)))
  }

  /** Keeps such requests waiting, before any of their work, until `release`. */
  hold(signature: Signature): { arrived: Promise<void>; release: () => void } {
    const arrived = Promise.withResolvers<void>()
    const released = Promise.withResolvers<void>()
    const remove = this.#obstruct(signature, () => {
      arrived.resolve()
      return released.promise
    })
    void released.promise.then(remove)
    return { arrived: arrived.promise, release: released.resolve }
  }

  /** How many windows have their realtime channel open. */
  connected = (): number => this.#sockets.count()

  /** Cuts the realtime channel until `comeBack`; requests are still answered. */
  dropSockets = (): void => this.#sockets.drop()

  /** Nothing answers until `comeBack`. */
  async goAway(): Promise<void> {
    this.dropSockets()
    await new Promise((resolve) => this.#server.close(resolve).closeAllConnections())
  }

  async comeBack(): Promise<void> {
    this.#sockets.reopen()
    if (this.#server.listening) return
    this.url ||= `http://127.0.0.1:${await findFreePort()}${PREFIX}`
    await once(this.#server.listen(Number(new URL(this.url).port), "127.0.0.1"), "listening")
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.goAway()
    this.#real.close()
  }

  #obstruct(signature: Signature, meet: () => unknown) {
    const obstacle = { match: matcherOf(signature), meet }
    this.#obstacles.add(obstacle)
    return () => void this.#obstacles.delete(obstacle)
  }

  #application() {
    return express()
      .disable("etag")
      .use((request, reply, next) => {
        reply.set(CORS_HEADERS)
        if (request.method === "OPTIONS") reply.sendStatus(200)
        else next()
      })
      .use(PREFIX, express.raw({ type: () => true, limit: "60mb" }), (asked, reply) =>
        this.#answer(asked, reply),
      )
      .use(replyWithFailure)
  }

  async #answer(asked: Request, reply: Reply): Promise<void> {
    const what = `${asked.method} ${asked.path}`
    const { authorization, "content-type": type } = asked.headers
    const onward: Onward = {
      method: asked.method,
      path: asked.url,
      headers: { authorization, "content-type": type },
      body: asked.body,
    }
    const query = Object.fromEntries(new URL(asked.url, this.url).searchParams)
    const body = type?.startsWith("application/json") && asked.body?.length ? JSON.parse(asked.body) : {}
    this.heard.push({ what, query, body })
    for (const { match, meet } of [...this.#obstacles]) if (match(what)) await meet()

    const route = this.#routes.findLast(({ match }) => match(what))
    const wrappers = this.#wrappers.filter(({ match }) => match(what))
    if (!route && wrappers.length === 0) return relay(await this.#real.send(onward), reply)

    const caller = await callerOf(authorization?.replace("Bearer ", ""))
    // Who may make a call that is only wrapped is for the real server to say.
    const access = route ? (route.access ?? "signed-in") : what === "POST /auth/user" ? "public" : "any-token"
    if (!caller && access !== "public") throw new Refusal(401, "No autorizado")
    const json = (content: unknown) => ({
      headers: { authorization, "content-type": "application/json" },
      body: JSON.stringify(content),
    })
    const request: CloudRequest = {
      ...{ companyId: MAIN_COMPANY, ...caller, user: caller?.user as CurrentUser },
      ...{ params: {}, query, body },
      form: () => new Response(asked.body, { headers: { "content-type": type ?? "" } }).formData(),
      ask: async (signature, content) => {
        const [method, path] = signature.split(" ") as [string, string]
        return payloadOf(await this.#real.send({ method, path, ...json(content) }))
      },
    }

    let status: number = route?.status ?? 200
    let warnings: unknown
    const step = async (depth: number, sent: CloudRequest["body"]): Promise<unknown> => {
      const layer = wrappers[depth]
      const seen = { ...request, body: sent, params: (layer ?? route)?.match(what) ?? {} }
      if (layer) return layer.wrapper(seen, (changed = sent) => step(depth + 1, changed as typeof sent))
      if (route) return route.handler(seen)
      const real = await this.#real.send(sent === body ? onward : { ...onward, ...json(sent) })
      status = real.status
      const envelope = await envelopeOf(real)
      warnings = envelope.warnings
      return envelope.payload
    }
    const work = async () => {
      if (access !== "public") await requireRight(access)
      return step(0, body)
    }
    const payload = await this.#current.run({ companyId: request.companyId, reply }, () =>
      caller ? runWithHttpUser(caller.user, work) : work(),
    )
    if (payload instanceof Response) await relay(payload, reply)
    else reply.status(status).json({ success: true, payload: payload ?? null, warnings })
  }
}

/** Each chunk leaves before the next is asked for, so that a cut loses nothing of what came before it. */
async function relay({ status, headers, body }: Response, reply: Reply): Promise<void> {
  const content = [...headers].filter(([name]) => name.startsWith("content-"))
  reply.writeHead(status, Object.fromEntries(content)).flushHeaders()
  try {
    for await (const chunk of body ?? []) await new Promise((sent) => reply.write(chunk, sent))
    reply.end()
  } catch {
    reply.destroy()
  }
}

const replyWithFailure: ErrorRequestHandler = (error, { method, path }, reply, _next) => {
  if (error instanceof Refusal) return void reply.status(error.status).json(error.body)
  const failure = describeFailure(error)
  if (failure.status >= 500) console.error(`[cloud] ${method} ${path}:`, error)
  reply.status(failure.status).json(failure.reply)
}
