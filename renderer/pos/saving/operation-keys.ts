import { useState } from "react"

/** The key by which the back end recognises a repeated sale. Every retry sends the same one. */
export const generateClientOperationId = (): string => crypto.randomUUID()

/**
 * Keeps one key for each ticket that is being sent. If the reply is lost and the cashier saves again, the same key goes
 * along, and the server doesn't book the sale twice. A new key comes after `rotateOperationId` (the work is done), or
 * when the content has changed. No time ends a key here. The keys of `sendOnce`, for all other changes, end after some
 * minutes.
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
