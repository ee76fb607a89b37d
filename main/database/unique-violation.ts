import type { BusinessError } from "../../common/business-error.ts"

const UNIQUE_VIOLATION = "23505"

/**
 * Runs a write whose unique values the database guards, and refuses in the given words when one is taken. Asking
 * first whether it is free would leave a gap in which somebody else takes it.
 */
export async function refuseDuplicates<T>(write: Promise<T>, refusal: BusinessError): Promise<T> {
  try {
    return await write
  } catch (error) {
    throw (error as { code?: unknown } | null)?.code === UNIQUE_VIOLATION ? refusal : error
  }
}
