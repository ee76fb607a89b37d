/*
 * Checks encryption under a key kept in the keyring, which a map in memory replaces. The map
 * outlives each opening of the store, so opening again acts as a restart, and clearing it makes
 * the next opening create a different key.
 */
import { beforeEach, expect, test, vi } from "vitest"
import { openSecretStore } from "./secret-store.ts"

/** Stands in for the system's keyring. */
const keyring = vi.hoisted(() => ({ secrets: new Map<string, string>(), available: true }))
vi.mock("@napi-rs/keyring", () => ({
  AsyncEntry: class {
    name: string
    constructor(service: string, user: string) {
      if (!keyring.available) throw new Error("no keyring service")
      this.name = `${service}/${user}`
    }
    getPassword = async () => keyring.secrets.get(this.name) ?? null
    setPassword = async (secret: string) => void keyring.secrets.set(this.name, secret)
  },
}))

beforeEach(() => {
  keyring.secrets.clear()
  keyring.available = true
})

test("a secret is read back after a restart, and its bytes tell nothing", async () => {
  const bytes = (await openSecretStore())!.encrypt("contraseña's \\ $1")
  expect(bytes.toString("latin1")).not.toContain("contrase")
  expect((await openSecretStore())!.decrypt(bytes)).toBe("contraseña's \\ $1")
})

test("changed bytes and another keyring's bytes are refused", async () => {
  const store = (await openSecretStore())!
  const bytes = store.encrypt("secret")
  // The bytes are 12 of IV, 16 of tag, then the encrypted text, so this flips one bit of the text
  // and the tag no longer matches.
  bytes[bytes.length - 1]! ^= 1
  expect(() => store.decrypt(bytes)).toThrow()
  // Five bytes do not even fill the IV, and the tag comes out empty.
  expect(() => store.decrypt(Buffer.from("short"))).toThrow()
  const foreign = store.encrypt("secret")
  keyring.secrets.clear()
  const other = (await openSecretStore())!
  expect(() => other.decrypt(foreign)).toThrow()
})

test("without a keyring nothing can be encrypted", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {})
  keyring.available = false
  expect(await openSecretStore()).toBeNull()
})
