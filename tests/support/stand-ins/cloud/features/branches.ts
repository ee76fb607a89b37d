/*
 * Keeps the branches in memory and makes the rest of the program see them. The profile read is
 * widened with them, a switch answers with a token for another business, and the day's summary
 * puts their rows beside the main one's. Other features hold on to `rows` and `sharing`
 * themselves, so both must be changed in place and not replaced.
 */
import { z } from "zod"
import type { ProfilePayload } from "../../../../../common/access/profile.ts"
import { addMoney, marginOf } from "../../../../../common/amounts.ts"
import { notFound } from "../../../../../common/business-error.ts"
import type { BranchDayRow, BranchesDaySummary } from "../../../../../common/reports/branches-summary.ts"
import type { TodaySummary } from "../../../../../common/reports/today-summary.ts"
import { generateToken } from "../../../../../main/identity/tokens.ts"
import type { Cloud } from "../cloud.ts"
import { MAIN_COMPANY, strictly } from "../request.ts"

/** The owner's other businesses. Their days live here: the one database is the main business's. */
export default function branches(cloud: Cloud) {
  const state = {
    rows: [] as BranchDayRow[],
    /** Those that sell from the main business's stock. */
    sharing: new Set<number>(),
    addSamples() {
      // The figures agree with each other: 640,000 less 660,000 is -20,000, and 78,720 of 640,000
      // is 12.3 %.
      state.rows.push({
        ...{ companyId: 2, name: "El Laurel Norte", isBranch: true },
        ...{ sales: 640_000, profit: 78_720, margin: 12.3, expenses: 660_000, total: -20_000 },
      })
    },
  }

  cloud.around<ProfilePayload>("GET /auth/profile", async ({ companyId }, next): Promise<ProfilePayload> => {
    const profile = await next()
    const { primary, companies } = profile.company_profile
    // Without branches the profile passes through untouched, so `branches_enabled` is not set
    // here.
    if (!primary || state.rows.length === 0) return profile
    const others = state.rows.map(({ companyId: id, name }) => ({
      ...primary,
      ...{ id, name, is_branch: true, receives_shared_inventory: state.sharing.has(id) },
    }))
    // The token's business becomes `primary`; the main business matches no branch and keeps its
    // own entry.
    const current = others.find(({ id }) => id === companyId) ?? primary
    return {
      company_profile: { primary: current, companies: [...companies, ...others] },
      user_profile: { ...profile.user_profile, branches_enabled: true },
    }
  })

  cloud.route(
    "POST /branches",
    ({ body }) => {
      // Refuses blanks at either end and empty text: "A" and "El Sur" pass, " Sur" doesn't.
      const text = z.string().regex(/^\S(.*\S)?$/)
      const { company_name: name } = strictly(body, {
        company_name: text,
        ...{ document_number: text.optional(), phone_number: text.optional() },
        ...{ email: text.optional(), address: text.optional() },
      })
      // `MAIN_COMPANY` in the list gives the first branch a number to follow; with no rows the
      // maximum would otherwise be -Infinity.
      const companyId = Math.max(MAIN_COMPANY, ...state.rows.map((row) => row.companyId)) + 1
      const quiet = { sales: 0, profit: 0, margin: 0, expenses: 0, total: 0 }
      state.rows.push({ companyId, name, isBranch: true, ...quiet })
    },
    { access: "owner", status: 201 },
  )

  cloud.route(
    "POST /branches/:companyId/switch",
    async ({ params, body, user }) => {
      strictly(body, {})
      const company_id = Number(params.companyId)
      // The main business is tested apart because it has no entry in `rows`, and an owner must be
      // able to switch back to it.
      const isKnown = company_id === MAIN_COMPANY || state.rows.some((row) => row.companyId === company_id)
      if (!isKnown) throw notFound("Negocio no encontrado")
      return { access_token: await generateToken({ ...user, company_id }) }
    },
    { access: "owner" },
  )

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
      // The margin is worked out from the summed profit and sales, since an average of the rows'
      // margins would weigh a small branch like a large one.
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
