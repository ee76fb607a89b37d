/*
 * Presents one loan plan with its rate, its terms and a worked example on a standard amount, and
 * lets the user edit, archive or restore it. The figures come from the same simulation that the
 * loan summary uses, so a plan reads alike in both places. Archiving runs through a hook that
 * holds the question, the running state and the failure notice, and the card only shows what the
 * hook reports. An archived plan offers no editing until it is restored.
 */
import { Archive, ArchiveRestore, Pencil } from "lucide-react"
import { useMemo } from "react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { LoanPlanRecord } from "../../../../common/lending/loan-plans.ts"
import { useRunning } from "../../../shell/forms/use-running.ts"
import { failureText } from "../../../shell/http/api-error.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { useAlerts } from "../../../shell/kit/layers/alerts.tsx"
import { setLoanPlanArchived } from "./plan-service.ts"
import {
  formatBareRate,
  leadFigureOf,
  PLAN_TYPE_META,
  planTermsLabel,
  RATE_PERIOD_META,
} from "./plan-words.ts"
import { DEFAULT_SIMULATION_AMOUNT, simulatePlan } from "./schedule.ts"

export function LoanPlanCard({ plan, onEdit }: { plan: LoanPlanRecord; onEdit: () => void }) {
  const { name, description, is_archived: isArchived } = plan
  const { label, icon: Icon } = PLAN_TYPE_META[plan.plan_type]
  // Worked out again only when the plan changes. If the simulation gives nothing, the example line
  // is left out.
  const example = useMemo(() => simulatePlan(plan, DEFAULT_SIMULATION_AMOUNT), [plan])
  const [isArchiving, toggleArchive] = useArchiveToggle(plan)
  return (
    <li className={joinClasses("panel plan-card", isArchived && "archived")} aria-label={name}>
      <div className="flex items-center gap-3">
        <span className={joinClasses("tile", !isArchived && "info")}>
          <Icon aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <Cut as="h2" className="font-semibold" text={name} />
          <p className="quiet text-xs">{label}</p>
        </div>
        {isArchived && <Badge>Archivado</Badge>}
      </div>
      <p className="rate">
        <b>{formatBareRate(plan.interest_rate)}</b> {RATE_PERIOD_META[plan.rate_period].adjective}
      </p>
      <p className="text-sm">{planTermsLabel(plan)}</p>
      {example && (
        <p className="example">
          Con {formatCurrency(DEFAULT_SIMULATION_AMOUNT)}:{" "}
          <strong>{leadFigureOf(plan, example).phrase}</strong>
        </p>
      )}
      {description && (
        <p className="quiet line-clamp-2 wrap-anywhere text-sm" title={description}>
          {description}
        </p>
      )}
      <footer>
        {!isArchived && (
          <Button variant="ghost" size="sm" onClick={onEdit}>
            <Pencil aria-hidden />
            Editar
          </Button>
        )}
        <Button variant="ghost" size="sm" busy={isArchiving} onClick={toggleArchive}>
          {isArchived ? <ArchiveRestore aria-hidden /> : <Archive aria-hidden />}
          {isArchived ? "Restaurar" : "Archivar"}
        </Button>
      </footer>
    </li>
  )
}

/**
 * Gives the card a busy flag and one handler for both directions; which way it goes follows from
 * the plan's current state.
 */
function useArchiveToggle({ id, name, is_archived: isArchived }: LoanPlanRecord) {
  const { swal } = useAlerts()
  const [isArchiving, run] = useRunning()
  const confirm = () =>
    swal.fire({
      icon: "question",
      title: "Archivar plan",
      text: `"${name}" dejará de aparecer al registrar préstamos. Puedes restaurarlo cuando quieras.`,
      confirmText: "Archivar",
      cancelText: "Cancelar",
    })
  const toggle = async () => {
    // Only archiving asks first, because it takes the plan out of the choices for new loans.
    // Restoring goes straight on, and any answer but a confirmation ends here with nothing sent.
    if (!isArchived && !(await confirm()).isConfirmed) return
    // The question comes before `run`, so the busy state does not cover the time spent on it. The
    // failure is caught here because the click handler's promise has nobody waiting for it.
    // `isArchived` is still the state before the attempt, so true means that restoring failed.
    await run(() => setLoanPlanArchived(id, !isArchived)).catch((failure) =>
      swal.fire({
        icon: "error",
        title: isArchived ? "No se pudo restaurar" : "No se pudo archivar",
        text: failureText(failure, "Inténtalo de nuevo."),
      }),
    )
  }
  return [isArchiving, toggle] as const
}
