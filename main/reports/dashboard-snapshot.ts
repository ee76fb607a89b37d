import { sql } from "kysely"
import { addMoney } from "../../common/amounts.ts"
import { businessToday } from "../../common/business-day.ts"
import { resolvePreset } from "../../common/formats/date-ranges.ts"
import type { DashboardSnapshot } from "../../common/reports/dashboard-snapshot.ts"
import { inSnapshot } from "../database/transaction.ts"
import { parseDateRange } from "../service-access/rest/date-range.ts"
import { fetchCashAccounts } from "../treasury/accounts/cash-accounts.ts"
import { MONEY_ROWS } from "./money-rows.ts"
import { businessDayOf, isOverdue, LIVE_SALE, STILL_OWED, within } from "./sale-terms.ts"
import { everyDay, expensesByDay } from "./trends/daily-series.ts"

const holdsMoney = ({ balance }: { balance: number }) => balance > 0

export const getDashboardSnapshot = (): Promise<DashboardSnapshot> =>
  inSnapshot(async (tx) => {
    const today = businessToday()
    const week = resolvePreset("last7", today)
    const bounds = parseDateRange(week.from, week.to)

    const payments = await sql<{ cash_total: number; electronic_total: number; transactions: number }>`
      select coalesce(sum(amount) filter (where side = 'CASH'), 0) as cash_total,
        coalesce(sum(amount) filter (where side = 'TRANSFER'), 0) as electronic_total,
        count(distinct sale_id) as transactions
      from ${MONEY_ROWS} money
      where not is_note and ${within(sql`moment`, parseDateRange(today, today))}`.execute(tx)

    const credits = await sql<DashboardSnapshot["credits"]>`
      select coalesce(sum(credit.balance), 0) as total_pending,
        coalesce(sum(credit.balance) filter (where ${isOverdue()}), 0) as total_overdue,
        count(*) as count_pending, count(*) filter (where ${isOverdue()}) as count_overdue
      from sale_credits credit where ${STILL_OWED}`.execute(tx)

    const { rows: last_7_days } = await sql<DashboardSnapshot["charts"]["last_7_days"][number]>`
      select date, coalesce(sales, 0) as sales, coalesce(profit, 0) as profit, coalesce(expenses, 0) as expenses
      from ${everyDay(week)} days
        left join (
          select ${businessDayOf(sql`created_at`)} as date, sum(total) as sales, sum(total - cost) as profit
          from sale_invoices sale where ${LIVE_SALE} and ${within(sql`created_at`, bounds)}
          group by 1
        ) sold using (date)
        left join ${expensesByDay(bounds)} spent using (date)
      order by date`.execute(tx)

    const { banks, wallets, cashRegisters } = await fetchCashAccounts(tx)
    const paid = payments.rows[0]!
    const { expenses } = last_7_days.at(-1)!
    return {
      today: { ...paid, expenses, net_income: addMoney(paid.cash_total, paid.electronic_total, -expenses) },
      credits: credits.rows[0]!,
      balances: {
        banks: banks.filter(holdsMoney),
        wallets: wallets.filter(holdsMoney),
        cash_registers: cashRegisters
          .filter(holdsMoney)
          .map(({ id, userName, balance }) => ({ id, name: userName, balance })),
      },
      charts: { last_7_days },
    }
  })
