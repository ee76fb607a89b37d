import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto"
import { AsyncEntry } from "@napi-rs/keyring"

/** Encrypts for the current user of the operating system; the key never leaves the system's keyring. */
export interface SecretStore {
  encrypt(text: string): Buffer
  /** Throws for bytes that were changed, or encrypted under another key. */
  decrypt(bytes: Uint8Array): string
}

const CIPHER = "aes-256-gcm"
const KEY_BYTES = 32
const IV_BYTES = 12
const TAG_BYTES = 16

/** The key in the system's keyring, made at first use; null where there is no keyring, or the user keeps it locked. */
async function readKey(): Promise<Buffer | null> {
  try {
    // Without a keyring service Linux could still keep the key in the kernel, but only until the next restart.
    const entry = new AsyncEntry("Tendalix", "secret-store-key", { linux: { store: "secret-service" } })
    const stored = await entry.getPassword()
    if (stored) return Buffer.from(stored, "base64")
    const key = randomBytes(KEY_BYTES)
    await entry.setPassword(key.toString("base64"))
    return key
  } catch (error) {
    console.warn("[secrets] El llavero del sistema no está disponible:", (error as Error).message)
    return null
  }
}

/** The secret store of this user, or null on a machine that cannot encrypt: nothing secret is kept there. */
export async function openSecretStore(): Promise<SecretStore | null> {
  const key = await readKey()
  if (key?.length !== KEY_BYTES) return null
  return {
    encrypt(text) {
      const iv = randomBytes(IV_BYTES)
      const cipher = createCipheriv(CIPHER, key, iv)
      const body = Buffer.concat([cipher.update(text, "utf8"), cipher.final()])
      return Buffer.concat([iv, cipher.getAuthTag(), body])
    },
    decrypt(bytes) {
      const iv = bytes.subarray(0, IV_BYTES)
      const decipher = createDecipheriv(CIPHER, key, iv, { authTagLength: TAG_BYTES })
      decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
      const body = bytes.subarray(IV_BYTES + TAG_BYTES)
      return Buffer.concat([decipher.update(body), decipher.final()]).toString("utf8")
    },
  }
}
