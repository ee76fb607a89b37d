/*
 * Reads the movements of one account, or of the whole treasury, within a range of moments. Both
 * queries settle the two halves of a transfer inside `queryFn`, so the cache already holds the
 * rows to show. All that the request depends on is in the key, so another range or account is
 * cached apart.
 */
import { useQuery } from "@tanstack/react-query"
import type { FinancialMovementRecord, TreasuryMovement } from "../../../common/treasury/bank-accounts.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"
import type { AccountKind } from "../account-service.ts"
import { joinTransfers, ownMovements } from "./movement-views.ts"
import type { MomentRange } from "./movements-range.ts"

export const useAccountMovements = (kind: AccountKind, id: number, { from, to }: MomentRange) =>
  useQuery({
    ...UNPAGED,
    queryKey: ["movements", kind, id, from, to],
    queryFn: async () => {
      const params = { account_type: kind, account_id: id, from, to }
      const reply = api.get<FinancialMovementRecord[]>("/financial-movements", { params })
      // Drops the half of a transfer that belongs to the other account, which would otherwise
      // count here as well.
      return ownMovements(await payloadOf(reply), kind, id)
    },
  })

export const useTreasuryMovements = ({ from, to }: MomentRange) =>
  useQuery({
    ...UNPAGED,
    queryKey: ["treasury", "movements", from, to],
    queryFn: async () =>
      joinTransfers(
        await payloadOf(api.get<TreasuryMovement[]>("/treasury/movements", { params: { from, to } })),
      ),
  })
