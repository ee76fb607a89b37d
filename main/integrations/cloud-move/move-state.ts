import type { CloudMigrationState } from "../../../common/integrations/cloud-move.ts"
import {
  getSetting,
  getTextSetting,
  removeSetting,
  setSetting,
} from "../../../platform/storage/settings-store.ts"

const MIGRATED_AT = "cloud_migrated_at"
const PENDING = "cloud_pending_uploads"

export function getCloudMigrationState(): CloudMigrationState {
  const at = getTextSetting(MIGRATED_AT) ?? null
  return { done: at !== null, at }
}

export function setCloudMigrationDone(): void {
  setSetting(MIGRATED_AT, new Date().toISOString())
  removeSetting(PENDING)
}

/** Each e-mail with the moment of the latest attempt. */
function pendingUploads(): Record<string, unknown> {
  const stored = getSetting(PENDING)
  // Older versions kept a list, without moments.
  if (Array.isArray(stored)) return Object.fromEntries(stored.map((email) => [email, 0]))
  return { ...(stored as object | undefined) }
}

/** When this machine last tried to give the shop's data to an account that it has registered. */
export function getPendingSince(email: string): number | undefined {
  const since = pendingUploads()[email.toLowerCase()]
  return since === undefined ? undefined : Number(since)
}

export function setUploadPending(email: string, isPending: boolean): void {
  const { [email.toLowerCase()]: _, ...others } = pendingUploads()
  setSetting(PENDING, isPending ? { ...others, [email.toLowerCase()]: Date.now() } : others)
}
