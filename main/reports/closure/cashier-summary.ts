/*
 * Divides a day's sales, credit payments and profit among the users behind them. fetchShares lets
 * the database reduce payments, notes and tickets to one kind of sum per user, toRow turns a
 * user's shares into a row, and totalsOf adds the rows up. Shares stay unrounded until toRow, so
 * cents are not lost before the sums are made. The shares are read through inDaySnapshot, and the
 * rest is plain arithmetic on them.
 */
import { sql } from "kysely"
import { addMoney, marginOf, roundMoney } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { CashierDaySummary, CashierSummaryRow } from "../../../common/reports/cashier-summary.ts"
import type { Tx } from "../../database/data-source.ts"
import { PERSON_NAME } from "../../identity/person-name.ts"
import { JOIN_CONSOLIDATED } from "../../sales/tickets/consolidated-sale.ts"
import type { Bounds } from "../../service-access/rest/date-range.ts"
import { creditPayments } from "../money-rows.ts"
import { LIVE_SALE, ON_CREDIT, soldWithin } from "../sale-terms.ts"
import { inDaySnapshot } from "./day-snapshot.ts"
import { directNotes, directPayments } from "./direct-takings.ts"

/** What one user did of one kind; not rounded. */
interface Share {
  /**
   * 0 gathers what names no user, such as imported tickets.
   */
  userId: number
  /**
   * The name of the user's record comes first, then the one written on the sales; blank names
   * become null, and toRow puts "Sin asignar" in their place.
   */
  userName: string | null
  /** Sales by their side, payments on credits by theirs, or tickets issued. */
  part: "CASH" | "TRANSFER" | "PAID_CASH" | "PAID_TRANSFER" | "CREDIT_TICKETS" | "DIRECT_TICKETS"
  /**
   * Negative where notes gave back more than came in.
   */
  amount: number
  profit: number
  count: number
}

/**
 * A payment earns its part of the sale's profit on the day on which it came in, so that no profit stands beside the
 * money of another day. A note that named no account is divided as the sale was paid.
 */
async function fetchShares(tx: Tx, bounds: Bounds): Promise<Share[]> {
  // "split" holds how a sale was paid: 70.000 in cash and 30.000 by transfer give 0,7 and 0,3. A
  // credit note of 20.000 without an account then takes 14.000 from cash and 6.000 from transfers;
  // one that names its side goes there whole. A payment earns sale_profit * amount / sale_total,
  // and nullif turns a total of zero into null, which the outer coalesce makes 0. Payments on
  // credits carry no profit here, since the credit's ticket already brings it whole on its own
  // day. Direct tickets add just their count, because their money comes from the payments.
  const { rows } = await sql<Share>`
    with split as (
      select sale_id, side, sum(amount) / nullif(sum(sum(amount)) over (partition by sale_id), 0) as share
      from ${directPayments(bounds, "sold_at")} payment
      group by sale_id, side
    ), shares (user_id, user_name, part, amount, profit, count) as (
      select seller_id, seller, side, amount, sale_profit * amount / nullif(sale_total, 0), 0
      from ${directPayments(bounds, "moment")} payment
      union all
      select author_id, author, place.side, amount * share, (amount - note_cost) * share, 0
      from ${directNotes(bounds)} note, lateral (
        select note.side, 1 as share where note.side is not null
        union all
        select side, share from split where note.side is null and sale_id = note.sale_id
      ) place
      union all
      select author_id, author, 'PAID_' || side, amount, 0, 0 from ${creditPayments(bounds)} money
      union all
      select created_by_id, created_by, 'DIRECT_TICKETS', 0, 0, 1 from sale_invoices sale
      where ${LIVE_SALE} and not ${ON_CREDIT} and ${soldWithin(bounds)}
      union all
      select created_by_id, created_by, 'CREDIT_TICKETS', consolidated.total, consolidated.total - consolidated.cost, 1
      from sale_invoices sale ${JOIN_CONSOLIDATED}
      where ${LIVE_SALE} and ${ON_CREDIT} and ${soldWithin(bounds)}
    )
    select coalesce(user_id, 0) as "userId", part, coalesce(sum(amount), 0) as amount,
      coalesce(sum(profit), 0) as profit, sum(count) as count,
      coalesce(
        (select nullif(${PERSON_NAME}, '') from users left join employees on employees.user_id = users.id
          where users.id = shares.user_id),
        min(nullif(user_name, ''))
      ) as "userName"
    from shares group by user_id, part order by 1`.execute(tx)
  return rows
}

