import { useState } from "react"

/** The key by which the back end recognises a repeated sale. Every retry sends the same one. */
export const generateClientOperationId = (): string => crypto.randomUUID()

/**
 * One key for each ticket being sent, so that one whose reply was lost is not booked twice. Every retry repeats it until
 * the work is done (`rotateOperationId`) or the content is another, however long that takes: other changes go by the
 * keys of `sendOnce`, which pass a repeat after some minutes for a second change.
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
