import { randomInt } from "node:crypto"
import { once } from "node:events"
import { createServer } from "node:http"

/**
 * A port on which nothing listens, for now. It lies below those that the system hands out by itself, one of which
 * another connection could get before it is used.
 */
export async function findFreePort(): Promise<number> {
  const port = randomInt(20_000, 32_000)
  const probe = createServer().listen(port)
  try {
    await once(probe, "listening")
  } catch {
    return findFreePort()
  }
  await once(probe.close(), "close")
  return port
}
