import { useState } from "react"
import { readStored, writeStored } from "../../shell/window-storage.ts"

export type ListMode = "simple" | "auditor"

const INVENTORY_MODE_KEY = "inventory-mode"

/** The list opens in the mode that was chosen last on this machine. */
export function useListMode() {
  const [mode, setMode] = useState<ListMode>(() =>
    readStored(INVENTORY_MODE_KEY) === "auditor" ? "auditor" : "simple",
  )
  const choose = (chosen: ListMode) => {
    setMode(chosen)
    writeStored(INVENTORY_MODE_KEY, chosen)
  }
  return [mode, choose] as const
}
