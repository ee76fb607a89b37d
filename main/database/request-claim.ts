import { AsyncLocalStorage } from "node:async_hooks"
import type { Tx } from "./data-source.ts"

type Claim = (tx: Tx) => Promise<void>

const requestClaim = new AsyncLocalStorage<{ claim?: Claim }>()

/** The first transaction of `work` also runs `claim`, so that both are done or neither. */
export const withClaim = <Result>(claim: Claim, work: () => Result): Result =>
  requestClaim.run({ claim }, work)

/**
 * Keeps the claim out of the transactions of `work`. An import, for one, stores its products in several: with the first
 * of them the whole import would count as done.
 */
export const besideClaim = <Result>(work: () => Result): Result => requestClaim.run({}, work)

/** `run` with the request's claim as its first step, if no earlier transaction has taken it. */
export async function claiming<Result>(run: (claim: Claim | undefined) => Promise<Result>): Promise<Result> {
  const request = requestClaim.getStore()
  const claim = request?.claim
  if (!request || !claim) return run(undefined)
  request.claim = undefined
  try {
    return await run(claim)
  } catch (error) {
    request.claim = claim
    throw error
  }
}
