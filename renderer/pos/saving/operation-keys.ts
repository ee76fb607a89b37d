import { useState } from "react"
import { generateClientOperationId } from "./client-operation-id.ts"

/**
 * One idempotency key for each thing being sent, so that one whose reply was lost is not booked twice.
 * Every retry repeats the key, until the work is done (`rotateOperationId`) or the content is another.
 */
export function createOperationKeys<Subject>() {
  const unconfirmed = new Map<Subject, { key: string; content: string | undefined }>()
  return {
    ensureOperationId(subject: Subject, request?: unknown): string {
      const content = JSON.stringify(request)
      const kept = unconfirmed.get(subject)
      const key = kept && kept.content === content ? kept.key : generateClientOperationId()
      unconfirmed.set(subject, { key, content })
      return key
    },
    rotateOperationId: (subject: Subject) => void unconfirmed.delete(subject),
  }
}

/** The keys of one screen, for as long as it is shown. */
export const useOperationKeys = <Subject>() => useState(createOperationKeys<Subject>)[0]
