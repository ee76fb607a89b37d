import type { TicketKind } from "../../../common/sales/ticket-view.ts"
import { bridge } from "../../shell/bridge.ts"
import { isCloudService } from "../../shell/http/base-url.ts"
import { sendOnceByBridge } from "../../shell/operations/send-once.ts"

/** Voids an order, a loan or a sale, if it still is one; a refusal is thrown. The cloud service compares nothing. */
export const voidTicketOnce = (id: number, type: TicketKind) =>
  sendOnceByBridge({ name: `void ${id}` }, (key) =>
    bridge().tickets.void(id, undefined, key, ...(isCloudService() ? [] : [type])),
  )
