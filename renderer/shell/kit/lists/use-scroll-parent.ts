import { type RefObject, useEffect, useState } from "react"

function scrollParentOf(element: HTMLElement): HTMLElement | null {
  const parent = element.parentElement
  return !parent || /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollParentOf(parent)
}

/** For a long list that scrolls with its page: what scrolls, and how far below its top the list begins. */
export function useScrollParent(ref: RefObject<HTMLElement | null>) {
  const [scrollElement, setScrollElement] = useState<HTMLElement | null>(null)
  const [offset, setOffset] = useState(0)

  useEffect(() => {
    const element = ref.current
    const parent = element && scrollParentOf(element)
    if (!parent) return
    setScrollElement(parent)
    // Whatever moves the list changes the size of the page around it.
    const observer = new ResizeObserver(() =>
      setOffset(
        Math.round(
          element.getBoundingClientRect().top - parent.getBoundingClientRect().top + parent.scrollTop,
        ),
      ),
    )
    for (const page of parent.children) observer.observe(page)
    return () => observer.disconnect()
  }, [ref])

  return { scrollElement, offset }
}
