import type { TicketKind } from "../../../common/sales/ticket-view.ts"
import { bridge } from "../../shell/bridge.ts"
import { isCloudService } from "../../shell/http/base-url.ts"
import { sendOnceByBridge } from "../../shell/operations/send-once.ts"

/** The books take cash from whoever voids, wherever it lies: handed out of another drawer, it would be missing there. */
export const SALE_VOID_CONSEQUENCE =
  "Se generará una nota crédito. El efectivo sale de tu caja, aunque lo haya cobrado otra persona; lo transferido se devuelve por transferencia."

/** Voids an order, a loan or a sale, if it still is one; a refusal is thrown. The cloud service compares nothing. */
export const voidTicketOnce = (id: number, type: TicketKind) =>
  sendOnceByBridge({ name: `void ${id}` }, (key) =>
    bridge().tickets.void(id, undefined, key, ...(isCloudService() ? [] : [type])),
  )
