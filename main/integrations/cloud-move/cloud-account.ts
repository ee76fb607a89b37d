/*
 * Talks to the cloud service over HTTP: checks an email, registers or logs in to an account,
 * uploads a backup archive and asks about later sales. Registration and login each return a token,
 * which the caller hands to the upload and the sales query. Each call goes through `request`,
 * which turns an unsuccessful exchange into a `CloudFailure`; the exported helpers read that error
 * to tell a refusal from an unknown outcome and to word a message for the user.
 */
import { openAsBlob } from "node:fs"
import { dayOf } from "../../../common/business-day.ts"
import type { CloudMigrationInput } from "../../../common/integrations/cloud-move.ts"
import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { type Exchange, exchange, type HttpMethod } from "../../service-access/lan/lan-request.ts"
import { getCloudApiUrl } from "../../service-access/machine/machine-settings.ts"

const LIGHT_REQUEST_TIMEOUT_MS = 15_000
const UPLOAD_TIMEOUT_MS = 10 * 60_000

/** An exchange with the cloud service that did not end in a success. */
class CloudFailure extends Error {
  readonly result: Exchange

  constructor(result: Exchange) {
    super(result.outcome === "reply" ? `HTTP ${result.status}` : result.detail)
    this.result = result
  }
}

/** The service has said no, and so has done nothing. After any other failure it may have. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof CloudFailure && error.result.outcome === "reply" && error.result.status < 500

/**
 * Text from the service wins over the fallback. A 503 without any text and the fallback "X" give
 * "X (HTTP 503).", while an error that is no `CloudFailure` keeps its own message.
 */
export function describeCloudError(error: unknown, fallback: string): string {
  if (!(error instanceof CloudFailure)) return (error as Error | undefined)?.message || fallback
  const { result } = error
  if (result.outcome === "reply")
    return result.envelope?.error || result.envelope?.message || `${fallback} (HTTP ${result.status}).`
  // A missing reply without an error code is reported as a timeout, anything else as a failed
  // connection.
  return result.outcome === "no-reply" && !result.code
    ? "La conexión con la nube tardó demasiado. Revisa tu internet e inténtalo de nuevo."
    : "No se pudo conectar con la nube. Verifica tu conexión a internet."
}

/** The token of this machine's present session never goes along. */
async function request(
  method: HttpMethod,
  path: string,
  body?: object,
  token: string | null = null,
  timeoutMs = LIGHT_REQUEST_TIMEOUT_MS,
) {
  const result = await exchange({ baseUrl: getCloudApiUrl(), token }, method, path, body, timeoutMs)
  // A 200 whose envelope says `success: false` is a failure too, and `isRefusal` then counts it as
  // a refusal because its status is below 500.
  const isAccepted = result.outcome === "reply" && result.status < 300 && result.envelope?.success !== false
  if (!isAccepted) throw new CloudFailure(result)
  // A success without a payload becomes an empty object, so callers that need a field must check
  // for it themselves.
  return (result.envelope?.payload ?? {}) as Record<string, unknown>
}

function extractToken({ access_token }: Record<string, unknown>, missing: string): string {
  // This is a plain error, so `isRefusal` answers false: the service accepted the request, and a
  // registration may already have created the account.
  if (typeof access_token !== "string" || !access_token) throw new Error(missing)
  return access_token
}

export async function checkEmailAvailable(email: string): Promise<boolean> {
  const { available } = await request("POST", "/auth/check", { email })
  if (typeof available !== "boolean") throw new Error("La nube no respondió si el correo está disponible.")
  return available
}

export async function registerCloudAccount(input: CloudMigrationInput): Promise<string> {
  const payload = await request("POST", "/auth/register", { ...input, from_offline_migration: true })
  return extractToken(payload, "El registro en la nube no devolvió un token de sesión.")
}

export async function loginCloudAccount({ email, password }: CloudMigrationInput): Promise<string> {
  const payload = await request("POST", "/auth/user", { username: email, password })
  return extractToken(payload, "El inicio de sesión en la nube no devolvió un token.")
}

export async function uploadBackup(token: string, name: string, path: string): Promise<void> {
  const form = new FormData()
  // The blob reads from disk as it is sent, so the file must stay in place and unchanged until the
  // upload ends.
  form.set("file", await openAsBlob(path, { type: "application/zip" }), `${name}.zip`)
  await request("POST", "/backup/restore", form, token, UPLOAD_TIMEOUT_MS)
}

/** Whether anybody has sold in the account since then. */
export async function hasSalesSince(token: string, since: number): Promise<boolean> {
  // In the evening the shop's day is yesterday's by UTC: these two cover either calendar.
  const [dateFrom, dateTo] = [dayOf(new Date(since)), new Date().toISOString().slice(0, 10)]
  const path = `/pos-reports/sales?dateFrom=${dateFrom}&dateTo=${dateTo}&showDeleted=true`
  const { tickets } = await request("GET", path, undefined, token)
  if (!Array.isArray(tickets)) throw new Error("La nube no respondió si la cuenta ya tiene ventas.")
  // The query works in whole days, so sales made earlier on the first day are sorted out here, by
  // the millisecond.
  return (tickets as SalesReportRow[]).some(({ createdAt }) => Date.parse(createdAt) > since)
}
