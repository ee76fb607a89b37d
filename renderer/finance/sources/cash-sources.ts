import { useQuery } from "@tanstack/react-query"
import { useMemo } from "react"
import type { PaymentSource, PaymentSources } from "../../../common/treasury/payment-sources.ts"
import { api, payloadOf } from "../../shell/http/api.ts"

/** Where money comes from or goes to. */
export type CashSourceRef = Pick<PaymentSource, "type" | "id">
export type CashSourceItem = PaymentSource & { key: string }

const getCashSources = () => payloadOf(api.get<Partial<PaymentSources>>("/cash-sources"))

/** Wallets, then banks, then registers. The cloud service may send a balance as text, or none. */
const flatten = ({ wallets = [], banks = [], cash_registers = [] }: Partial<PaymentSources> = {}) =>
  [...wallets, ...banks, ...cash_registers].map(
    (source): CashSourceItem => ({
      ...source,
      balance: Number(source.balance ?? 0),
      key: `${source.type}-${source.id}`,
    }),
  )

/** What the signed-in user can pay from or refund to. */
export function useCashSources() {
  const { data, isLoading, isFetching, isFetched, error, refetch } = useQuery({
    queryKey: ["cash-sources"],
    queryFn: getCashSources,
    // Nobody chooses what to pay from by yesterday's balances.
    meta: { inSnapshot: false },
  })
  const flatItems = useMemo(() => flatten(data), [data])
  return { data, flatItems, isLoading, isFetching, isFetched, error, refetch }
}

export const findItem = (items: CashSourceItem[], ref: CashSourceRef | null) =>
  items.find(({ type, id }) => type === ref?.type && id === ref.id)
