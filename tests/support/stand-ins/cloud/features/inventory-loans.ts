/*
 * Reports on goods lent to third parties. The ids come from the loans feature and the figures from
 * each loan's sales ticket, asked for anew every time, so a loan voided since shows as such. The
 * filters pick the loans first, and the summary is then worked out from those that are not voided.
 */
import { addMoney, marginOf } from "../../../../../common/amounts.ts"
import { dayOf } from "../../../../../common/business-day.ts"
import { normalizeName } from "../../../../../common/catalogue/names.ts"
import type {
  InventoryLoanRow,
  InventoryLoansReportData,
} from "../../../../../common/reports/inventory-loans.ts"
import type { TicketView } from "../../../../../common/sales/ticket-view.ts"
import type { Cloud } from "../cloud.ts"
import type { CloudRequest } from "../request.ts"
import thirdPartyLoans from "./third-party-loans.ts"

/**
 * The cost is needed for the summary and isn't part of a report row.
 */
type Loan = InventoryLoanRow & { cost: number }

/** The goods that are lent, and those of loans that were voided. */
export default function inventoryLoans(cloud: Cloud) {
  const { lent } = cloud.feature(thirdPartyLoans)

  /** Newest first. */
  const read = ({ ask }: CloudRequest): Promise<Loan[]> =>
    Promise.all(
      [...lent.keys()].reverse().map(async (id) => {
        const ticket = await ask<TicketView>(`GET /sales/${id}`)
        const { createdBy, customerName, ticketNumber, total, cost, profit, margin, isDeleted } = ticket
        return {
          ...{ id, createdBy, customerName, ticketNumber, total, cost, profit, margin, isDeleted },
          date: ticket.createdAt,
        }
      }),
    )

  cloud.route(
    "GET /pos-reports/inventory-loans",
    async (request): Promise<InventoryLoansReportData> => {
      const { dateFrom, dateTo, search = "", showDeleted } = request.query
      const text = normalizeName(search)
      const found = (await read(request)).filter(({ customerName, ticketNumber, date }) => {
        const day = dayOf(new Date(date))
        // A bound that is absent limits nothing, and both ends count: the same day in both keeps
        // that day's loans.
        return (
          (!dateFrom || day >= dateFrom) &&
          (!dateTo || day <= dateTo) &&
          normalizeName(`${customerName} ${ticketNumber}`).includes(text)
        )
      })
      // `showDeleted` changes the list but not the sums. Of three loans found with one voided, the
      // summary counts 2 and 1 either way, and adds up the money of the 2.
      const live = found.filter(({ isDeleted }) => !isDeleted)
      const total = (figure: "total" | "cost" | "profit") => addMoney(...live.map((loan) => loan[figure]))
      return {
        loans: showDeleted === "true" ? found : live,
        summary: {
          total_loans_count: live.length,
          total_voided_count: found.length - live.length,
          total_value: total("total"),
          total_cost: total("cost"),
          total_profit: total("profit"),
          average_margin: marginOf(total("profit"), total("total")),
        },
      }
    },
    { access: "owner" },
  )
  return { read }
}
