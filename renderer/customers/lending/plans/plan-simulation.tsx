/*
 * Shows, inside the plan form, what a loan of a sample amount would cost under the terms typed so
 * far. The form's values are watched and handed with the amount to simulatePlan; its result is
 * drawn as a prompt to go on, as a single interest figure, or as an instalment with totals and a
 * table. The sample amount is local state and no part of the form's values.
 */
import { useMemo, useState } from "react"
import { useWatch } from "react-hook-form"
import { capitalize } from "../../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatWithCents } from "../../../../common/formats/numbers.ts"
import { requiresCollectionDays, requiresInstallments } from "../../../../common/lending/loan-plans.ts"
import { MAX_LOAN_PRINCIPAL } from "../../../../common/lending/loans.ts"
import { AmountInput } from "../../../shell/forms/form-fields.tsx"
import { InfoRow } from "../../../shell/kit/sections/section-header.tsx"
import { RATE_PERIOD_META } from "./plan-words.ts"
import { DEFAULT_SIMULATION_AMOUNT, type PlanSchedule, type PlanTerms, simulatePlan } from "./schedule.ts"
import { LeadFigure, ScheduleTotals } from "./schedule-figures.tsx"

/** What a borrower would pay under the terms that stand in the form around it. */
export function PlanSimulation() {
  const [amount, setAmount] = useState(DEFAULT_SIMULATION_AMOUNT)
  // With no control passed, useWatch takes the form from react-hook-form's context, so this must
  // be rendered under a FormProvider. The names are listed one by one because watching the whole
  // form would also bring a new render for the name and description. The values come back in the
  // order of the names.
  const [plan_type, interest_rate, rate_period, installments_count, collection_days] = useWatch<
    PlanTerms,
    ["plan_type", "interest_rate", "rate_period", "installments_count", "collection_days"]
  >({ name: ["plan_type", "interest_rate", "rate_period", "installments_count", "collection_days"] })

  // Up to 360 rows: neither worked out nor drawn again while the name is typed.
  const outcome = useMemo(
    () => (
      <Outcome
        terms={{ plan_type, interest_rate, rate_period, installments_count, collection_days }}
        amount={amount}
      />
    ),
    [plan_type, interest_rate, rate_period, installments_count, collection_days, amount],
  )

  // An emptied amount field has no floatValue and counts as 0, so that it can be cleared; above
  // MAX_LOAN_PRINCIPAL the keystroke is refused.
  return (
    <section className="lending-result" aria-label="Simulación del plan">
      <header>
        <h3>Simulación</h3>
        <span className="quiet ml-auto text-sm">Si prestas</span>
        <AmountInput
          aria-label="Monto de ejemplo"
          className="w-36 text-right"
          prefix="$ "
          placeholder="$ 0"
          decimalScale={0}
          isAllowed={({ floatValue = 0 }) => floatValue <= MAX_LOAN_PRINCIPAL}
          value={amount}
          onType={setAmount}
        />
      </header>
      {outcome}
    </section>
  )
}

/**
 * Runs the simulation anew at each render, which is why its element is memoized by the parent.
 */
function Outcome({ terms, amount }: { terms: PlanTerms; amount: number }) {
  const { plan_type: type, collection_days: days } = terms
  const { noun } = RATE_PERIOD_META[terms.rate_period]
  const schedule = simulatePlan(terms, amount)
  // The prompt names just the fields that the chosen type needs: the rate for each type, the
  // instalments and the collection days where they apply.
  if (!schedule) {
    return (
      <p className="awaiting">
        Completa la tasa{requiresInstallments(type) && " y las cuotas"}
        {requiresCollectionDays(type) && " (con los días de cobro)"} para ver cuánto pagaría el cliente.
      </p>
    )
  }
  if (!requiresInstallments(type)) {
    // "Mes" is masculine, "quincena" and "semana" are feminine: "del mes siguiente", but "de la
    // semana siguiente".
    const next = `${terms.rate_period === "monthly" ? "del" : "de la"} ${noun} siguiente`
    const note = `Mientras no abone a capital. Cada abono baja el interés ${next}.`
    return (
      <>
        <LeadFigure terms={terms} schedule={schedule} note={note} />
        <dl className="quiet">
          <InfoRow label="Capital prestado" value={formatCurrency(amount)} />
        </dl>
      </>
    )
  }
  // Worked out for a plan without collection days too, where days may be null, but shown only for
  // a daily one. There the lead figure is the daily payment, and this tells which instalment it
  // divides.
  const division = `${formatCurrency(schedule.periodPayment)} por ${noun}, en ${formatCount(days ?? 0, "pago", "pagos")}`
  return (
    <>
      <LeadFigure terms={terms} schedule={schedule} note={requiresCollectionDays(type) && division} />
      <dl>
        <ScheduleTotals schedule={schedule} />
      </dl>
      <ScheduleTable rows={schedule.rows} noun={noun} />
    </>
  )
}

/**
 * One row per period that is really paid, which can be fewer than the instalments asked for. The
 * period number is unique within a schedule and so serves as key.
 */
const ScheduleTable = ({ rows, noun }: { rows: PlanSchedule["rows"]; noun: string }) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it
  <section className="schedule" aria-label="Cuotas del plan" tabIndex={0}>
    <table className="grid-table">
      <thead>
        <tr>
          <th scope="col">{capitalize(noun)}</th>
          {["Interés", "Capital", "Saldo"].map((heading) => (
            <th key={heading} scope="col" className="r">
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(({ period, interest, capital, balance }) => (
          <tr key={period}>
            <td>{period}</td>
            <td className="r">{formatWithCents(interest)}</td>
            <td className="r">{formatWithCents(capital)}</td>
            <td className="r">{formatWithCents(balance)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  </section>
)
