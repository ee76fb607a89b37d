/*
 * Tests the loan arithmetic, the form's rules, the payload and the wording of plans together,
 * without rendering anything. Each case starts from one valid monthly plan and changes only the
 * fields it is about. The schedule tests check exact figures first, then properties that must hold
 * for extreme terms, then the input that must give no schedule.
 */
import { expect, test } from "vitest"
import { sum } from "../../../../common/amounts.ts"
import { buildPlanPayload, type LoanPlanFormValues, planSchema } from "./plan-values.ts"
import { formatRate, planTermsLabel } from "./plan-words.ts"
import { simulatePlan } from "./schedule.ts"

/**
 * Valid as it stands, with 26 collection days even though a fixed instalment ignores them; tests
 * rely on that leftover value.
 */
const plan = (changes: Partial<LoanPlanFormValues> = {}): LoanPlanFormValues => ({
  name: "Mensual",
  description: "",
  plan_type: "fixed_installment",
  interest_rate: 5,
  rate_period: "monthly",
  installments_count: 12,
  collection_days: 26,
  ...changes,
})
const MILLION = 1_000_000
/**
 * The assertion holds only for terms within range; simulatePlan gives null for others, and the
 * test would then fail on reading the result.
 */
const scheduleOf = (interest_rate: number, installments_count: number, principal = MILLION) =>
  simulatePlan(plan({ interest_rate, installments_count }), principal)!

// Rate, instalments, then payment, interest, capital and balance of the first and of the last period.
test.each([
  [5, 12, [112_825.41, 50_000, 62_825.41, 937_174.59], [112_825.43, 5372.64, 107_452.79, 0], 353_904.94],
  [0, 3, [333_333.33, 0, 333_333.33, 666_666.67], [333_333.34, 0, 333_333.34, 0], 0],
  [10, 1, [1_100_000, 100_000, MILLION, 0], [1_100_000, 100_000, MILLION, 0], 100_000],
])("a million at %d %% in %d instalments", (rate, count, first, last, totalInterest) => {
  // Taking the rows out leaves the totals alone, so the strict comparison below also notices a
  // total that is added or lost.
  const { rows, ...totals } = scheduleOf(rate, count)
  const amounts = rows.map(({ payment, interest, capital, balance }) => [payment, interest, capital, balance])
  // Reading the row at count - 1 proves that the schedule ran its full length. In the first case
  // eleven payments of 112,825.41 and a last one of 112,825.43 make 1,353,904.94, the principal
  // plus 353,904.94 of interest.
  expect([amounts[0], amounts[count - 1]]).toEqual([first, last])
  expect(totals).toEqual({
    periodPayment: first[0],
    dailyPayment: null,
    totalInterest,
    totalPaid: MILLION + totalInterest,
  })
})

test("a daily plan divides the same instalment, and a plan of interest only never touches the capital", () => {
  // 112,825.41 divided by 26 days is 4,339.4388, rounded to 4,339.44. Rows and totals stay those
  // of the fixed plan.
  expect(simulatePlan(plan({ plan_type: "daily_installment" }), MILLION)).toEqual({
    ...scheduleOf(5, 12),
    dailyPayment: 4339.44,
  })
  // A single row stands for each period to come: 5 % of a million is 50,000, and the total counts
  // the principal and one period's interest.
  expect(simulatePlan(plan({ plan_type: "interest_only", installments_count: null }), MILLION)).toMatchObject(
    {
      periodPayment: 50_000,
      totalPaid: 1_050_000,
      rows: [{ capital: 0, balance: MILLION }],
    },
  )
})

test("a long plan that its rounded instalment pays off early ends there", () => {
  // The instalment is rounded to cents, and the tiny excess compounds at 15 % a period until no
  // balance is left for period 120.
  const { rows, periodPayment } = scheduleOf(15, 120)
  expect(rows).toHaveLength(119)
  expect(rows.at(-1)!.payment).toBeLessThan(periodPayment)
})

