import { generateClientOperationId } from "./client-operation-id.ts"

/** One idempotency key for each thing being sent: every retry repeats it, until the back end has answered for good. */
export function createOperationKeys<Subject>() {
  const keys = new Map<Subject, string>()
  return {
    ensureOperationId(subject: Subject): string {
      if (!keys.has(subject)) keys.set(subject, generateClientOperationId())
      return keys.get(subject)!
    },
    rotateOperationId: (subject: Subject) => void keys.delete(subject),
  }
}
