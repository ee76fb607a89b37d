/*
 * Shows how far the month's collected profit has come towards the break-even amount, and today's
 * profit towards the daily quota. The loaded progress decides between the goal and an invitation
 * to configure one. For a configured goal, the view is built once from the progress and handed
 * with it to the month's part and the day's part. Bars and main amounts read the progress
 * directly; labels, tones, surpluses and shortfalls come from the view.
 */
import { ArrowUpRight, CircleCheck, Target } from "lucide-react"
import { useNavigate } from "react-router"
import { formatSum } from "../../../../common/formats/numbers.ts"
import type { BreakEvenProgress } from "../../../../common/reports/break-even-progress.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { ProgressBar } from "../../../shell/kit/figures/progress-bar.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { useBreakEvenProgress } from "../../../shell/status/break-even.ts"
import { GOAL_LOOKS } from "../../../shell/status/goal-tone.ts"
import { DashboardCard, LoadedCard } from "../../cards/dashboard-card.tsx"
import { type BreakEvenGoalView, buildGoalView } from "./goal-figures.ts"

/**
 * What both halves of the card receive. The view must be the one built from this same progress, or
 * the amounts and the labels beside them would tell of different moments.
 */
interface Goal {
  progress: BreakEvenProgress
  view: BreakEvenGoalView
}

/** The month's real profit against what covers the fixed costs. */
export const BreakEvenGoal = () => (
  <LoadedCard title="Meta del mes" what="la meta del mes" rows={5} query={useBreakEvenProgress()}>
    {(progress) => (progress.configured ? <MonthGoal progress={progress} /> : <NoGoal />)}
  </LoadedCard>
)

function MonthGoal({ progress }: { progress: BreakEvenProgress }) {
  // Built here, above both parts, so that the month and the day are drawn from a single reading.
  const view = buildGoalView(progress)
  return (
    <DashboardCard title="Meta del mes" description={view.monthRange}>
      <GoalProgressBar progress={progress} view={view} />
      <h3>Hoy</h3>
      <DailyQuotaCard progress={progress} view={view} />
    </DashboardCard>
  )
}

/**
 * Stands in for the goal while `configured` is false, when there is no amount to measure against.
 */
function NoGoal() {
  const navigate = useNavigate()
  // Whoever may not open the settings still reads what the goal is for, but gets no button to a
  // page closed to them.
  const { canAccessSettings } = usePermissions()
  return (
    <DashboardCard
      title="Meta del mes"
      description="Mide cada día si la ganancia cubre los costos fijos del negocio"
    >
      <ReportEmptyState
        className="rounded-md border border-dashed"
        icon={Target}
        title="Configura tu punto de equilibrio"
        hint="Con él verás el avance del mes y la cuota que necesitas cada día."
        action={
          canAccessSettings && (
            <Button variant="outline" onClick={() => navigate("/dashboard/settings?subTab=admin")}>
              Configurar
              <ArrowUpRight aria-hidden />
            </Button>
          )
        }
      />
    </DashboardCard>
  )
}

/**
 * The label and the bar can differ: at a progress of 1.8 the label stays at 100.0% while the bar
 * is given 1.8, and the excess is told as an amount in the foot.
 */
function GoalProgressBar({ progress: { monthProgress, monthRealProfit, breakEvenAmount }, view }: Goal) {
  const { text, fill } = GOAL_LOOKS[view.tone]
  // Past the goal, the expected pace no longer matters. Dropping it here removes both the bar's
  // marker and the line in the foot, which hang on this one value; an unusable date range, which
  // leaves the view without a pace, does the same.
  const pace = view.isReached ? undefined : view.pace
  // Spreading an undefined pace adds no props, so the marker and its label come together or not at
  // all. For 1 to 15 May the foot reads day 15 of 31.
  return (
    <>
      <div className="goal-top">
        <div>
          <small>Ganancia cobrada del mes</small>
          <p>
            <b className="money">{formatSum(monthRealProfit)}</b> de{" "}
            <span className="money">{formatSum(breakEvenAmount)}</span>
          </p>
        </div>
        <strong className={text}>{view.progressLabel}</strong>
      </div>
      <ProgressBar
        value={monthProgress}
        tone={fill}
        ariaLabel="Avance de la meta del mes"
        {...(pace && { marker: view.paceShare, markerLabel: "Ritmo esperado a hoy" })}
      />
      <div className="goal-foot">
        {view.isReached ? (
          <span className="is-good">
            <CircleCheck aria-hidden />
            {`Meta superada · ${formatSum(view.surplus)} por encima`}
          </span>
        ) : (
          <span>
            Faltan <b className="money">{formatSum(view.deficit)}</b> para la meta
          </span>
        )}
        {pace && (
          <span>
            <i aria-hidden />
            {`Ritmo esperado a hoy ${formatSum(view.expectedToDate)} · día ${pace.elapsed_days} de ${pace.days_in_month}`}
          </span>
        )}
      </div>
    </>
  )
}

/**
 * With a quota of 230,000, a profit of 345,000 shows the quota as met and 115,000 over it; one of
 * 133,400 shows 58% and 96,600 still to go.
 */
function DailyQuotaCard({ progress: { dailyTarget, dayRealProfit, dayProgress }, view }: Goal) {
  // The day has its own tone, apart from the month's, so a good day can look good within a month
  // that lags.
  const { Icon, text, fill } = GOAL_LOOKS[view.dayTone]
  return (
    <div className="goal-day">
      <div>
        <small>Cuota diaria</small>
        <b className="money">{formatSum(dailyTarget)}</b>
      </div>
      <div>
        <small>Ganancia cobrada hoy</small>
        <b className="money">{formatSum(dayRealProfit)}</b>
      </div>
      <div>
        <small>{view.isDayReached ? "Cuota cumplida" : "Día en curso"}</small>
        <span className={joinClasses("money", text)}>
          <Icon aria-hidden />
          {view.isDayReached
            ? `+${formatSum(view.daySurplus)}`
            : `${view.dayLabel} · faltan ${formatSum(view.dayDeficit)}`}
        </span>
        <ProgressBar thin value={dayProgress} tone={fill} ariaLabel="Avance de la cuota de hoy" />
      </div>
    </div>
  )
}
