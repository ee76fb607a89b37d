import { useEffect, useState } from "react"
import { useSearchParams } from "react-router"

const HIGHLIGHT_DURATION_MS = 3000

/**
 * The expense that the notice of a due period has led to, for a while. The list is read again first:
 * the one in the cache is older than that period.
 */
export function useHighlight(readAgain: () => Promise<unknown>, hasCards: boolean): number | undefined {
  const [query, setQuery] = useSearchParams()
  const named = Number(query.get("highlight")) || undefined
  const [readFor, setReadFor] = useState<number>()
  const [highlighted, setHighlighted] = useState<number>()

  useEffect(() => {
    if (named) readAgain().then(() => setReadFor(named))
  }, [named, readAgain])

  useEffect(() => {
    if (!named || readFor !== named || !hasCards) return
    setReadFor(undefined)
    setHighlighted(named)
    setQuery(
      [...query].filter(([name]) => name !== "highlight"),
      { replace: true },
    )
  }, [named, readFor, hasCards, query, setQuery])

  useEffect(() => {
    if (!highlighted) return
    const card = document.querySelector(`[data-fixed-expense-id="${highlighted}"]`)
    card?.scrollIntoView({ behavior: "smooth", block: "center" })
    const fading = setTimeout(() => setHighlighted(undefined), HIGHLIGHT_DURATION_MS)
    return () => clearTimeout(fading)
  }, [highlighted])

  return highlighted
}
