import { useEffect, useEffectEvent } from "react"

const openChannel = () => new BroadcastChannel("debt-payments")

/** Tells every window of this machine, this one too, that a customer has paid a part of a debt. */
export function tellDebtPaid(customerId: number | null) {
  const channel = openChannel()
  channel.postMessage(customerId)
  channel.close()
}

export function useDebtPaid(onPaid: (customerId: number | null) => void) {
  const hear = useEffectEvent(onPaid)
  useEffect(() => {
    const channel = openChannel()
    channel.onmessage = ({ data }) => hear(data)
    return () => channel.close()
  }, [])
}
