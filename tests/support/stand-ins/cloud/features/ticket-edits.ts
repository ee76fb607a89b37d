import { invalidInput } from "../../../../../common/business-error.ts"
import type { ConsolidatedInvoice } from "../../../../../common/sales/consolidated-invoice.ts"
import type { Cloud } from "../cloud.ts"

/** The service's tickets have no revision, and of two edits the later one holds. */
export default function ticketEdits(cloud: Cloud) {
  cloud.around<ConsolidatedInvoice>("GET /sales/:id/consolidated", async (_request, next) => {
    const { revision: _, ...ticket } = await next()
    return ticket
  })
  cloud.around("PUT /sales/:id", ({ body }, next) => {
    const unknown = ["made_for", "waited_ms"].find((field) => field in body)
    if (unknown) throw invalidInput(`Campo desconocido: ${unknown}`)
    return next()
  })
}
