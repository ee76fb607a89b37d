/*
 * Reports the purchases on credit that still have a balance, nearest due day first, with totals
 * overall and by bucket. The purchases come from the purchases route, and their due days from the
 * map that the payment terms feature keeps. That map is read again at each request, so a changed
 * term shows in the next report.
 */
import { addMoney } from "../../../../../common/amounts.ts"
import { businessToday } from "../../../../../common/business-day.ts"
import type { AgingBucket, PayableItem, PayablesReport } from "../../../../../common/purchasing/payables.ts"
import { daysUntilDue } from "../../../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../../../common/purchasing/purchases.ts"
import type { Cloud } from "../cloud.ts"
import paymentTerms from "./payment-terms.ts"

const DUE_SOON_DAYS = 7
/**
 * Stands in the sort for a missing day. Compared as text it comes after a day such as
 * "2025-03-01", so purchases without a term go last.
 */
const LAST = "9999"

/** What is owed to suppliers, by how near the end of each purchase's payment term is. */
export default function payables(cloud: Cloud) {
  const { terms } = cloud.feature(paymentTerms)

  // The order of the tests matters: a missing day must be caught before it is compared. A purchase
  // due today is not yet overdue. With six days left it is "due_soon", with seven "upcoming".
  function bucketOf({ purchase_id }: PayableItem): AgingBucket {
    const day = terms.get(purchase_id)
    if (!day) return "no_due"
    if (day < businessToday()) return "overdue"
    return daysUntilDue(day) < DUE_SOON_DAYS ? "due_soon" : "upcoming"
  }

  cloud.route(
    "GET /dashboard/payables",
    async ({ query, ask }): Promise<PayablesReport> => {
      // The filter must come before `itemOf`, which takes for granted that there is a credit.
      const items = (await ask<PurchaseView[]>("GET /purchases"))
        .filter(({ credit }) => credit && credit.balance > 0)
        .map(itemOf)
        .sort((one, other) => dueOf(one).localeCompare(dueOf(other)))
      const sum = (owed: PayableItem[]) => ({
        count: owed.length,
        balance: addMoney(...owed.map(({ balance }) => balance)),
      })
      // Only buckets that hold something get a key, so an empty one is absent from the totals and
      // not zero.
      const buckets = Object.groupBy(items, bucketOf)
      // The limit cuts only the list. With 30 debts and a limit of 10, ten items go out and the
      // count still says 30.
      return {
        items: items.slice(0, Number(query.limit)),
        totals: {
          ...sum(items),
          ...Object.fromEntries(Object.entries(buckets).map(([bucket, owed]) => [bucket, sum(owed)])),
        },
        due_soon_days: DUE_SOON_DAYS,
      }
    },
    { access: "canAccessPurchase" },
  )

  // Declared after the route that uses it, which works because the handler runs only on a request,
  // when this constant has its value.
  const itemOf = (purchase: PurchaseView): PayableItem => {
    const day = terms.get(purchase.id)
    return {
      purchase_id: purchase.id,
      purchase_number: purchase.purchase_number,
      supplier_name: purchase.supplier_name,
      invoice_number: purchase.invoice_number,
      invoice_date: purchase.invoice_date,
      payment_due_at: day ? `${day}T23:59:00-05:00` : null,
      total: purchase.total,
      paid: purchase.credit!.paid_amount,
      balance: purchase.credit!.balance,
    }
  }
  const dueOf = ({ purchase_id }: PayableItem) => terms.get(purchase_id) ?? LAST
}
