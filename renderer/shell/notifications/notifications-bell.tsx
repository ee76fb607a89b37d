/*
 * Shows the unread count on a button that opens the drawer, and passes the same number to the
 * desktop shell as a badge. The polled count drives both, and a rise in it also starts a short
 * ring.
 */
import { Bell } from "lucide-react"
import { useEffect, useRef, useState } from "react"
import { joinClasses } from "../kit/join-classes.ts"
import { useUnreadCount } from "./alert-queries.ts"
import { useNotificationsModalStore } from "./notifications-store.ts"

const BELL_RING_MS = 2400

export function NotificationsBell() {
  // Counts as 0 until the first answer, so a first answer of 2 is a rise and rings the bell.
  const count = useUnreadCount().data?.count ?? 0
  const open = useNotificationsModalStore((store) => store.open)
  const isRinging = useRingOnRise(count)

  useEffect(() => {
    // Outside the desktop shell window.api is absent and the whole chain is skipped, catch
    // included. A failed badge is logged and leaves the bell working.
    window.api?.notifications.setBadge(count).catch((error) => console.error("[notificaciones]", error))
  }, [count])

  return (
    <button
      type="button"
      className={joinClasses("bell", count === 0 && "silent", isRinging && "ringing")}
      aria-label={count > 0 ? `Notificaciones, ${count} sin leer` : "Notificaciones"}
      title="Notificaciones"
      onClick={open}
    >
      <Bell aria-hidden />
      {count > 0 && <b aria-hidden>{count > 99 ? "99+" : count}</b>}
    </button>
  )
}

/** A ring ends its time after the latest rise, whatever the count does meanwhile. */
function useRingOnRise(count: number): boolean {
  const lastCount = useRef(count)
  const [ring, setRing] = useState(0)
  useEffect(() => {
    // A counter and not a flag: a second rise during a ring takes it from 1 to 2, which reruns the
    // effect below, clears the old timer and starts a full 2400 ms. A fall changes only lastCount,
    // so going 3, 1, 2 rings on the last step.
    if (count > lastCount.current) setRing((ring) => ring + 1)
    lastCount.current = count
  }, [count])
  useEffect(() => {
    if (ring === 0) return
    const end = setTimeout(() => setRing(0), BELL_RING_MS)
    return () => clearTimeout(end)
  }, [ring])
  return ring > 0
}
