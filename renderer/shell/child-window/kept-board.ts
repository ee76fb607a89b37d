import { useEffect } from "react"
import { bridge } from "../bridge.ts"
import { useProfile } from "../profile/profile.ts"
import { keepWork } from "./kept-work.ts"

const takeUp = keepWork("board", () => window.location.hash.startsWith("#/comandas") || undefined)

/**
 * For the dashboard: opens the kitchen's board again that had to close with the other windows. Nobody in the kitchen would
 * notice that it no longer shows what is ordered.
 */
export function useKeptBoard() {
  const isKnown = useProfile(({ userProfile }) => userProfile !== null)
  useEffect(() => {
    if (isKnown && takeUp()) void bridge().comandas.openWindow()
  }, [isKnown])
}
