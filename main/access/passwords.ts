import { argon2, randomBytes, timingSafeEqual } from "node:crypto"
import { promisify } from "node:util"

const derive = promisify(argon2)

/** About 50 ms and 19 MiB for each guess; a stored hash names its own cost, so these can grow. */
const COST = { memory: 19_456, passes: 2, parallelism: 1 }
const SALT_LENGTH = 16
const TAG_LENGTH = 32

const encode = (bytes: Buffer) => bytes.toString("base64").replace(/=+$/, "")
const STORED = /^\$argon2id\$v=19\$m=(\d+),t=(\d+),p=(\d+)\$([\w+/]+)\$([\w+/]+)$/

/** The text to store for a plain password. */
export async function hash(password: string): Promise<string> {
  const nonce = randomBytes(SALT_LENGTH)
  const tag = await derive("argon2id", { message: password, nonce, tagLength: TAG_LENGTH, ...COST })
  return `$argon2id$v=19$m=${COST.memory},t=${COST.passes},p=${COST.parallelism}$${encode(nonce)}$${encode(tag)}`
}

/** Other installations have stored other kinds of hashes, which match no password here. */
export const canVerify = (stored: string | null | undefined): boolean => STORED.test(stored ?? "")

/**
 * Whether the plain password is the one behind the stored text. Without a stored text the answer is no, after the
 * same effort: the time of a refusal must not tell which accounts exist.
 */
export async function verify(stored: string | null | undefined, password: string): Promise<boolean> {
  const parts = STORED.exec(stored ?? "")
  if (!parts) {
    await hash(password)
    return false
  }
  const [, memory, passes, parallelism, salt, tag] = parts
  const expected = Buffer.from(tag!, "base64")
  const actual = await derive("argon2id", {
    message: password,
    nonce: Buffer.from(salt!, "base64"),
    tagLength: expected.length,
    memory: Number(memory),
    passes: Number(passes),
    parallelism: Number(parallelism),
  })
  return timingSafeEqual(actual, expected)
}
