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

function pendingEmails(): unknown[] {
  const stored = getSetting(PENDING)
  return Array.isArray(stored) ? stored : []
}

/** This machine has registered the account and still owes it the shop's data. */
export const isUploadPending = (email: string): boolean => pendingEmails().includes(email.toLowerCase())

export function setUploadPending(email: string, isPending: boolean): void {
  const others = pendingEmails().filter((other) => other !== email.toLowerCase())
  setSetting(PENDING, isPending ? [...others, email.toLowerCase()] : others)
}
