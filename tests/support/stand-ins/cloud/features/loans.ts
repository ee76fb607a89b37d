/*
 * Grants loans to customers and keeps them in memory, while the money is taken from the real local
 * accounts. A request is checked against the plan and the customer, then `payOut` moves the money
 * in one transaction, and only then does `add` record the loan. Samples call `add` directly and so
 * touch no account. Plans come from the loan plans feature.
 */
import { z } from "zod"
import { roundMoney } from "../../../../../common/amounts.ts"
import { businessToday } from "../../../../../common/business-day.ts"
import { BusinessError, notFound } from "../../../../../common/business-error.ts"
import { MONEY_SOURCE_TYPES } from "../../../../../common/enumerations.ts"
import { formatCurrency } from "../../../../../common/formats/numbers.ts"
import { type LoanPlanRecord, requiresInstallments } from "../../../../../common/lending/loan-plans.ts"
import {
  type LoanCreatePayload,
  type LoanRecord,
  MAX_LOAN_PRINCIPAL,
} from "../../../../../common/lending/loans.ts"
import { getDataSource } from "../../../../../main/database/data-source.ts"
import { inTransaction } from "../../../../../main/database/transaction.ts"
import { getCurrentUser } from "../../../../../main/identity/acting-user.ts"
import { changeBalance } from "../../../../../main/treasury/accounts/accounts.ts"
import { writeFinancialMovement } from "../../../../../main/treasury/accounts/ledger.ts"
import { moveCash } from "../../../../../main/treasury/register/cash-register.ts"
import { lockPaymentSource } from "../../../../../main/treasury/register/payment-sources.ts"
import { simulatePlan } from "../../../../../renderer/customers/lending/plans/schedule.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"
import loanPlans, { LENDS } from "./loan-plans.ts"

type Borrower = { id: number; name: string }

/**
 * A function, so that each use starts a fresh query on the data source of that moment.
 */
const customers = () => getDataSource().selectFrom("customers").select(["id", "name"])

/** The money really leaves its account. The local books know no loans, so a register logs one as an expense. */
const payOut = (
  { source_type: type, source_id, principal: amount }: LoanCreatePayload,
  description: string,
) =>
  inTransaction(async (tx) => {
    // The source is locked before its balance is compared, and both refusals come before anything
    // is written.
    const source = await lockPaymentSource(tx, type, source_id)
    if (!source || source.isArchived) throw notFound("Cuenta no encontrada")
    // A loan of exactly the balance passes and leaves 0.
    if (source.balance < amount) {
      throw new BusinessError(`Saldo insuficiente. Disponible: ${formatCurrency(source.balance)}`)
    }
    // The two ways differ: the register takes its movement in one call, while an account needs its
    // balance changed and a ledger entry written. Leaving out either would make the two disagree.
    if (type === "cash_register") {
      await moveCash(tx, source.id, [
        { amount, description, movementType: "EXPENSE", direction: "OUT", affectsBalance: true },
      ])
    } else {
      await changeBalance(tx, source, -amount)
      const movement = { amount, description, source, movementType: "EXPENSE", concept: "OTHER" } as const
      await writeFinancialMovement(tx, movement, getCurrentUser())
    }
  })

/** Money lent to customers. */
export default function loans(cloud: Cloud) {
  const plans = cloud.feature(loanPlans)
  /** Newest first. */
  const granted: LoanRecord[] = []

  /** Moves no money. Its amounts are texts, as the service may send them. */
  function add(borrower: Borrower, plan: LoanPlanRecord, principal: number, rest: Partial<LoanRecord> = {}) {
    // The installments come from the same schedule that the renderer uses. The assertion means
    // that `add` must get a plan and principal for which it has a result.
    const { periodPayment, dailyPayment } = simulatePlan(plan, principal)!
    // New loans go in front, which is why the last line returns the first entry. `rest` is spread
    // last, so it can replace the start date, the status or the outstanding amount set above it.
    granted.unshift({
      id: granted.length + 1,
      customer_id: borrower.id,
      customer_name: borrower.name,
      plan_name: plan.name,
      plan_type: plan.plan_type,
      interest_rate: plan.interest_rate,
      rate_period: plan.rate_period,
      principal: String(principal),
      outstanding_principal: String(principal),
      installment_amount: requiresInstallments(plan.plan_type) ? String(periodPayment) : null,
      daily_amount: dailyPayment && String(dailyPayment),
      start_date: businessToday(),
      status: "active",
      ...rest,
    })
    return granted[0]!
  }

  cloud.route("GET /loans", () => granted, LENDS)

  cloud.route(
    "POST /loans",
    async ({ body }) => {
      // The register must come without a `source_id`, and any other source needs a whole number. A
      // principal of 0 is refused, and `MAX_LOAN_PRINCIPAL` itself is allowed.
      const loan = strictly(body, {
        customer_id: z.int(),
        loan_plan_id: z.int(),
        principal: z.number().positive().max(MAX_LOAN_PRINCIPAL),
        start_date: z.iso.date(),
        source_type: z.enum(MONEY_SOURCE_TYPES),
        source_id: body.source_type === "cash_register" ? z.never().optional() : z.int(),
        notes: z.string().min(1).max(500).nullable(),
      })
      // The plan and the customer are settled before any money moves, so an unknown or archived
      // plan costs nothing.
      const plan = plans.find(loan.loan_plan_id)
      if (plan.is_archived) throw new BusinessError("El plan está archivado")
      const borrower = await customers()
        .where("id", "=", loan.customer_id)
        .executeTakeFirstOrThrow(() => notFound("Cliente no encontrado"))
      // Awaited before the loan is added: if the account is missing or short, this throws and no
      // loan is recorded.
      await payOut(loan, `Préstamo a ${borrower.name}`)
      cloud.emit("dashboard:changed")
      return add(borrower, plan, loan.principal, { start_date: loan.start_date })
    },
    { ...LENDS, status: 201 },
  )

  /** From paid off to new, under each plan in turn. */
  async function addSamples() {
    // Needs at least one plan, so the plans' samples have to be added first; without customers it
    // adds nothing.
    const borrowers = await customers().orderBy("id").limit(10).execute()
    for (const [place, borrower] of borrowers.entries()) {
      // Multiplying by 7 and taking the rest by 12 gives ten different amounts in mixed order:
      // 250,000, then 2,000,000, then 750,000.
      const principal = 250_000 * (1 + ((place * 7) % 12))
      // Place 0 owes nothing, is paid and began 30 weeks ago. Place 1 still owes a tenth of
      // 2,000,000, which is 200,000, and began 27 weeks ago. Later places are newer, so putting
      // each in front keeps the list's order.
      add(borrower, plans.plans[place % plans.plans.length]!, principal, {
        outstanding_principal: roundMoney((principal * place) / 10),
        start_date: Temporal.PlainDate.from(businessToday())
          .subtract({ weeks: 3 * (10 - place) })
          .toString(),
        status: place === 0 ? "paid" : "active",
      })
    }
  }
  return { granted, add, addSamples }
}
