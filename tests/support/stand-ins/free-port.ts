import { randomInt } from "node:crypto"
import { createSocket } from "node:dgram"
import { once } from "node:events"
import { createServer } from "node:http"

/**
 * A port on which nothing listens, for now. It lies below those that the system hands out by itself, one of which
 * another connection could get before it is used, and below those of the databases that come with an application.
 */
export async function findFreePort(): Promise<number> {
  const port = randomInt(20_000, 24_000)
  const probe = createServer()
  // The port of the same number for datagrams is held until this process ends: tests that run beside this one would
  // take the free port before its use, or while its server starts anew.
  const claim = createSocket("udp4").unref()
  try {
    await once(claim.bind(port, "127.0.0.1"), "listening")
    await once(probe.listen(port), "listening")
  } catch {
    claim.close()
    return findFreePort()
  }
  await once(probe.close(), "close")
  return port
}
