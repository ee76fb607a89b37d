import type { CompanyIdentity } from "../../../common/access/business.ts"
import { addStoredMoney, MONEY_TOLERANCE } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import type { SupplierPaymentAccount } from "../../../common/purchasing/suppliers.ts"
import { firstSorted } from "../../shell/kit/lists/sorting.ts"
import { groupBySupplier, type SupplierGroup } from "../group-by-supplier.ts"
import { freightBalance, purchaseBalance } from "../purchase-balances.ts"

export const STATUS_LABEL = {
  all: "Todas las compras",
  pending: "Con saldo pendiente",
  paid: "Pagadas",
}
export const DATE_FIELD_LABEL = { created_at: "Fecha de registro", invoice_date: "Fecha de factura" }
export const SORT_LABEL = {
  registered: "Fecha de registro · más reciente",
  invoice: "Fecha de factura · más reciente",
  balance_desc: "Mayor saldo pendiente",
  total_desc: "Mayor valor de factura",
}

export interface PurchasesReportFilters {
  /** Days of this machine, both included; an empty one leaves its end open. */
  dateFrom: DayText
  dateTo: DayText
  status: keyof typeof STATUS_LABEL
  dateField: keyof typeof DATE_FIELD_LABEL
  sort: keyof typeof SORT_LABEL
  /** Whether each supplier's payment accounts are printed. */
  includeSupplierInfo: boolean
}

export const defaultFilters = (): PurchasesReportFilters => ({
  dateFrom: "",
  dateTo: "",
  status: "all",
  dateField: "created_at",
  sort: "registered",
  includeSupplierInfo: false,
})

export type AccountsBySupplier = ReadonlyMap<number, readonly SupplierPaymentAccount[]>

/** What the report prints of a purchase: with their lines and payments, thousands take long to hand to a worker. */
export interface ReportedPurchase
  extends Pick<
    PurchaseView,
    "id" | "purchase_number" | "invoice_number" | "created_at" | "invoice_date" | "total"
  > {
  balance: number
}

export interface SupplierReportGroup extends Omit<SupplierGroup, "purchases"> {
  purchases: ReportedPurchase[]
  accounts: readonly SupplierPaymentAccount[]
}

export interface PurchasesReportData {
  company: CompanyIdentity | null
  filters: PurchasesReportFilters
  /** By name. */
  groups: SupplierReportGroup[]
  summary: {
    purchasesCount: number
    suppliersCount: number
    grandTotal: number
    grandBalance: number
    carrierBalance: number
  }
  generatedAt: string
}

/** A cent that is left over counts as paid. */
export const isOwed = (balance: number) => balance > MONEY_TOLERANCE

function matchesStatus(purchase: PurchaseView, status: PurchasesReportFilters["status"]) {
  return status === "all" || isOwed(purchaseBalance(purchase)) === (status === "pending")
}

/** Without a zone a text of day and hour is read on this machine's clock. */
const boundOf = (day: DayText, hour: string) => Date.parse(`${day}T${hour}`)

/** A purchase whose date can't be read is always in. */
function dateMatcher({ dateFrom, dateTo, dateField }: PurchasesReportFilters) {
  const from = boundOf(dateFrom, "00:00")
  const until = boundOf(dateTo, "23:59:59.999")
  return (purchase: PurchaseView) => {
    const date = Date.parse(purchase[dateField])
    return !(date < from || date > until)
  }
}

/** All of them from the latest or the largest down. */
const SORT_VALUES = {
  registered: ({ created_at }: PurchaseView) => Date.parse(created_at) || 0,
  invoice: ({ invoice_date }: PurchaseView) => Date.parse(invoice_date) || 0,
  balance_desc: purchaseBalance,
  total_desc: ({ total }: PurchaseView) => total,
}

const sortPurchases = (purchases: readonly PurchaseView[], sort: PurchasesReportFilters["sort"]) =>
  firstSorted(purchases, purchases.length, SORT_VALUES[sort], true)

const toReported = (purchase: PurchaseView): ReportedPurchase => {
  const { id, purchase_number, invoice_number, created_at, invoice_date, total } = purchase
  const balance = purchaseBalance(purchase)
  return { id, purchase_number, invoice_number, created_at, invoice_date, total, balance }
}

const compareNames = new Intl.Collator("es").compare

/** What the business bought and still owes, by supplier. */
export function buildPurchasesReport(
  purchases: readonly PurchaseView[],
  filters: PurchasesReportFilters,
  company: CompanyIdentity | null,
  accountsBySupplier: AccountsBySupplier = new Map(),
): PurchasesReportData {
  const matchesDate = dateMatcher(filters)
  const reported = purchases.filter(
    (purchase) => matchesStatus(purchase, filters.status) && matchesDate(purchase),
  )
  const groups = groupBySupplier(reported)
    .sort((a, b) => compareNames(a.supplierName, b.supplierName))
    .map((group) => ({
      ...group,
      purchases: sortPurchases(group.purchases, filters.sort).map(toReported),
      accounts: accountsBySupplier.get(group.supplierId) ?? [],
    }))
  return {
    company,
    filters,
    groups,
    summary: {
      purchasesCount: reported.length,
      suppliersCount: groups.length,
      grandTotal: addStoredMoney(groups.map(({ total }) => total)),
      grandBalance: addStoredMoney(groups.map(({ balance }) => balance)),
      carrierBalance: addStoredMoney(reported.map(freightBalance)),
    },
    generatedAt: new Date().toISOString(),
  }
}
