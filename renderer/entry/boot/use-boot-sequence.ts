import { useEffect, useReducer, useRef } from "react"
import { initialState, reducer } from "./boot-state.ts"

/** No answer is read: what follows from a call arrives as events. */
export function useBootSequence() {
  const [state, dispatch] = useReducer(reducer, initialState)
  const boot = window.api?.boot
  // Development runs effects twice; a second start after the end would begin the list again.
  const started = useRef(false)

  useEffect(() => {
    // Listening first: the list of steps is the start's first event.
    const unsubscribe = boot?.onEvent(dispatch)
    if (!started.current) boot?.start()
    started.current = true
    return unsubscribe
  }, [boot])

  useEffect(() => {
    if (state.phase === "complete") boot?.completeAck()
  }, [state.phase, boot])

  return {
    state,
    submitCredentials(password: string, confirmPassword?: string) {
      if (!state.credentialsRequest) return
      const { reason } = state.credentialsRequest
      boot?.submitCredentials({ reason, password, ...(confirmPassword !== undefined && { confirmPassword }) })
      dispatch({ kind: "credentials-submitted" })
    },
    retry() {
      dispatch({ kind: "retry" })
      boot?.retry()
    },
    useBundled() {
      dispatch({ kind: state.credentialsRequest ? "credentials-submitted" : "retry" })
      boot?.useBundled()
    },
    quitApp: () => void boot?.quitApp(),
  }
}
