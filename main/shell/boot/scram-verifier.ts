import { createHash, createHmac, pbkdf2Sync, randomBytes } from "node:crypto"

const ITERATIONS = 4096

/** As clients prepare a password before they prove it (RFC 4013): odd blanks, invisible signs, one Unicode form. */
const saslPrepare = (password: string) =>
  password
    .replace(/[\u00A0\u1680\u2000-\u200B\u202F\u205F\u3000]/g, " ")
    .replace(/[\u00AD\u1806\u200C\u2060\uFEFF]|\u034F|\u200D|[\u180B-\u180D]|[\uFE00-\uFE0F]/g, "")
    .normalize("NFKC")

/** What PostgreSQL stores of a password (RFC 5803). Given this, it never sees the password, nor does its log. */
export function scramVerifier(password: string): string {
  const salt = randomBytes(16)
  const salted = pbkdf2Sync(saslPrepare(password), salt, ITERATIONS, 32, "sha256")
  const key = (name: string) => createHmac("sha256", salted).update(name).digest()
  const storedKey = createHash("sha256").update(key("Client Key")).digest("base64")
  return `SCRAM-SHA-256$${ITERATIONS}:${salt.toString("base64")}$${storedKey}:${key("Server Key").toString("base64")}`
}
