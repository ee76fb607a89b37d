/*
 * Works out what a business owns, what it owes and the difference, from figures that other routes
 * and the inventory loans feature already give. Each source is reduced to small rows with an id
 * and an amount or balance, and `group` turns those rows into a total, a count and a list.
 * `valueStock` does the same for goods and also answers a route of its own. The totals of both
 * sides are then added from the groups, so no figure is stored here.
 */
import { addMoney, roundMoney } from "../../../../../common/amounts.ts"
import type { NormalizedProduct } from "../../../../../common/catalogue/products.ts"
import type { Carrier } from "../../../../../common/purchasing/carriers.ts"
import type { SupplierView } from "../../../../../common/purchasing/suppliers.ts"
import type { CreditsReportData } from "../../../../../common/reports/credits-report.ts"
import type {
  NetWorthData,
  NetWorthGroup,
  NetWorthInventoryItem,
} from "../../../../../common/reports/net-worth.ts"
import type { TodaySummary } from "../../../../../common/reports/today-summary.ts"
import type { Cloud } from "../cloud.ts"
import type { CloudRequest } from "../request.ts"
import inventoryLoans from "./inventory-loans.ts"

const MAY_SEE = { access: "canAccessNetWorthReport" } as const

/** Records of which only those that come to something count. */
function group<Item extends { id: number }>(
  items: Item[],
  amountOf: (item: Item) => number,
): NetWorthGroup<Item> {
  // Total, count and list all come from this one filtered list, so they agree. Negative figures
  // are dropped and not subtracted: balances of 500, 0 and -200 give an amount of 500 and a count
  // of 1.
  const counted = items.filter((item) => amountOf(item) > 0)
  return { amount: addMoney(...counted.map(amountOf)), count: counted.length, items: counted }
}

/**
 * Rows that must keep the name `balance` are read by the second function. The others have their
 * figure renamed to `amount` first.
 */
const amountOf = ({ amount }: { amount: number }) => amount
const balanceOf = ({ balance }: { balance: number }) => balance

/** A presentation's stock is its base's, and a combo's that of its parts. */
const valueStock = async ({ ask }: CloudRequest): Promise<NetWorthInventoryItem[]> =>
  (await ask<NormalizedProduct[]>("GET /inventory"))
    .filter(({ parent_id, product_type }) => parent_id === null && product_type !== "COMBO")
    .map(({ id, name, stock_display: stock, cost }) => ({
      ...{ id, name, stock, cost },
      value: roundMoney(stock * cost),
    }))
    .filter(({ value }) => value > 0)
    .sort((one, other) => other.value - one.value)

/** What the business of the real server owns and owes. */
export default function netWorth(cloud: Cloud) {
  // The full list of valued goods is served here, because the report below gives only their total
  // and count.
  cloud.route("GET /reports/net-worth/inventory", valueStock, MAY_SEE)

  cloud.route(
    "GET /reports/net-worth",
    async (request): Promise<NetWorthData> => {
      const { ask } = request
      // Called directly with the same request, so the goods are filtered and rounded exactly as in
      // the inventory route.
      const stock = await valueStock(request)
      const { credits } = await ask<CreditsReportData>("GET /reports/credits?status=OWED")
      const { cashAccounts } = await ask<TodaySummary>("GET /dashboard/today")
      const suppliers = await ask<SupplierView[]>("GET /suppliers")
      const customers = await ask<{ id: number; name: string; advance_balance: number }[]>("GET /customers")
      const carriers = await ask<Carrier[]>("GET /carriers")
      const loans = await cloud.feature(inventoryLoans).read(request)

      // Inventory skips `group` because `valueStock` has already left out whatever is worth
      // nothing. Its `items` stay empty while `count` still tells how many goods were valued.
      // Loans marked as deleted are removed before grouping.
      const assets = {
        inventory: { amount: addMoney(...stock.map(({ value }) => value)), count: stock.length, items: [] },
        credits: group(
          credits.map(({ id, customerName, ticketNumber, status, balance }) => ({
            ...{ id, customerName, ticketNumber, status, balance },
          })),
          balanceOf,
        ),
        cash: group(
          cashAccounts.cashRegisters.map(({ id, userName: name, balance }) => ({ id, name, balance })),
          balanceOf,
        ),
        banks: group(cashAccounts.banks, balanceOf),
        wallets: group(cashAccounts.wallets, balanceOf),
        supplierCredit: group(
          suppliers.map(({ id, legal_name: name, credit_balance: amount }) => ({ id, name, amount })),
          amountOf,
        ),
        loanedGoods: group(
          loans
            .filter(({ isDeleted }) => !isDeleted)
            .map(({ id, customerName, ticketNumber, cost: amount }) => ({
              ...{ id, customerName, ticketNumber, amount },
            })),
          amountOf,
        ),
      }
      // Suppliers stand on both sides, by different fields, and are not netted against each other.
      // One with a credit of 100 and a debt of 300 adds 100 to the assets and 300 to the
      // liabilities.
      const liabilities = {
        supplierDebt: group(
          suppliers.map(({ id, legal_name: name, accumulated_debt: amount }) => ({ id, name, amount })),
          amountOf,
        ),
        customerAdvances: group(
          customers.map(({ id, name, advance_balance: amount }) => ({ id, name, amount })),
          amountOf,
        ),
        carrierDebt: group(
          carriers.map(({ id, name, pending_balance: amount }) => ({ id, name, amount })),
          amountOf,
        ),
      }
      // The order of the array decides which total is which, so assets must stay first. Every
      // group's `amount` is added, so a group added to either side counts without a change here.
      // The cast is needed because `map` loses the fixed length of two.
      const [owned, owed] = [assets, liabilities].map((side) =>
        addMoney(...Object.values(side).map(({ amount }) => amount)),
      ) as [number, number]
      // The result can be negative: owning 1,000 and owing 1,500 gives -500. `total` sits beside
      // the groups in the same object, so no group may take that name.
      return {
        asOf: new Date().toISOString(),
        netWorth: addMoney(owned, -owed),
        assets: { total: owned, ...assets },
        liabilities: { total: owed, ...liabilities },
      }
    },
    MAY_SEE,
  )
}
