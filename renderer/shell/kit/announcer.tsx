import { useEffect } from "react"
import { create } from "zustand"

const useWords = create(() => ({ text: "" }))

/** Has a screen reader say what only the eye would notice. An empty text says nothing. */
export const useAnnouncement = (text: string) =>
  useEffect(() => {
    if (text) useWords.setState({ text })
    return () => useWords.setState((last) => (last.text === text ? { text: "" } : last))
  }, [text])

/** Stands once in every window: a region is read aloud only where it is there before its text. */
export const Announcer = () => (
  // A dialog hides all but live regions from a screen reader. At its own place it would add a page to what is printed.
  <p role="status" aria-live="polite" className="sr top-0">
    {useWords(({ text }) => text)}
  </p>
)
