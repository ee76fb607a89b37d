import { once } from "node:events"
import type { AddressInfo } from "node:net"
import { createApp } from "../../../../main/service-access/rest/application.ts"
import { MOUNT_TABLE } from "../../../../main/shell/server/mount-table.ts"
import { Refusal } from "../refusal.ts"

export interface Onward {
  method: string
  /** With its query. */
  path: string
  headers: { authorization?: string; "content-type"?: string }
  body?: string | Buffer<ArrayBuffer>
}

/** The product's own REST server, on this process's database: it does all the work that the cloud shares with it. */
export async function startRealServer() {
  const server = createApp(MOUNT_TABLE).listen(0, "127.0.0.1").unref()
  // It never hangs up on a connection that the stand-in is about to use again.
  server.keepAliveTimeout = 0
  await once(server, "listening")
  const { port } = server.address() as AddressInfo
  return {
    send: ({ path, method, headers, body }: Onward) =>
      fetch(`http://127.0.0.1:${port}${path}`, {
        method,
        headers: Object.entries(headers).filter(([, value]) => value),
        body: body?.length ? body : undefined,
      }),
    close: () => server.close().closeAllConnections(),
  }
}

export async function envelopeOf<Payload>(reply: Response) {
  const envelope = (await reply.json()) as { payload: Payload; warnings?: object }
  if (!reply.ok) throw new Refusal(reply.status, envelope)
  return envelope
}

export const payloadOf = async <Payload>(reply: Response) => (await envelopeOf<Payload>(reply)).payload
