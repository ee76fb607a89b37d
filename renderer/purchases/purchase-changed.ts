import type { PurchaseView } from "../../common/purchasing/purchases.ts"
import { queryClient } from "../shell/http/query-client.ts"
import type { Subject } from "../shell/operations/query-keys.ts"
import { refresh } from "../shell/operations/refresh.ts"
import { PURCHASES_QUERY_KEYS } from "./purchase-service.ts"

/** What every change to a stored purchase ends with: its record is shown at once, and all that follows from it is read again. */
export function purchaseChanged(purchase: PurchaseView, ...alsoChanged: Subject[]): void {
  queryClient.setQueryData(PURCHASES_QUERY_KEYS.byId(purchase.id), purchase)
  void refresh("purchases", ...alsoChanged)
}
