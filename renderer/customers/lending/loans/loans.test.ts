/*
 * Checks the arithmetic and the rules of lending without a screen or a service: portfolio totals,
 * the repaid share, first due dates and the messages of the form schema. Small builders fill in a
 * valid loan or form, and each case changes only what it is about.
 */
import { expect, test } from "vitest"
import type { LoanRecord } from "../../../../common/lending/loans.ts"
import { firstDueDate } from "./loan-dates.ts"
import { emptyLoanForm, type LoanFormValues, loanSchema } from "./loan-values.ts"
import { portfolioTotals, repaidRatio } from "./portfolio-figures.ts"

const loan = (principal: number | string, outstanding_principal: number | string, rest = {}) =>
  ({ customer_id: 1, status: "active", principal, outstanding_principal, ...rest }) as LoanRecord

// The amounts 0.1 and 0.2 add up to 0.30000000000000004 as plain floats, so 0.3 proves decimal
// sums. The empty text counts as 0, the cancelled 500 is left out, and two loans of customer 1
// make one borrower.
test("the totals count active loans only, exactly, and each borrower once", () => {
  const loans = [loan("0.1", "0.1"), loan(0.2, ""), loan(500, 500, { status: "cancelled", customer_id: 2 })]
  expect(portfolioTotals(loans)).toEqual({
    activeCount: 2,
    activePrincipal: 0.3,
    outstanding: 0.1,
    borrowers: 1,
  })
})

// In order: 100 of 400 is back; owing 500 on 400 would give -0.25 and is held at 0; nothing owed
// gives 1; a loan of 0 must not divide by zero.
test("the repaid share stays between nothing and all", () => {
  expect([loan("400", "300"), loan(400, 500), loan(400, 0), loan(0, 0)].map(repaidRatio)).toEqual([
    0.25, 0, 1, 0,
  ])
})

test.each([
  ["2025-01-31", "monthly", "2025-02-28"],
  ["2024-01-31", "monthly", "2024-02-29"],
  ["2025-12-20", "biweekly", "2026-01-04"],
  ["2025-03-05", "weekly", "2025-03-12"],
  ["0020-03-05", "weekly", null],
  ["275760-09-13", "monthly", null],
] as const)("a loan of %s, %s, is first due on %s", (start, period, due) => {
  expect(firstDueDate(start, period)).toBe(due)
})

const TODAY = "2025-03-10"
const BANK = { source_type: "bank", source_id: 3 } as const

// Each row holds the changes to a valid form, the balance of bank 3 and the messages expected by
// field. The amounts sit right on and just past a limit.
test.each<[Partial<LoanFormValues>, number | undefined, object]>([
  [{ principal: 999_999_999_999.99 }, undefined, {}],
  [{ principal: 1e12 }, undefined, { principal: "El monto es demasiado alto." }],
  [{ ...BANK, principal: 500.1 }, 500.1, {}],
  [{ ...BANK, principal: 500.11 }, 500.1, { principal: "No alcanza el saldo de la cuenta elegida." }],
  [BANK, 0, { principal: "No alcanza el saldo de la cuenta elegida." }],
  [{ source_type: "wallet" }, undefined, { source_id: "Elige la billetera." }],
  [{ start_date: "2025-03-11" }, undefined, { start_date: "No puede ser posterior a hoy." }],
  [{ start_date: "2025-02-30" }, undefined, { start_date: "Elige una fecha válida." }],
  [{ start_date: "0025-03-01" }, undefined, { start_date: "Elige una fecha válida." }],
  [{ start_date: "" }, undefined, { start_date: "Elige una fecha válida." }],
])("the rules of a loan with %j on a balance of %s", (changes, balance, messages) => {
  // An undefined balance means that no account is known, which is not the same as a balance of 0.
  const accounts =
    balance === undefined ? [] : [{ key: "bank-3", type: "bank", id: 3, name: "", balance } as const]
  const values = { ...emptyLoanForm(TODAY, 1), loan_plan_id: 2, principal: 1000, ...changes }
  const { issues = [] } = loanSchema(accounts, TODAY).safeParse(values).error ?? {}
  expect(Object.fromEntries(issues.map(({ path, message }) => [path[0], message]))).toEqual(messages)
})
