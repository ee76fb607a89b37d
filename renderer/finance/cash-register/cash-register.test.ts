import { createElement } from "react"
import { renderToStaticMarkup } from "react-dom/server"
import { expect, test, vi } from "vitest"
import type { CashRegisterLogRow } from "../../../common/treasury/cash-register.ts"
import { buildConfirmMessage, buildLines, planClosure } from "./cash-closure-plan.ts"
import { DifferencePanel } from "./cash-closure-preview.tsx"
import { CashRegisterHistoryTable } from "./cash-register-history-table.tsx"

const planOf = (balance: number, reconcile: boolean, amount: number) =>
  planClosure({ balance, baseAmount: 100 }, { reconcile, countedAmount: amount, amountToTransfer: amount })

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
    expect(Object.fromEntries(buildLines(plan).map(({ kind, amount }) => [kind, amount]))).toEqual(lines)
  },
)

test.each([
  [150, false, 150.01, "exceedsBalance"],
  [-5, false, 1, "exceedsBalance"],
  [150, false, 0, "nothingToDo"],
  [100, true, 100, "nothingToDo"],
  [150, true, 99.99, "countedBelowBase"],
])("a register of %d, reconciling %s, given %d, is stopped by %s", (balance, reconcile, amount, cause) => {
  expect(planOf(balance, reconcile, amount)).toMatchObject({ canConfirm: false, [cause]: true })
})

test("nothing is missing or too much before somebody has counted, and nothing can be confirmed", () => {
  const plan = planClosure(
    { balance: 150, baseAmount: 0 },
    { reconcile: true, countedAmount: undefined, amountToTransfer: 150 },
  )
  expect(plan).toMatchObject({ difference: 0, canConfirm: false })
})

test.each([
  [0, 332_000, true],
  [0, 32_500, false],
  [0, 31_000, false],
  // The books may hold the change, and who counts what leaves the drawer leaves it out.
  [0, 12_000, true],
  // Who keeps a base counts it too, or is asked for it.
  [20_000, 332_000, false],
  [20_000, 12_000, true],
  [5000, 12_000, false],
])(
  "in a drawer of $ 32.000 with base %d, a count of %d may hold the change: %s",
  (baseAmount, countedAmount, mayBeChange) => {
    const amounts = { reconcile: true, countedAmount, amountToTransfer: 0 }
    expect(planClosure({ balance: 32_000, baseAmount }, amounts)).toMatchObject({ mayBeChange })
  },
)

test("the question names every movement", () => {
  expect(buildConfirmMessage(planOf(150, true, 140), "Nequi").replace(/\s/g, " ")).toBe(
    "Vas a registrar el cierre con conciliación: mover $ 40 a Nequi; conciliar faltante de $ 10; la caja quedará en $ 100 (fondo fijo). ¿Continuar?",
  )
})

test("who counted the change of a drawer without a base with the rest reads that it should stay", () => {
  const amounts = { reconcile: true, countedAmount: 90_000, amountToTransfer: 0 }
  const question = buildConfirmMessage(planClosure({ balance: 91_000, baseAmount: 0 }, amounts), "Nequi")
  expect(question.replace(/\s/g, " ")).toBe(
    "Vas a entregar $ 90.000 a Nequi, sin contar el sencillo que dejas en la caja. Se registra un faltante de $ 1.000. ¿Continuar?",
  )
})

test("change that the books hold is no shortage of a drawer without a base, which says so", () => {
  const shown = (knowsChange: boolean) =>
    renderToStaticMarkup(createElement(DifferencePanel, { difference: -50_000, knowsChange }))
  expect(shown(false)).toContain("Si es el sencillo que dejas en la caja, no falta")
  expect(shown(true)).not.toContain("sencillo")
})

test("the history tells the hour of Bogotá on any machine, and a reversal in Spanish", () => {
  vi.stubEnv("TZ", "UTC")
  const log = { id: 1, movementType: "PAYMENT_REVERSAL", amount: 5, createdAt: "2026-05-14T15:11:00.000Z" }
  const table = createElement(CashRegisterHistoryTable, {
    logs: [log as CashRegisterLogRow],
    isLoading: false,
  })
  expect(renderToStaticMarkup(table)).toMatch(/14-05-2026 10:11 AM.*Reverso de pago/)
  vi.unstubAllEnvs()
})
