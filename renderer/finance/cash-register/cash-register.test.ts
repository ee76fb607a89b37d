/*
 * Checks the planning, preview, wording and display of a register closing. The table tests feed
 * figures through planOf into the planning functions without a page. Two tests drive a whole till,
 * whose server answers and bridge channels are given in the test, since they are about what the
 * open dialog shows and allows. The others look at one message or render one component to markup.
 */
import { createElement } from "react"
import { renderToStaticMarkup } from "react-dom/server"
import { expect, test, vi } from "vitest"
import type { CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { fill, tabTo } from "../../../tests/support/drivers/keyboard.ts"
import { useTillStandIn } from "../../../tests/support/stand-ins/till-stand-in.ts"
import { buildConfirmMessage, buildLines, planClosure } from "./cash-closure-plan.ts"
import { DifferencePanel } from "./cash-closure-preview.tsx"
import { CashRegisterHistoryTable } from "./cash-register-history-table.tsx"

const openTill = useTillStandIn()

/**
 * The one amount serves as the counted cash and as the sum to transfer, so a row needs a single
 * figure whichever way it closes.
 */
const planOf = (balance: number, reconcile: boolean, amount: number) =>
  planClosure({ balance, baseAmount: 100 }, { reconcile, countedAmount: amount, amountToTransfer: amount })

// Without reconciling, the amount just leaves and may take the base along: 150 less 150 ends at 0.
// With it, the register ends at its base, and what moves is the lower of books and count, less the
// base: 150 in the books and 180 counted give 50 to move and 30 over. With 80 in the books and 130
// counted, 20 of the surplus fill up the base, so just 30 show as overage.
test.each([
  [150, false, 50, { move: 50, final: 100 }],
  [150, false, 150, { move: 150, final: 0 }],
  [150, true, 150, { move: 50, final: 100 }],
  [150, true, 180, { move: 50, overage: 30, final: 100 }],
  [80, true, 130, { overage: 30, final: 100 }],
  [80, true, 100, { final: 100 }],
  [150, true, 100, { shortage: 50, final: 100 }],
  [150, true, 149.99, { move: 49.99, shortage: 0.01, final: 100 }],
])(
  "a register of %d with base 100, reconciling %s, given %d, previews %j",
  (balance, reconcile, amount, lines) => {
    const plan = planOf(balance, reconcile, amount)
    expect(plan.canConfirm).toBe(true)
    // As toEqual compares the whole object, a line too many fails as well: a movement of zero has
    // to be absent, not listed as 0.
    expect(Object.fromEntries(buildLines(plan).map(({ kind, amount }) => [kind, amount]))).toEqual(lines)
  },
)

// The limits are tested one cent away: 150.01 out of 150, and 99.99 counted against a base of 100.
// Only the named cause is compared, so a plan may have others set too.
test.each([
  [150, false, 150.01, "exceedsBalance"],
  [-5, false, 1, "exceedsBalance"],
  [150, false, 0, "nothingToDo"],
  [100, true, 100, "nothingToDo"],
  [150, true, 99.99, "countedBelowBase"],
])("a register of %d, reconciling %s, given %d, is stopped by %s", (balance, reconcile, amount, cause) => {
  expect(planOf(balance, reconcile, amount)).toMatchObject({ canConfirm: false, [cause]: true })
})

test("a drawer in debt is reconciled only once somebody has counted it", async () => {
  const safe = { id: 1, name: "Caja fuerte", balance: 0, type: "wallet" }
  const { page, cashier } = await openTill({
    answers: {
      "GET /pos-data/transfer-destinations": { destinations: { users: [], wallets: [safe], banks: [] } },
    },
    channels: { "cashRegister:getBalance": () => ({ success: true, balance: -5000, baseAmount: 0 }) },
  })
  await page.locator("text/Cierre de Caja").click()
  await tabTo(page, "Conciliar caja")
  await cashier.press("Space")
  // Nothing is typed yet, so the count shown is the balance itself, and -5.000 lies below the base
  // of 0.
  await cashier.sees("El efectivo contado (-$ 5.000) es menor que el fondo fijo ($ 0).")
  await page.waitForSelector(".dialog [type=submit]:disabled")
  // An empty drawer is a valid count here: 0 against books of -5.000 makes a surplus of 5.000 and
  // reaches the base.
  await fill(page, "Efectivo real contado", "0")
  await cashier.sees("Sobrante de $ 5.000")
  await page.waitForSelector(".dialog [type=submit]:enabled")
})

test("a closing starts from the balance of now, not from the one that the till remembers", async () => {
  // The channel below reads this variable at each call, so a later assignment changes what the
  // next read answers.
  let balance = 5000
  const { page, cashier } = await openTill({
    answers: {
      "GET /pos-data/transfer-destinations": { destinations: { users: [], wallets: [], banks: [] } },
    },
    channels: { "cashRegister:getBalance": () => ({ success: true, balance, baseAmount: 0 }) },
  })
  // Waiting for the old figure proves that the till has it before the balance changes; otherwise
  // there would be nothing outdated to remember.
  await cashier.seesIn(".till-nav .cash", ["$ 5.000"])
  // What a read brings reaches the rest of the screen a moment after whoever waits for it.
  await page.evaluate(() => {
    // Timers with no delay, or one of zero, now take 100 ms, while longer ones keep theirs. That
    // widens the gap in which a dialog could still pick up the old 5.000.
    const start = window.setTimeout as typeof setTimeout
    Object.assign(window, { setTimeout: (work: () => void, ms?: number) => start(work, ms || 100) })
  })
  balance = 7000
  await page.locator("text/Cierre de Caja").click()
  const amount = await page.waitForSelector("::-p-aria(Monto a mover)")
  // The value is read once, as soon as the field exists. Waiting for the right text would hide a
  // field that first opened with the old balance.
  expect(await amount!.evaluate((field) => (field as HTMLInputElement).value)).toBe("$ 7 000")
})

test("the question names every movement, and who answers for the cash", () => {
  // Of 150 in the books 140 were counted: 10 are short, 40 move and the base of 100 stays. Each
  // white space character becomes a plain space, so the comparison doesn't hang on line breaks or
  // special spaces.
  expect(
    buildConfirmMessage(planOf(150, true, 140), { type: "wallet", name: "Nequi" }).replace(/\s/g, " "),
  ).toBe(
    "Vas a registrar el cierre con conciliación:; mover $ 40 a Nequi; conciliar faltante de $ 10; la caja quedará en $ 100 (fondo fijo). ¿Continuar?",
  )
  // The const assertion keeps "user" a literal type; as a plain string it could not tell the kinds
  // of destination apart.
  const { type, name } = { type: "user", name: "Eva" } as const
  expect(buildConfirmMessage(planOf(150, false, 50), { type, name })).toContain(
    "El efectivo pasa a la caja de Eva y queda a su cargo.",
  )
})

test("change that the books hold is no shortage of a drawer without a base, which says so", () => {
  const shown = (hasBase: boolean) =>
    renderToStaticMarkup(createElement(DifferencePanel, { difference: -50_000, hasBase }))
  expect(shown(false)).toContain("Si es el sencillo que dejas en la caja, no falta")
  expect(shown(true)).not.toContain("sencillo")
})

test("the history tells the hour of Bogotá on any machine, and a reversal in Spanish", () => {
  // With the machine on UTC, a table that used local time would show 03:11 PM. Bogotá is five
  // hours behind, so 15:11 must read 10:11 AM.
  vi.stubEnv("TZ", "UTC")
  const log = { id: 1, movementType: "PAYMENT_REVERSAL", amount: 5, createdAt: "2026-05-14T15:11:00.000Z" }
  const table = createElement(CashRegisterHistoryTable, {
    logs: [log as CashRegisterLogRow],
    isLoading: false,
  })
  expect(renderToStaticMarkup(table)).toMatch(/14-05-2026 10:11 AM.*Reverso de pago/)
  vi.unstubAllEnvs()
})
