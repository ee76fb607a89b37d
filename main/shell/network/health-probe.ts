/** What a server says of itself, as far as it says anything; every field may be missing or of another kind. */
export type HealthClaims = Record<string, unknown>

export interface HealthAnswer {
  status: number
  ok: boolean
  /** Whether the body is our envelope of a success. */
  success: boolean
  payload: HealthClaims | undefined
}

/** Asks the REST server at an address how it is. Fails only when no answer comes in time. */
export async function askHealth(address: string, timeoutMs: number): Promise<HealthAnswer> {
  const response = await fetch(`${address}/health`, { signal: AbortSignal.timeout(timeoutMs) })
  const body = await response.json().catch(() => undefined)
  const payload = body?.payload && typeof body.payload === "object" ? body.payload : undefined
  return { status: response.status, ok: response.ok, success: body?.success === true, payload }
}
