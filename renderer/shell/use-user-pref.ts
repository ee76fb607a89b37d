import { useCallback, useEffect, useState } from "react"
import { create } from "zustand"
import { useProfile } from "./profile/profile.ts"
import { readStored, writeStored } from "./window-storage.ts"

/** The machine's store keeps the choice; the window's own storage stands in where the machine does not answer. */
const readPref = async (key: string): Promise<string | null> => {
  if (!window.api) return readStored(key)
  try {
    return await window.api.userPrefs.get(key)
  } catch {
    return readStored(key)
  }
}

const writePref = async (key: string, value: string) => {
  try {
    if (window.api) return await window.api.userPrefs.set(key, value)
  } catch {}
  writeStored(key, value)
}

/** What this window knows, by key. Every choice is a new object, so that a read can tell that it came too late. */
const usePrefStore = create<Record<string, { value: string; chosen?: object }>>(() => ({}))

async function readAgain(key: string) {
  const chosen = usePrefStore.getState()[key]?.chosen
  const value = await readPref(key)
  if (value && usePrefStore.getState()[key]?.chosen === chosen)
    usePrefStore.setState({ [key]: { value, chosen } })
}

/**
 * A small view choice of the signed-in user on this machine, such as a list shown as a grid. All its users in a
 * window share one value. Another window may have changed it, so the machine's store is read again whenever a
 * user mounts or becomes `enabled`; `isRead` tells when that is done. While nobody is signed in nothing is stored.
 * The stored text may be anything: a screen takes what it does not know for its default.
 */
export function useUserPref(
  name: string,
  fallback: string,
  { enabled = true } = {},
): [value: string, update: (next: string) => Promise<void>, isRead: boolean] {
  const userId = useProfile((profile) => profile.userProfile?.id)
  const key = `${name}::${userId ?? ""}`
  const value = usePrefStore((prefs) => prefs[key]?.value ?? fallback)
  const [readKey, setReadKey] = useState<string>()

  useEffect(() => {
    if (!userId || !enabled) return
    let isWanted = true
    readAgain(key).then(() => isWanted && setReadKey(key))
    return () => {
      isWanted = false
      setReadKey(undefined)
    }
  }, [key, userId, enabled])

  const update = useCallback(
    async (next: string) => {
      usePrefStore.setState({ [key]: { value: next, chosen: {} } })
      if (userId) await writePref(key, next)
    },
    [key, userId],
  )
  return [value, update, !userId || readKey === key]
}
