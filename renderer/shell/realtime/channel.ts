import type { QueryKey } from "@tanstack/react-query"
import type { Socket } from "socket.io-client"
import { bridge } from "../bridge.ts"
import { queryClient } from "../http/query-client.ts"

const DEFAULT_DEBOUNCE_MS = 800

export interface RealtimeSubscription {
  event: string
  keys: readonly QueryKey[]
  /** The quiet time that a burst of events is given; 0 for at once. */
  debounceMs?: number
  /** Runs for every arrival, before and apart from the debounce. */
  onEvent?: (payload: unknown) => void
}

/** Each live subscription, with the timer of its pending refresh. */
const listening = new Map<{ subscription: RealtimeSubscription }, ReturnType<typeof setTimeout> | undefined>()
let channel: Promise<Socket | undefined> | undefined

/** Listens until the function that it gives is called. The window's one socket is open while anybody listens. */
export function subscribe(subscriptions: readonly RealtimeSubscription[]): () => void {
  const listeners = subscriptions.map((subscription) => ({ subscription }))
  for (const listener of listeners) listening.set(listener, undefined)
  channel ??= openChannel().catch(
    (error) => void console.error("[realtime] No se pudo abrir el canal:", error),
  )
  return () => {
    for (const listener of listeners) {
      clearTimeout(listening.get(listener))
      listening.delete(listener)
    }
    if (listening.size > 0) return
    void channel?.then((socket) => socket?.disconnect())
    channel = undefined
  }
}

async function openChannel(): Promise<Socket | undefined> {
  const [token, address, { io }] = await Promise.all([
    bridge().auth.getToken(),
    bridge().config.getCloudApiUrl(),
    import("socket.io-client"),
  ])
  if (!token || !address) return
  // The client would take a path in the address for a namespace.
  const { origin, pathname } = new URL(address)
  const socket = io(origin, {
    path: `${pathname.replace(/\/$/, "")}/socket.io`,
    transports: ["websocket"],
    auth: { token },
    forceNew: true,
  })
  socket.onAny(receive)
  // Also when the first attempt was the one that failed.
  socket.io.on("reconnect", () => socket.once("connect", catchUp))
  return socket
}

function receive(event: string, payload: unknown) {
  for (const [listener, timer] of listening) {
    const { subscription } = listener
    if (subscription.event !== event) continue
    const { debounceMs = DEFAULT_DEBOUNCE_MS, onEvent } = subscription
    try {
      onEvent?.(payload)
    } catch (error) {
      console.error(`[realtime] onEvent de ${event} falló:`, error)
    }
    clearTimeout(timer)
    if (debounceMs <= 0) invalidate(subscription)
    else listening.set(listener, setTimeout(invalidate, debounceMs, subscription))
  }
}

/** What was announced while the socket was down never arrives. */
function catchUp() {
  for (const { subscription } of listening.keys()) invalidate(subscription)
}

/** This window only: every other one has its own channel. */
function invalidate({ keys }: RealtimeSubscription) {
  for (const queryKey of keys) void queryClient.invalidateQueries({ queryKey })
}
