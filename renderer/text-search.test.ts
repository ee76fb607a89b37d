/*
 * Holds the searches of many screens to one behaviour. Each entry of `SEARCHES` builds a screen's
 * rows from the same five names and returns what its finder leaves, so one list of expected counts
 * serves them all. A separate test covers numbers in the till, where names and bar codes are both
 * searched.
 */
import { expect, test } from "vitest"
import type { CustomerRecord, CustomerTicket, PurchaseHistoryLine } from "../common/access/customers.ts"
import type { EmployeeRecord } from "../common/access/staff.ts"
import type { LoanRecord } from "../common/lending/loans.ts"
import type { SupplierView } from "../common/purchasing/suppliers.ts"
import type { CustomerRfmRow } from "../common/reports/customer-rfm.ts"
import { purchaseView } from "../tests/support/fixtures/purchase-views.ts"
import { catalogueRow } from "../tests/support/fixtures/till-rows.ts"
import { visibleLoans } from "./customers/lending/loans/portfolio-figures.ts"
import { customerFinder } from "./customers/list/customer-list.ts"
import { applyFilters, INITIAL_FILTERS } from "./customers/sales-history/history-filters.ts"
import { catalogueOf } from "./pos/catalogue/catalogue.ts"
import { productLineFinder } from "./pos/customer/history/history-lines.ts"
import { DEFAULT_FILTERS, purchaseFinder } from "./purchases/list/purchase-list.ts"
import { supplierFinder } from "./purchases/suppliers/supplier-list.ts"
import { filterCustomers, NO_ADVANCED_FILTERS } from "./reports/clients/rfm-filters.ts"
import { candidatesAmong } from "./tickets/info-panel/assignment.ts"

/**
 * The last name writes its é as an e and a combining accent, so a finder has to treat both
 * spellings alike.
 */
const NAMES = ["Felipe Rincón", "Azúcar", "Plátano", "Café Ñapanga", "Cafe\u0301 molido"]

/** How each list is searched, given rows that are called `NAMES`. */
const SEARCHES: Record<string, (search: string) => unknown[]> = {
  till: (search) => catalogueOf(NAMES.map((name, id) => catalogueRow(id, name, [1]))).filter(search),
  // The cast leaves the other fields undefined, so a match can come only from the name.
  customers: (search) => customerFinder(NAMES.map((name) => ({ name }) as CustomerRecord))(search, null),
  loans: (search) =>
    visibleLoans(
      NAMES.map((customer_name) => ({ customer_name }) as LoanRecord),
      "all",
      search,
    ),
  "a customer's tickets": (productSearch) =>
    applyFilters(
      NAMES.map((name) => ({ productNames: ["Sal", name], createdAt: "2026-03-10" }) as CustomerTicket),
      { ...INITIAL_FILTERS, productSearch },
    ),
  "a customer's products": productLineFinder(
    NAMES.map((productName) => ({ productName }) as PurchaseHistoryLine),
  ),
  "customers' habits": (search) =>
    filterCustomers(
      NAMES.map((customerName) => ({ customerName }) as CustomerRfmRow),
      { ...NO_ADVANCED_FILTERS, search },
    ),
  suppliers: supplierFinder(NAMES.map((legal_name) => ({ legal_name }) as SupplierView)),
  // `search` stands after the spread so that it replaces the default one.
  purchases: (search) =>
    purchaseFinder(NAMES.map((supplier_name) => purchaseView({ supplier_name })))(
      { ...DEFAULT_FILTERS, search },
      "ALL",
    ),
  "who takes an order": (search) =>
    candidatesAmong(
      NAMES.map((name, at) => ({ name, user_id: at + 1, login_enabled: true }) as EmployeeRecord),
      [],
      search,
    ),
}

test.each(Object.entries(SEARCHES))(
  "%s: neither case, accents nor the words' order count in a search",
  (_, find) => {
    // "napanga cafe" finds "Café Ñapanga" in spite of the order. "molido rincon" finds nothing, as
    // its words belong to two different names, and neither does the misspelt "rincom". The empty
    // search keeps all five.
    const searches = [
      "rincon",
      " RINCÓN ",
      "azucar",
      "platano",
      "cafe",
      "CAFÉ",
      "napanga",
      "ñapanga",
      "napanga cafe",
      "molido rincon",
      "rincom",
      "",
    ]
    // The counts follow the order of `searches`: a search added above needs its count at the same
    // place here.
    expect(searches.map((search) => find(search).length)).toEqual([1, 1, 1, 1, 2, 2, 1, 1, 1, 0, 0, 5])
  },
)

test("a number that was typed beside a word is not looked for in the codes", () => {
  // The first bar code contains "10" (770-10-34567893) though its size is 8. If the codes were
  // searched for each typed word, "azul 10" would find both jeans.
  const jeans = [
    { ...catalogueRow(1, "Jean azul talla 8", [1]), bar_code: "7701034567893" },
    { ...catalogueRow(2, "Jean azul talla 10", [1]), bar_code: "7702004001234" },
  ]
  const find = (search: string) =>
    catalogueOf(jeans)
      .filter(search)
      .map(({ name }) => name)
  expect(find("azul 10")).toEqual(["Jean azul talla 10"])
  // A number typed alone is looked for in the codes: only the first one contains 77010, the other
  // begins with 77020.
  expect(find("77010")).toEqual(["Jean azul talla 8"])
})
