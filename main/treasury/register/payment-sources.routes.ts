import { resource } from "../../service-access/rest/resource.ts"
import { listPaymentSources } from "./payment-sources.ts"

/** Every dialog that pays or refunds asks where the money can come from. */
export const cashSources = resource("/cash-sources", {
  "GET /": { access: "signed-in", run: listPaymentSources },
})
