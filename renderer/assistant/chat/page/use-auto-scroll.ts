import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react"

/** So near to its end, a list follows what is added. */
const PINNED_WITHIN = 48

/** Keeps a list at its end, whatever grows in it or takes room from it, unless the reader has scrolled up. */
export const useAutoScroll = (isShown: boolean) => {
  const containerRef = useRef<HTMLDivElement>(null)
  const [isPinned, setIsPinned] = useState(true)
  const follows = isPinned && isShown

  const scrollToBottom = useCallback((smooth = true) => {
    const list = containerRef.current
    const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches
    list?.scrollTo({ top: list.scrollHeight, behavior: smooth && !isCalm ? "smooth" : "instant" })
  }, [])

  useEffect(() => {
    const list = containerRef.current
    if (!list) return
    const measure = () => setIsPinned(list.scrollHeight - list.scrollTop - list.clientHeight < PINNED_WITHIN)
    list.addEventListener("scroll", measure, { passive: true })
    return () => list.removeEventListener("scroll", measure)
  }, [])

  // A card grows the list as a text does; a long question, or the files that go with it, take room from it.
  useLayoutEffect(() => {
    const list = containerRef.current
    if (!follows || !list) return
    const observer = new ResizeObserver(() => scrollToBottom(false))
    for (const part of [list, ...list.children]) observer.observe(part)
    return () => observer.disconnect()
  }, [follows, scrollToBottom])

  return { containerRef, isPinned, scrollToBottom, follow: () => setIsPinned(true) }
}
