import type { ProfilePayload } from "../../../../../common/access/profile.ts"
import { addMoney, marginOf } from "../../../../../common/amounts.ts"
import type { BranchDayRow, BranchesDaySummary } from "../../../../../common/reports/branches-summary.ts"
import type { TodaySummary } from "../../../../../common/reports/today-summary.ts"
import type { Cloud } from "../cloud.ts"

/** The owner's other businesses. Their days live here: the one database is the main business's. */
export default function branches(cloud: Cloud) {
  const state = {
    rows: [] as BranchDayRow[],
    addSamples() {
      state.rows.push({
        ...{ companyId: 2, name: "El Laurel Norte", isBranch: true },
        ...{ sales: 640_000, profit: 78_720, margin: 12.3, expenses: 660_000, total: -20_000 },
      })
    },
  }

  cloud.around<ProfilePayload>("GET /auth/profile", async (_request, next): Promise<ProfilePayload> => {
    const profile = await next()
    const { primary, companies } = profile.company_profile
    if (!primary || state.rows.length === 0) return profile
    const others = state.rows.map(({ companyId: id, name }) => ({ ...primary, id, name, is_branch: true }))
    return {
      company_profile: { primary, companies: [...companies, ...others] },
      user_profile: { ...profile.user_profile, branches_enabled: true },
    }
  })

  cloud.route(
    "GET /dashboard/branches-summary",
    async ({ ask, companyId }): Promise<BranchesDaySummary> => {
      const {
        totalSales: sales,
        salesProfit: profit,
        expenses,
      } = await ask<TodaySummary>("GET /dashboard/today")
      const { company_profile } = await ask<ProfilePayload>("GET /auth/profile")
      const main: BranchDayRow = {
        ...{ companyId, name: company_profile.primary!.name, isBranch: false },
        ...{ sales, profit, margin: marginOf(profit, sales), expenses, total: addMoney(sales, -expenses) },
      }
      const rows = [main, ...state.rows]
      const total = (field: "sales" | "profit" | "expenses" | "total") =>
        addMoney(...rows.map((row) => row[field]))
      return {
        rows,
        totals: {
          ...{ sales: total("sales"), profit: total("profit"), expenses: total("expenses") },
          ...{ total: total("total"), margin: marginOf(total("profit"), total("sales")) },
        },
      }
    },
    { access: "canAccessDashboard" },
  )
  return state
}
