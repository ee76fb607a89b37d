import { setTimeout as wait } from "node:timers/promises"
import { BusinessError } from "../../../common/business-error.ts"
import { createChangeKeys } from "../../../common/change-keys.ts"
import {
  DUPLICATE_OPERATION,
  NO_ANSWER,
  OUT_OF_SERVICE,
  REPEAT_SKIPPED,
  SERVER_AWAY,
} from "../../../common/refusal-codes.ts"
import { asWrite } from "../../database/restore-flag.ts"
import { renewOwnSession } from "../../identity/session-renewal.ts"
import { getToken } from "../../identity/stored-session.ts"
import { claimsOf } from "../../identity/tokens.ts"
import { broadcast } from "../bridge/channels.ts"
import { operationIdOf } from "../idempotency.ts"
import { getAppMode, getEffectiveApiUrl, isRemoteMode } from "../machine/machine-settings.ts"
import { describeFailure } from "../rest/failure-reply.ts"
import {
  type Destination,
  type Exchange,
  exchange,
  type HttpMethod,
  type ReplyEnvelope,
} from "./lan-request.ts"

const DEFAULT_TIMEOUT_MS = 15_000
const MAX_ATTEMPTS = 3
const RETRY_STEP_MS = 200
const LOGGED_LETTERS = 200
/** No connection stood, so the server has done nothing. */
const TRANSIENT_CODES = new Set(["ECONNREFUSED", "EHOSTUNREACH", "ENETUNREACH", "EAI_AGAIN"])
/** The connection broke: the server may have done the work. */
const RESET_CODES = new Set(["ECONNRESET", "EPIPE"])

/** The server of the current mode and whoever is signed in on this machine. */
export const currentDestination = (): Destination => ({
  baseUrl: (getEffectiveApiUrl() ?? "").replace(/\/+$/, ""),
  token: getToken(),
})

/** Our server puts the code of a refusal in the payload; the cloud service also beside it. */
export const businessCodeOf = ({ payload, code }: ReplyEnvelope): string | undefined =>
  (payload as { code?: string } | null | undefined)?.code ?? code

/** A till's reads come this way as well: its windows hear at once that their session has ended. */
async function ask(...request: Parameters<typeof exchange>) {
  const [destination] = request
  const result = await exchange(...request)
  const envelope = result.outcome === "reply" && result.envelope?.success === false && result.envelope
  const isOver = envelope && (result.status === 401 || businessCodeOf(envelope) === OUT_OF_SERVICE)
  if (isOver && destination.token && destination.token === getToken()) broadcast("auth:session-ended")
  return result
}

const isSuccessStatus = (status: number) => status >= 200 && status < 300

/** Servers of older versions know no keys: they would do a repeated change again. */
const serversWithKeys = new Set<string>()

const changeKeys = createChangeKeys()

/**
 * Asks the remote server, and asks again if that can't do the work twice. It never throws: a failure is a reply with
 * `success: false`.
 */
export async function lanFetch(
  method: HttpMethod,
  path: string,
  body?: unknown,
  timeoutMs = DEFAULT_TIMEOUT_MS,
): Promise<ReplyEnvelope> {
  const destination = currentDestination()
  const { baseUrl, token } = destination
  const isKeyed = method === "GET" || operationIdOf(body) !== undefined
  // The cloud service knows the keys in bodies only.
  const keyed =
    !isKeyed && getAppMode() === "client"
      ? changeKeys.begin(JSON.stringify([baseUrl, claimsOf(token).user_id, method, path, body]), {
          isSetting: method !== "POST",
        })
      : undefined
  for (let attempt = 1; ; attempt++) {
    const result = await ask(destination, method, path, body, timeoutMs, keyed?.change.key)
    if (result.outcome === "reply") {
      if (result.isRepeat !== undefined) serversWithKeys.add(baseUrl)
      // A Wi-Fi's page is no answer of the server's.
      if (keyed && result.envelope && result.status < 500) changeKeys.end(keyed.change)
      if (result.isRepeat && keyed?.isRepeat) {
        return { success: false, error: REPEAT_SKIPPED, code: DUPLICATE_OPERATION }
      }
    }
    if (result.outcome !== "no-reply") return envelopeOf(result)
    console.error(`[lanFetch] ${method} ${path} → ${result.detail}`)
    const code = result.code ?? ""
    const isRepeatable = isKeyed || serversWithKeys.has(baseUrl)
    const mayRetry = TRANSIENT_CODES.has(code) || (isRepeatable && RESET_CODES.has(code))
    if (!mayRetry || attempt === MAX_ATTEMPTS) return envelopeOf(result)
    const pause = RETRY_STEP_MS * attempt
    console.warn(
      `[lanFetch] ${method} ${path} reintento ${attempt}/${MAX_ATTEMPTS - 1} en ${pause}ms (${code})`,
    )
    await wait(pause)
  }
}

