import { useQuery } from "@tanstack/react-query"
import type { CustomerSalesHistory } from "../../../../common/access/customers.ts"
import { sum } from "../../../../common/amounts.ts"
import { customerSalesHistoryQuery } from "../../../shell/customers/customer-queries.ts"

function pendingOf({ invoices }: CustomerSalesHistory) {
  const credits = invoices.filter((each) => each.paymentType === "CREDITO" && each.creditBalance > 0)
  return { credits, totalOwed: sum(credits.map((credit) => credit.creditBalance)).toNumber() }
}

/** The customer's credit sales that still have a balance, newest first. */
export const useCustomerCredits = (customerId: number) =>
  useQuery({ ...customerSalesHistoryQuery(customerId), staleTime: 60_000, select: pendingOf })
