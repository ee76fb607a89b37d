import type { TicketKind } from "../../../common/sales/ticket-view.ts"
import { bridge } from "../../shell/bridge.ts"
import { isCloudService } from "../../shell/http/base-url.ts"
import { sendOnceByBridge } from "../../shell/operations/send-once.ts"

/** The books take the money from where it came in: cash handed over for a transfer would be missing in the drawer. */
export const SALE_VOID_CONSEQUENCE =
  "Se generará una nota crédito. El dinero sale de donde entró: devuelve en efectivo solo lo pagado en efectivo, y lo transferido, por transferencia."

/** Voids an order, a loan or a sale, if it still is one; a refusal is thrown. The cloud service compares nothing. */
export const voidTicketOnce = (id: number, type: TicketKind) =>
  sendOnceByBridge({ name: `void ${id}` }, (key) =>
    bridge().tickets.void(id, undefined, key, ...(isCloudService() ? [] : [type])),
  )
