import { useEffect, useState } from "react"

/** How long a button says that it copied. */
const COPIED_MS = 1600

/**
 * Whether a text was copied a moment ago, and how to copy one: `copy` gives whether the clipboard took it. Another
 * copy starts the time again.
 */
export function useCopied(lasts = COPIED_MS) {
  const [copiedAt, setCopiedAt] = useState<number>()
  useEffect(() => {
    if (copiedAt === undefined) return
    const timer = setTimeout(() => setCopiedAt(undefined), lasts)
    return () => clearTimeout(timer)
  }, [copiedAt, lasts])

  const copy = (text: string) =>
    navigator.clipboard.writeText(text).then(
      () => {
        setCopiedAt(performance.now())
        return true
      },
      () => false,
    )
  return { hasCopied: copiedAt !== undefined, copy }
}
