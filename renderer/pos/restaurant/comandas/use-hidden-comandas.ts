import { useMemo, useState } from "react"
import { useProfile } from "../../../shell/profile/profile.ts"
import { readStored, writeStored } from "../../../shell/window-storage.ts"

function load(key: string): ReadonlySet<number> {
  try {
    const stored: unknown = JSON.parse(readStored(key) ?? "[]")
    return new Set(Array.isArray(stored) ? stored : [])
  } catch {
    return new Set()
  }
}

/** The orders that this machine's users took off the board, of every day. Each business has its own. */
export function useHiddenComandas() {
  const companyId = useProfile(({ companyProfile }) => companyProfile?.primary?.id)
  const key = `comandas-hidden::${companyId}`
  const stored = useMemo(() => load(key), [key])
  const [changed, setChanged] = useState({ key: "", ids: stored })
  const hiddenIds = changed.key === key ? changed.ids : stored

  const keep = (ids: ReadonlySet<number>) => {
    if (ids.size === hiddenIds.size) return
    setChanged({ key, ids })
    if (companyId) writeStored(key, JSON.stringify([...ids]))
  }
  return {
    hiddenIds,
    hide: (id: number) => keep(hiddenIds.union(new Set([id]))),
    restore: (id: number) => keep(hiddenIds.difference(new Set([id]))),
    restoreAll: () => keep(new Set()),
  }
}