/**
 * Stands in for a part without a row, so that a user who took no transfers gets zeros.
 */
const NOTHING = { amount: 0, profit: 0, count: 0 }

function toRow(userId: number, shares: Share[]): CashierSummaryRow {
  const of = (part: Share["part"]) => shares.find((share) => share.part === part) ?? NOTHING
  const kinds = [of("CASH"), of("TRANSFER"), of("CREDIT_TICKETS")]
  // The order must stay that of kinds: cash, transfer, credit.
  const [cash, transfer, credit] = kinds.map((kind) => {
    const [sales, profit] = [roundMoney(kind.amount), roundMoney(kind.profit)]
    return { sales, profit, margin: marginOf(profit, sales), count: kind.count }
  }) as [Kind, Kind, Kind]
  // Adds the shares as they were read, not the rounded figures of the three kinds, so that their
  // roundings don't pile up.
  const totalSales = addMoney(...kinds.map(({ amount }) => amount))
  const profit = addMoney(...kinds.map((kind) => kind.profit))
  return {
    userId,
    userName: shares.find(({ userName }) => userName)?.userName ?? "Sin asignar",
    cashSales: cash.sales,
    transferSales: transfer.sales,
    creditSales: credit.sales,
    cashProfit: cash.profit,
    cashMargin: cash.margin,
    transferProfit: transfer.profit,
    transferMargin: transfer.margin,
    creditProfit: credit.profit,
    creditMargin: credit.margin,
    creditPaymentsCash: of("PAID_CASH").amount,
    creditPaymentsTransfer: of("PAID_TRANSFER").amount,
    creditPaymentsTotal: addMoney(of("PAID_CASH").amount, of("PAID_TRANSFER").amount),
    totalSales,
    profit,
    margin: marginOf(profit, totalSales),
    surplus: addMoney(totalSales, -profit),
    salesCount: of("DIRECT_TICKETS").count + credit.count,
    newCredits: { count: credit.count, total: credit.sales },
  }
}

type Kind = Record<"sales" | "profit" | "margin" | "count", number>

/**
 * Looks at the sides one by one, so a user whose cash and transfers cancel out stays listed, as
 * does one with a negative figure. New credits need no check of their own, since salesCount
 * includes them.
 */
const didSomething = (row: CashierSummaryRow) =>
  [row.cashSales, row.transferSales, row.creditPaymentsCash, row.creditPaymentsTransfer, row.salesCount].some(
    (figure) => figure !== 0,
  )

function totalsOf(cashiers: CashierSummaryRow[]): CashierDaySummary["totals"] {
  const total = (figure: (row: CashierSummaryRow) => number) => addMoney(...cashiers.map(figure))
  // The day's margin comes from the summed money, not from the cashiers' margins: 68.000 of
  // 170.000 is 40, however the rows are spread.
  const [totalSales, profit] = [total((row) => row.totalSales), total((row) => row.profit)]
  return {
    cashSales: total((row) => row.cashSales),
    transferSales: total((row) => row.transferSales),
    creditSales: total((row) => row.creditSales),
    creditPaymentsCash: total((row) => row.creditPaymentsCash),
    creditPaymentsTransfer: total((row) => row.creditPaymentsTransfer),
    creditPaymentsTotal: total((row) => row.creditPaymentsTotal),
    totalSales,
    profit,
    margin: marginOf(profit, totalSales),
    surplus: addMoney(totalSales, -profit),
    salesCount: total((row) => row.salesCount),
    newCreditsCount: total((row) => row.newCredits.count),
    newCreditsTotal: total((row) => row.newCredits.total),
  }
}

/** Orders never count here. */
export async function buildTodayByCashier(date: DayText): Promise<CashierDaySummary> {
  const shares = await inDaySnapshot(date, fetchShares)
  // Sorting keeps the order of equals, so users with the same sales stay in the order of their ids
  // that the query gave.
  const cashiers = [...Map.groupBy(shares, ({ userId }) => userId)]
    .map(([userId, own]) => toRow(userId, own))
    .filter(didSomething)
    .sort((a, b) => b.totalSales - a.totalSales)
  return { date, cashiers, totals: totalsOf(cashiers) }
}
