import { openSecretStore } from "../../../platform/storage/secret-store.ts"
import { getTextSetting, removeSetting, setSetting } from "../../../platform/storage/settings-store.ts"

const KEY = "pg_admin_password_encrypted"

export async function getPgAdminPassword(): Promise<string | null> {
  const stored = getTextSetting(KEY)
  const secrets = stored && (await openSecretStore())
  if (!secrets) return null
  try {
    return secrets.decrypt(Buffer.from(stored, "base64"))
  } catch {
    clearPgAdminPassword()
    return null
  }
}

/** A machine that cannot encrypt keeps no password, and asks for it each time. */
export async function setPgAdminPassword(password: string): Promise<void> {
  const secrets = await openSecretStore()
  if (secrets) setSetting(KEY, secrets.encrypt(password).toString("base64"))
}

export const clearPgAdminPassword = () => removeSetting(KEY)
