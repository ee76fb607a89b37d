import { useState } from "react"
import { MONEY_SOURCE_TYPES, type MoneySourceType } from "../../../common/enumerations.ts"
import { readStored, writeStored } from "../../shell/window-storage.ts"

const STORAGE_KEY = "treasury:excluded-kinds"

function load(): MoneySourceType[] {
  try {
    const stored: unknown = JSON.parse(readStored(STORAGE_KEY) ?? "[]")
    return Array.isArray(stored) ? MONEY_SOURCE_TYPES.filter((kind) => stored.includes(kind)) : []
  } catch {
    return []
  }
}

/** The kinds of account that the user has taken out of the total; kept from one visit to the next. */
export function useIncludedKinds() {
  const [excluded, setExcluded] = useState(load)
  const toggle = (kind: MoneySourceType) => {
    const next = excluded.includes(kind) ? excluded.filter((other) => other !== kind) : [...excluded, kind]
    setExcluded(next)
    writeStored(STORAGE_KEY, JSON.stringify(next))
  }
  return { excluded, toggle }
}
