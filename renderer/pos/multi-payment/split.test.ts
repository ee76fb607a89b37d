/*
 * Checks what a split payment still owes, which parts it offers next and how a typed amount is
 * cut. The parts are built with `buildCurrentTender`, which `nextTender` uses too.
 */
import { expect, test } from "vitest"
import { buildCurrentTender } from "../checkout/checkout-request.ts"
import { describeSplit, nextTender } from "./split.ts"

const BANK = { id: 1, name: "Nequi" }
const ticket = { total: 100, hasCustomer: true, advanceBalance: 25, allowsCredit: true }

// A transfer of 30 leaves 70 of 100. Cash of 90 is taken whole and gives 20 back, a transfer is
// cut to 70, and the advance to its balance of 25.
test.each([
  ["CASH", 90, { amount_paid: 90, change_amount: 20, bank_id: null }],
  ["TRANSFER", 90, { amount_paid: 70, change_amount: 0, bank_id: 1 }],
  ["ADVANCE", 90, { amount_paid: 25, change_amount: 0, bank_id: null }],
] as const)("with 70 to go, %s of %d is taken as %j", (method, amount, tender) => {
  const split = describeSplit(
    ticket,
    [buildCurrentTender("TRANSFER", 30, 100, { id: 2, name: "Otro" })],
    [BANK],
  )
  expect(nextTender(split, method, amount, BANK)).toMatchObject(tender)
})

test("cash, the advance and each bank serve once; credit needs a customer", () => {
  const used = (["CASH", "TRANSFER", "ADVANCE"] as const).map((method) =>
    buildCurrentTender(method, 10, 100, BANK),
  )
  const can = { canAddCash: false, canAddTransfer: false, canAddAdvance: false, canUseCredit: true }
  expect(describeSplit(ticket, used, [BANK])).toMatchObject({ remaining: 70, ...can })
  // Without a customer the advance of 25 is out of reach, and without banks so is a transfer.
  expect(describeSplit({ ...ticket, hasCustomer: false }, [], [])).toMatchObject({
    ...can,
    canAddCash: true,
    canUseCredit: false,
  })
})

// In floating point 0.7 + 0.1 is 0.7999999999999999, which would leave the ticket owed.
test("0.7 and 0.1 cover 0.8 exactly", () => {
  const tenders = [buildCurrentTender("CASH", 0.7, 0.8), buildCurrentTender("ADVANCE", 0.1, 0.1)]
  expect(describeSplit({ ...ticket, total: 0.8 }, tenders, [])).toMatchObject({
    remaining: 0,
    isFullyCovered: true,
  })
})
