/*
 * Keeps the latest updater status together with whether the person asked for it or closed the bar.
 * Statuses arrive through `set`, the person's actions through the other two functions, and
 * `resolveUpdaterBar` turns the three facts into a view.
 */
import { create } from "zustand"
import type { UpdaterStatus } from "../../../common/machine/updater-status.ts"

interface UpdaterStore {
  status: "idle" | UpdaterStatus["status"]
  percent: number
  version: string
  error: string
  /** The person's own check is being followed. */
  manual: boolean
  /** The person closed the bar. */
  dismissed: boolean
  set: (payload: UpdaterStatus) => void
  startManualCheck: () => void
  dismiss: () => void
}

/** What a status brings besides its name. */
const detailsOf = (payload: UpdaterStatus): Partial<UpdaterStore> => {
  switch (payload.status) {
    case "downloading":
      return { percent: payload.percent }
    case "downloaded":
      return { version: payload.version }
    case "available":
      // Undoes an earlier dismissal, yet the bar stays hidden until `manual` is set again.
      return { version: payload.version, dismissed: false }
    case "error":
      return { error: payload.message }
    default:
      return {}
  }
}

export const useUpdaterStore = create<UpdaterStore>((set) => ({
  status: "idle",
  percent: 0,
  version: "",
  error: "",
  manual: false,
  dismissed: false,
  // Fields that a status does not bring keep their values, so the version from "available" is
  // still known during the download.
  set: (payload) => set({ status: payload.status, ...detailsOf(payload) }),
  startManualCheck: () => set({ status: "checking", manual: true, dismissed: false, error: "" }),
  // With `manual` cleared as well, later automatic checks stay hidden even after "available"
  // resets `dismissed`.
  dismiss: () => set({ dismissed: true, manual: false }),
}))

export type UpdaterView = "checking" | "up-to-date" | "available" | "downloading" | "downloaded" | "error"

/** A download always shows; the rest only to somebody who asked for updates. */
export const resolveUpdaterBar = ({
  phase,
  manual,
  dismissed,
}: {
  phase: UpdaterStore["status"]
  manual: boolean
  dismissed: boolean
}): UpdaterView | "hidden" => {
  if (phase === "downloading" || phase === "downloaded") return phase
  if (dismissed || !manual || phase === "idle") return "hidden"
  return phase === "not-available" ? "up-to-date" : phase
}
