import type { Server as HttpServer } from "node:http"
import { Server } from "socket.io"
import type { CurrentUser } from "../../../../main/identity/acting-user.ts"
import { type Caller, callerOf } from "./request.ts"

export interface Audience {
  companyId: number
  /** Everybody of the company unless given. */
  only?: (user: CurrentUser) => boolean
}

/** The realtime channel: over WebSocket only, for whoever brings a token. */
export function serveSockets(server: HttpServer, prefix: string) {
  let isOpen = true
  const io = new Server(server, {
    path: `${prefix}/socket.io`,
    transports: ["websocket"],
    serveClient: false,
    allowRequest: (_request, decide) => decide(null, isOpen),
  })
  io.use(async (socket, next) => {
    socket.data = await callerOf(socket.handshake.auth.token)
    next(socket.data ? undefined : new Error("No autorizado"))
  })
  const { sockets } = io.sockets
  return {
    count: () => sockets.size,
    emit(event: string, payload: unknown, { companyId, only = () => true }: Audience) {
      for (const socket of sockets.values()) {
        const caller: Caller = socket.data
        if (caller.companyId === companyId && only(caller.user)) socket.emit(event, payload)
      }
    },
    /** As a lost network does, so that each window tries again by itself. */
    drop() {
      isOpen = false
      for (const socket of [...sockets.values()]) socket.conn.close(true)
    },
    reopen() {
      isOpen = true
    },
  }
}
