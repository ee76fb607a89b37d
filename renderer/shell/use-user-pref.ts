import { useEffect, useRef, useState } from "react"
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

/**
 * A small view choice of the signed-in user on this machine, such as a list shown as a grid.
 * The key ends in the user's id; without a key the choice lives only as long as the screen.
 * The stored text may be anything: a screen takes what it does not know for its default.
 */
export function useUserPref(
  key: string | null | undefined,
  fallback: string,
): [value: string, update: (next: string) => void] {
  const [value, setValue] = useState(fallback)
  const changes = useRef(0)

  useEffect(() => {
    setValue(fallback)
    if (!key) return
    // An answer that comes after the key changed, the screen was left or the person chose is too late.
    const asked = ++changes.current
    readPref(key).then((stored) => {
      if (stored && asked === changes.current) setValue(stored)
    })
    return () => {
      changes.current++
    }
  }, [key, fallback])

  const update = (next: string) => {
    changes.current++
    setValue(next)
    if (key) writePref(key, next)
  }
  return [value, update]
}
