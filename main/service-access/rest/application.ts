import { isUtf8 } from "node:buffer"
import express, {
  type ErrorRequestHandler,
  type Express,
  type Request,
  type RequestHandler,
  type Response,
} from "express"
import qs from "qs"
import { BusinessError, invalidInput } from "../../../common/business-error.ts"
import { RENEWED_TOKEN_HEADER } from "../../identity/session-renewal.ts"
import { operationIdOf } from "../idempotency.ts"
import { clientTrackerMiddleware } from "./client-tracker.ts"
import { createDoOnce, keyOf, REPEAT_HEADER } from "./done-once.ts"
import { describeFailure } from "./failure-reply.ts"
import { FileReply } from "./file-reply.ts"
import { behindGate, isRestore, maintenanceMiddleware } from "./maintenance-gate.ts"
import { authMiddleware } from "./request-authentication.ts"
import {
  listRoutes,
  type Resource,
  type Route,
  type RouteRequest,
  runRoute,
  WithWarnings,
} from "./resource.ts"
import { envelopeInPieces, isLong, streamTo } from "./streamed-replies.ts"

const BODY_LIMIT = "10mb"
/** Reading a long body holds up everybody, so a stranger may send no more than a sign-in takes. */
const PUBLIC_BODY_LIMIT = "10kb"
const BYTE_TYPES = ["application/zip", "application/octet-stream"]
/** Beyond its limit the parser turns a list into a record, and a report filters by many products at once. */
const LONGEST_QUERY_LIST = 5000

/** A new REST application, not yet listening. The order of its steps matters to callers: see each step. */
export function createApp(resources: readonly Resource[]): Express {
  const app = express()
  const publicPaths = publicPathsOf(resources)
  app.disable("x-powered-by")
  app.disable("etag")
  app.set("query parser", (text: string) => qs.parse(text, { arrayLimit: LONGEST_QUERY_LIST }))
  // A preflight is answered here and so never needs a token.
  app.use(corsMiddleware)
  app.use(loggingMiddleware)
  app.use(authMiddleware(publicPaths))
  app.use([...publicPaths], bodyParsers(PUBLIC_BODY_LIMIT))
  app.use(bodyParsers(BODY_LIMIT))
  app.use(clientTrackerMiddleware)
  app.use(maintenanceMiddleware)
  registerRoutes(app, resources)
  app.use((_request, response) => {
    response.status(404).json({ success: false, error: "Ruta no encontrada" })
  })
  app.use(errorMiddleware)
  return app
}

/** A body that another step has read is left as it is. */
const bodyParsers = (limit: string) => [
  express.json({ limit, verify: refuseOtherEncodings }),
  express.urlencoded({ extended: true, limit }),
]

/** An old script may send Latin-1 without saying so: every accent in it would be lost. */
function refuseOtherEncodings(_request: unknown, _response: unknown, body: Buffer, encoding: string) {
  if (encoding === "utf-8" && !isUtf8(body)) throw invalidInput("El contenido de la solicitud no es UTF-8")
}

const publicPathsOf = (resources: readonly Resource[]) =>
  new Set(
    listRoutes(resources)
      .filter(({ route }) => route.access === "public")
      .map(({ path }) => path),
  )

function registerRoutes(app: Express, resources: readonly Resource[]) {
  const doOnce = createDoOnce()
  for (const { method, path, route } of listRoutes(resources)) {
    app[method.toLowerCase() as Lowercase<typeof method>](path, answer(route, doOnce))
  }
}

const answer =
  (route: Route, doOnce: ReturnType<typeof createDoOnce>): RequestHandler =>
  async (request, response) => {
    const asked: RouteRequest = {
      params: request.params as Record<string, string>,
      query: request.query,
      body: request.body ?? {},
      address: request.ip ?? "unknown",
      origin: request.get("Origin"),
      upload: request.is(BYTE_TYPES) ? request : undefined,
    }
    const run = () => behindGate(request, () => runRoute(route, asked))
    const key = isClaimedHere(route, request, asked) && keyOf(request)
    const { payload, isRepeat } = key
      ? await doOnce(key, request, run)
      : { payload: await run(), isRepeat: false }
    if (isRepeat) response.set(REPEAT_HEADER, "true")
    if (payload instanceof FileReply) return payload.sendTo(response)
    response.status(route.status ?? 200)
    if (isLong(payload)) return streamTo(response.type("json"), envelopeInPieces(payload))
    const content = payload instanceof WithWarnings ? payload : { payload: payload ?? null }
    response.json({ success: true, ...content })
  }

/**
 * Whether the request's key is claimed here. A sale or a purchase has its key in its body, and its service claims that
 * one. A sign-in and a restore need none: they add nothing to the books.
 */
const isClaimedHere = (route: Route, { method, path }: Request, { body, upload }: RouteRequest) =>
  method !== "GET" && route.access !== "public" && !upload && !operationIdOf(body) && !isRestore(path)

/** Tells a refusal from a crash, which may have the same status. */
const REFUSED_HEADER = "Refused"

const CORS_HEADERS = {
  "Access-Control-Allow-Origin": "*",
  "Access-Control-Allow-Headers":
    "Origin, X-Requested-With, Content-Type, Accept, Authorization, Idempotency-Key",
  "Access-Control-Expose-Headers": `${REPEAT_HEADER}, ${REFUSED_HEADER}, ${RENEWED_TOKEN_HEADER}`,
  // On every answer: it tells callers that this server knows a change by its key.
  [REPEAT_HEADER]: "false",
  "Access-Control-Allow-Methods": "GET, POST, PUT, DELETE, PATCH, OPTIONS",
}

function corsMiddleware(request: Request, response: Response, next: () => void) {
  response.set(CORS_HEADERS)
  if (request.method === "OPTIONS") response.sendStatus(200)
  else next()
}

/** The path alone: a query can carry the names and numbers of customers. */
const loggingMiddleware: RequestHandler = (request, response, next) => {
  const { method, path } = request
  const start = performance.now()
  response.on("finish", () => {
    console.log(`[HTTP] ${method} ${path} ${response.statusCode} ${Math.round(performance.now() - start)} ms`)
  })
  next()
}

const errorMiddleware: ErrorRequestHandler = (error, request, response, next) => {
  const { status, reply } = describeFailure(error)
  const isRefusal = error instanceof BusinessError
  if (status >= 500 && !isRefusal) console.error(`[HTTP] ${request.method} ${request.path}:`, error)
  if (response.headersSent) return next(error)
  if (status === 500 && isRefusal) response.set(REFUSED_HEADER, "true")
  response.status(status).json(reply)
}
