import type { BusinessError } from "../../common/business-error.ts"

const FOREIGN_KEY_VIOLATION = "23503"

/** Runs a write that refers to a row which may be gone, and refuses in the given words when it is. */
export const refuseMissing = <T>(write: Promise<T>, refusal: () => BusinessError): Promise<T> =>
  write.catch((error) => {
    throw error?.code === FOREIGN_KEY_VIOLATION ? refusal() : error
  })
