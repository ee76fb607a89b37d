/*
 * Builds the owner's closure report over several businesses from the closure of a single one. The
 * day asked for gives the main part, a day without sales gives an empty form for the branches, and
 * their rows fill in a few figures. The totals are then summed over the same list that is sent.
 */
import type { ProfilePayload } from "../../../../../common/access/profile.ts"
import { addMoney } from "../../../../../common/amounts.ts"
import type { DailyClosureReport } from "../../../../../common/reports/daily-closure.ts"
import type { Cloud } from "../cloud.ts"
import branches from "./branches.ts"

/** A day on which nobody sold anything. */
const QUIET_DAY = "2000-01-01"

/** The closure of each business. A branch has sold everything in cash. */
export default function branchesClosure(cloud: Cloud) {
  cloud.route(
    "GET /reports/daily-closure/branches",
    async ({ ask, companyId, query }) => {
      const closureOf = (date: unknown) => ask<DailyClosureReport>(`GET /reports/daily-closure?date=${date}`)
      const { company_profile } = await ask<ProfilePayload>("GET /auth/profile")
      const main = await closureOf(query.date)
      // Gives each branch a closure with its fields in place, so only the figures its row knows
      // have to be written over it.
      const quiet = await closureOf(QUIET_DAY)
      const others = cloud
        .feature(branches)
        .rows.map(({ companyId, name, isBranch, sales, profit, margin, expenses }) => ({
          ...{ companyId, name, isBranch },
          closure: {
            ...quiet,
            ...{ cashSalesTotal: sales, directSalesTotal: sales, salesProfit: profit, salesMargin: margin },
            expensesTotal: expenses,
          },
        }))
      const own = { companyId, name: company_profile.primary!.name, isBranch: false, closure: main }
      const total = (field: "cashSalesTotal" | "salesProfit" | "expensesTotal") =>
        addMoney(...[own, ...others].map(({ closure }) => closure[field]))
      // `main` is spread first so that the three sums replace its own figures. A main business
      // with 100,000 in cash and the sample branch with 640,000 give a `cashSalesTotal` of
      // 740,000.
      return {
        totals: {
          ...main,
          ...{ cashSalesTotal: total("cashSalesTotal"), salesProfit: total("salesProfit") },
          expensesTotal: total("expensesTotal"),
        },
        branches: [own, ...others],
      }
    },
    { access: "canAccessDailyClosureReport" },
  )
}
