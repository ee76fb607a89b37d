import { useCallback, useEffect, useLayoutEffect, useRef, useState } from "react"

/** So near to its end, a list follows what is added. */
const PINNED_WITHIN = 48

/** Keeps a list at its end while the text that it ends with grows, unless the reader has scrolled up. */
export const useAutoScroll = (lastText: string | undefined) => {
  const containerRef = useRef<HTMLDivElement>(null)
  const [isPinned, setIsPinned] = useState(true)
  const follows = isPinned && lastText !== undefined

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

  useLayoutEffect(() => {
    if (follows) scrollToBottom(false)
  }, [lastText, follows, scrollToBottom])

  // A long question, or the files that go with it, take room from the list.
  useEffect(() => {
    if (!follows || !containerRef.current) return
    const observer = new ResizeObserver(() => scrollToBottom(false))
    observer.observe(containerRef.current)
    return () => observer.disconnect()
  }, [follows, scrollToBottom])

  return { containerRef, isPinned, scrollToBottom }
}
