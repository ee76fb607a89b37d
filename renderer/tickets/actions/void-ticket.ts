import { bridge } from "../../shell/bridge.ts"
import { sendOnceByBridge } from "../../shell/operations/send-once.ts"

/** Voids an order, a loan or a sale; a refusal is thrown. */
export const voidTicketOnce = (id: number) =>
  sendOnceByBridge({ name: `void ${id}` }, (key) => bridge().tickets.void(id, undefined, key))
