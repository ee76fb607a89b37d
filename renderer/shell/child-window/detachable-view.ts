import { useEffect, useEffectEvent, useRef } from "react"
import { alertFailure } from "../forms/alert-failure.ts"
import { useUserPref } from "../use-user-pref.ts"

interface ViewRules<Subject, Mode> {
  /** The name under which each user's choice is kept. */
  preference: string
  /** The ways in which it shows inside the window that opens it. The first is the default. */
  modes: readonly [Mode, ...Mode[]]
  openWindow(subject: Subject): Promise<unknown>
  switchToInApp(subject: Subject, mode: Mode): Promise<unknown>
  onOpenInApp(listener: (subject: Subject & { mode?: Mode }) => void): () => void
}

/** A view that opens as a dialog or in a window of its own, as each user last chose, and can change between them. */
export function detachableView<Subject extends object, const Mode extends string = "modal">(
  rules: ViewRules<Subject, Mode>,
) {
  const { preference, modes } = rules
  const [defaultMode] = modes

  return {
    /**
     * For whoever shows it in this window; no subject means closed. Draw it only while there is a `mode`: there is
     * none until the stored choice is known, and a user who prefers the window gets that, and `onClose` is called.
     */
    useInApp(subject: Subject | null | undefined, onClose: () => void) {
      const isOpen = Boolean(subject)
      const [stored, selectMode, isRead] = useUserPref(preference, defaultMode, { enabled: isOpen })
      const isDecided = isOpen && isRead
      const leaves = isDecided && stored === "window"
      const hasLeft = useRef(false)

      useEffect(() => {
        if (leaves && subject && !hasLeft.current) {
          rules.openWindow(subject).catch(alertFailure)
          onClose()
        }
        hasLeft.current = leaves
      })
      return {
        mode: isDecided && !leaves ? (modes.find((mode) => mode === stored) ?? defaultMode) : undefined,
        selectMode: selectMode as (mode: Mode | "window") => Promise<void>,
      }
    },

    /** For the page of its own window: what choosing a mode does there. */
    useInWindow(subject: Subject | null | undefined) {
      const [, store] = useUserPref(preference, defaultMode, { enabled: false })
      return async (mode: Mode | "window") => {
        if (mode === "window" || !subject) return
        await store(mode)
        await rules.switchToInApp(subject, mode).catch(alertFailure)
      }
    },

    /** For the host that takes the view back from its window. */
    useReturn(open: (subject: Subject) => void) {
      const [, store] = useUserPref(preference, defaultMode, { enabled: false })
      const takeBack = useEffectEvent((subject: Subject & { mode?: Mode }) => {
        // The window may not have known its user yet, and the view would be sent straight out again.
        store(subject.mode ?? defaultMode)
        open(subject)
      })
      useEffect(() => rules.onOpenInApp((subject) => takeBack(subject)), [])
    },
  }
}
