import { type QueryClient, useQueryClient } from "@tanstack/react-query"
import { useCallback } from "react"

export const TICKETS_KEY = ["tickets"]

const AFTER_ANY_PAYMENT = [
  "tickets",
  "cash-register-balance",
  "cash-register-logs",
  "pos-items",
  "break-even-progress",
]
const TREASURY = ["banks", "wallets", "movements"]
// With the debt on the customer's card, which may be on screen again before the reply to their last sale.
const CUSTOMERS = ["customers", "customer-sales-history"]
const EVERYTHING = [...AFTER_ANY_PAYMENT, ...TREASURY, ...CUSTOMERS, "expenses"]

/**
 * Reports and histories that are not on screen are read again when they are next shown. Today's tickets are
 * left out: they are patched in place, and hold rows that no read can bring back.
 */
export const markLazyStale = (client: QueryClient) =>
  void client.invalidateQueries({
    type: "inactive",
    refetchType: "none",
    predicate: ({ queryKey }) => queryKey[0] !== TICKETS_KEY[0],
  })

function refresh(client: QueryClient, names: string[]) {
  for (const name of names) client.invalidateQueries({ queryKey: [name] })
  markLazyStale(client)
}

/** After any change to money, stock or tickets: reads again what the till and the treasury show. */
export function useRefreshPOSData() {
  const client = useQueryClient()
  return useCallback(() => refresh(client, EVERYTHING), [client])
}

export interface MethodsUsed {
  hasTransfer?: boolean
  isCredit?: boolean
  hasAdvance?: boolean
}

/** The same after a payment, without what its methods cannot have touched. */
export function useReconcileAfterPayment() {
  const client = useQueryClient()
  return ({ hasTransfer, isCredit, hasAdvance }: MethodsUsed) =>
    refresh(client, [
      ...AFTER_ANY_PAYMENT,
      ...(hasTransfer ? TREASURY : []),
      ...(isCredit || hasAdvance ? CUSTOMERS : []),
    ])
}