// Terms where rounding weighs most. Two units over 360 instalments without interest round up to
// 0.01 each and are paid off after 200. One cent over 7 rounds down to instalments of 0, so the
// last period takes the whole cent.
test.each([
  [15, 120, MILLION],
  [5, 281, MILLION],
  [100, 360, MILLION],
  [2.3457, 360, 999_999_999_999.99],
  [0, 360, 2],
  [0.0001, 7, 0.01],
])(
  "%d %% in %d instalments of %d adds up to the cent and never runs below zero",
  (rate, count, principal) => {
    // Columns are added with the decimal sum, as plain floating-point addition could drift by
    // itself and blur a comparison to the cent.
    const { rows, totalInterest, totalPaid } = scheduleOf(rate, count, principal)
    const total = (column: "capital" | "interest" | "payment") =>
      sum(rows.map((row) => row[column])).toNumber()
    expect([total("capital"), total("interest"), total("payment")]).toEqual([
      principal,
      totalInterest,
      totalPaid,
    ])
    expect(rows.filter((row) => Object.values(row).some((amount) => amount < 0))).toEqual([])
    expect(rows.at(-1)!.balance).toBe(0)
  },
)

// Each case breaks one condition of simulatePlan: the amount, the rate, the instalments or the
// days. The huge count must be turned down before any power or loop is computed from it.
test.each<[Partial<LoanPlanFormValues>, number]>([
  [{}, 0],
  [{}, Number.NaN],
  [{ interest_rate: null }, MILLION],
  [{ interest_rate: 100.0001 }, MILLION],
  [{ installments_count: null }, MILLION],
  [{ installments_count: 361 }, MILLION],
  [{ installments_count: 999_999_999 }, MILLION],
  [{ plan_type: "daily_installment", collection_days: 0 }, MILLION],
])("%j on %d has no schedule", (changes, principal) => {
  expect(simulatePlan(plan(changes), principal)).toBeNull()
})

// An empty object means that the form is accepted. The first three cases sit on the limits or
// carry values that their type ignores, such as 99 days in a fixed plan. The others list every
// message expected, so an extra one fails too.
test.each<[Partial<LoanPlanFormValues>, object]>([
  [{ interest_rate: 100, installments_count: 360, collection_days: 99 }, {}],
  [{ interest_rate: 0, plan_type: "interest_only", installments_count: null }, {}],
  [{ plan_type: "daily_installment", collection_days: 31 }, {}],
  [
    { name: "  ", interest_rate: null, installments_count: 361 },
    {
      name: "Ponle un nombre al plan.",
      interest_rate: "Indica la tasa de interés.",
      installments_count: "Entre 1 y 360 cuotas.",
    },
  ],
  [
    { name: "a".repeat(101), interest_rate: 100.0001 },
    { name: "Máximo 100 caracteres.", interest_rate: "La tasa va de 0 a 100 %." },
  ],
  [
    { plan_type: "daily_installment", rate_period: "biweekly", collection_days: 16 },
    { collection_days: "Entre 1 y 15 días por quincena." },
  ],
])("the form's rules, case %#", (changes, messages) => {
  // A successful parse has no error, hence the fallback to an empty list. Were a field to have two
  // issues, only the later would survive in the object.
  const { issues = [] } = planSchema.safeParse(plan(changes)).error ?? {}
  expect(Object.fromEntries(issues.map(({ path, message }) => [path[0], message]))).toEqual(messages)
})

test("what the type hides is not sent", () => {
  // Parsing comes first because the schema trims: " " becomes an empty text, which the payload
  // turns into null. The 12 instalments and 26 days left over from the base plan must be nulled as
  // well.
  expect(
    buildPlanPayload(
      planSchema.parse(plan({ name: " Libre ", description: " ", plan_type: "interest_only" })),
    ),
  ).toMatchObject({
    name: "Libre",
    description: null,
    installments_count: null,
    collection_days: null,
  })
})

// Covers the decimal comma and the singular forms, which the count of 1 brings out for both
// instalments and days.
test("terms are put into words", () => {
  expect(formatRate(2.5, "biweekly")).toBe("2,5 % quincenal")
  expect(
    [
      plan({ plan_type: "interest_only" }),
      plan({ plan_type: "daily_installment" }),
      plan({
        plan_type: "daily_installment",
        rate_period: "weekly",
        installments_count: 1,
        collection_days: 1,
      }),
    ].map(planTermsLabel),
  ).toEqual([
    "Interés cada mes · abono libre a capital",
    "12 cuotas mensuales · cobro en 26 días por mes",
    "1 cuota semanal · cobro en 1 día por semana",
  ])
})