const NOBODY: ReplyEnvelope = { success: false, error: SERVER_AWAY, code: NO_ANSWER }

/** What nobody answered is told in one sentence, also where a Wi-Fi's page came in place of the server's reply. */
export function envelopeOf(result: Exchange): ReplyEnvelope {
  if (result.outcome === "no-reply") return NOBODY
  if (result.outcome === "invalid-address") return { success: false, error: result.detail }
  const { status, body, envelope } = result
  if (!envelope && body) {
    console.error(`[lanFetch] HTTP ${status}: ${body.slice(0, LOGGED_LETTERS)}`)
    return NOBODY
  }
  if (isSuccessStatus(status)) return envelope ?? { success: true }
  if (!envelope) return { success: false, error: `HTTP ${status}` }
  const error = envelope.error || envelope.message || `HTTP ${status}`
  return { success: false, error, code: businessCodeOf(envelope) }
}

export interface ClassifiedResponse {
  /** Nothing came from the server: no reply at all, or one of something that stands in its way. */
  transportError: boolean
  /** The server did what it was asked. */
  accepted: boolean
  /** 0 without a reply. */
  status: number
  /** A 500 that is a refusal, and no crash. */
  isRefused?: boolean
  /** Whole, whatever the status. */
  envelope: ReplyEnvelope
  errorDetail?: string
}

/** Asks once, and tells a refusal from a server that was not reached. */
export async function lanFetchClassified(
  method: HttpMethod,
  path: string,
  body?: unknown,
  { timeoutMs = DEFAULT_TIMEOUT_MS, destination = currentDestination() } = {},
): Promise<ClassifiedResponse> {
  const result = await ask(destination, method, path, body, timeoutMs)
  if (result.outcome === "reply" && result.envelope && isServersReply(result.status, result.envelope)) {
    const { status, envelope, isRefused } = result
    const accepted = isSuccessStatus(status) && envelope.success !== false
    return {
      transportError: false,
      accepted,
      status,
      isRefused,
      envelope,
      errorDetail: envelope.error || envelope.message,
    }
  }
  const detail =
    result.outcome === "reply" ? `La respuesta no es del servidor (HTTP ${result.status})` : result.detail
  const transportError = result.outcome !== "invalid-address"
  if (transportError) console.error(`[lanFetchClassified] ${method} ${path} → ${detail}`)
  const envelope = transportError ? NOBODY : { success: false }
  return { transportError, accepted: false, status: 0, envelope, errorDetail: envelope.error ?? detail }
}

/** A captive portal or a proxy answers too, with any status, and has delivered nothing. */
function isServersReply(status: number, envelope: ReplyEnvelope): boolean {
  if (isSuccessStatus(status)) return "success" in envelope || "payload" in envelope
  const isRefusal =
    envelope.success === false || envelope.error || envelope.message || businessCodeOf(envelope)
  return status >= 400 && Boolean(isRefusal)
}

export type LanResult<Payload> =
  | { success: true; payload: Payload; error?: undefined; code?: undefined }
  | { success: false; payload: null; error?: string; code?: string }

type Local<Payload> = () => Payload | Promise<Payload>

/**
 * Does the work of a channel: a till asks its server by the path, a server runs `local` itself. A refusal looks the same
 * from both, with its text and code.
 */
export async function lanOrLocal<Payload>(
  method: HttpMethod,
  path: string,
  body: unknown,
  local: Local<Payload>,
): Promise<LanResult<Payload>> {
  try {
    if (!isRemoteMode()) {
      if (method === "GET") return { success: true, payload: await local() }
      const payload = await asWrite(local)
      await renewOwnSession()
      return { success: true, payload }
    }
    const reply = await lanFetch(method, path, body)
    if (reply.success !== false) return { success: true, payload: (reply.payload ?? null) as Payload }
    return { success: false, payload: null, error: reply.error || reply.message, code: businessCodeOf(reply) }
  } catch (error) {
    if (!(error instanceof BusinessError)) console.error(`[lanOrLocal] ${method} ${path}:`, error)
    const { reply } = describeFailure(error)
    return { success: false, payload: null, error: reply.error, code: reply.payload?.code }
  }
}

export const lanGet = <Payload>(path: string, local: Local<Payload>) =>
  lanOrLocal("GET", path, undefined, local)
