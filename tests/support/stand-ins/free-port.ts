import { randomInt } from "node:crypto"
import { createSocket } from "node:dgram"
import { once } from "node:events"
import { createServer } from "node:http"

/**
 * A port on which nothing listens, for this process and what it starts: the other tests pass over it, since this one
 * holds its number for UDP, of which nobody has any use. It lies below those that the system hands out by itself, one
 * of which another connection could get before it is used.
 */
export async function findFreePort(): Promise<number> {
  const port = randomInt(20_000, 32_000)
  const claim = createSocket("udp4").unref()
  const probe = createServer()
  try {
    await once(claim.bind(port), "listening")
    await once(probe.listen(port), "listening")
  } catch {
    claim.close()
    return findFreePort()
  }
  await once(probe.close(), "close")
  return port
}
