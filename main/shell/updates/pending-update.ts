import { getSetting, removeSetting, setSetting } from "../../../platform/storage/settings-store.ts"

const KEY = "pending_update"

/** The version that was downloaded and not yet installed, and how often a launch has tried to install it. */
function readPendingUpdate(): { version: string | null; attempts: number } {
  const { version, attempts } = Object(getSetting(KEY))
  return { version: typeof version === "string" ? version : null, attempts: Number(attempts) || 0 }
}

export const getPendingUpdateVersion = () => readPendingUpdate().version
export const getPendingUpdateAttempts = () => readPendingUpdate().attempts
export const clearPendingUpdateVersion = () => removeSetting(KEY)

/** Another version starts with no attempts; the same one keeps its count. */
export function setPendingUpdateVersion(version: string): void {
  if (version !== getPendingUpdateVersion()) setSetting(KEY, { version, attempts: 0 })
}

export function bumpPendingUpdateAttempts(): void {
  const { version, attempts } = readPendingUpdate()
  setSetting(KEY, { version, attempts: attempts + 1 })
}
