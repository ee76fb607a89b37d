import { useEffect } from "react"
import { resolveUpdaterBar, useUpdaterStore } from "./updater-store.ts"

/** Follows the application's update and says what the footer shows of it. */
export const useUpdaterEvents = () => {
  const { set, status, manual, dismissed } = useUpdaterStore()
  useEffect(() => {
    const updater = window.api?.updater
    updater
      ?.getState()
      .then(set)
      .catch(() => {})
    return updater?.onStatus(set)
  }, [set])
  return resolveUpdaterBar({ phase: status, manual, dismissed })
}
