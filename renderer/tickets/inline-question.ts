import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react"
import { useSeenFirst } from "../shell/kit/layers/stray-clicks.ts"

/**
 * A question that takes the place of the button that raised it. The focus goes to its way out and comes back to that
 * button, and Escape withdraws the question only. Whoever missed the button beside that one, and tries again, answers
 * nothing.
 */
export function useInlineQuestion({ isBusy }: { isBusy: boolean }) {
  const [isAsking, setAsking] = useState(false)
  const opener = useRef<HTMLButtonElement>(null)
  const wayOut = useRef<HTMLButtonElement>(null)
  const hasAsked = useRef(false)
  const clicks = useSeenFirst(isAsking)

  useLayoutEffect(() => {
    hasAsked.current ||= isAsking
    if (hasAsked.current && !isBusy) (isAsking ? wayOut : opener).current?.focus()
  }, [isAsking, isBusy])

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return
    event.stopPropagation()
    if (!isBusy) setAsking(false)
  }
  return { isAsking, setAsking, opener, wayOut, frame: { "data-question": "", onKeyDown, ...clicks } }
}

/** For the `onEscapeKeyDown` of a dialog that holds such questions. */
export function keepEscapeForQuestions(event: globalThis.KeyboardEvent) {
  if (event.target instanceof Element && event.target.closest("[data-question]")) event.preventDefault()
}
