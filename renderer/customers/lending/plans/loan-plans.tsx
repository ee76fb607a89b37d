/*
 * Lists the loan plans as cards and opens the form that creates or edits one. The chosen view
 * decides whether archived plans are asked for as well, and the answer feeds the subtitle, the
 * cards and the empty state. One form store links the buttons to the dialog: creating opens it
 * without a plan, and a card opens it with the id of its own plan.
 */
import { FileSliders, Plus } from "lucide-react"
import { useState } from "react"
import { formatCount } from "../../../../common/formats/numbers.ts"
import type { LoanPlanRecord } from "../../../../common/lending/loan-plans.ts"
import { useFormStore } from "../../../shell/forms/form-store.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { useFocusInRows } from "../../../shell/kit/lists/use-focus-in-rows.ts"
import { ReportHeader } from "../../../shell/kit/sections/report-header.tsx"
import { Skeleton } from "../../../shell/kit/skeleton.tsx"
import { LoanPlanCard } from "./plan-card.tsx"
import { LoanPlanForm } from "./plan-form.tsx"
import { useLoanPlans } from "./plan-service.ts"

const VIEWS = [
  { value: "active", label: "Activos" },
  { value: "all", label: "Incluir archivados" },
]

/**
 * Gets undefined while there is nothing read yet and then shows a general line instead of a count
 * of 0. Archived plans are left out here because the "all" view lists them too: with two active
 * plans and one archived, the subtitle says 2 in either view.
 */
function subtitleOf(plans: LoanPlanRecord[] | undefined) {
  if (!plans) return "Las condiciones a las que prestas"
  const active = plans.filter((plan) => !plan.is_archived)
  return `${formatCount(active.length, "plan activo", "planes activos")} · Elige uno al registrar un préstamo`
}

export function LoanPlans() {
  const [view, setView] = useState("active")
  // Switching the view changes the argument and so the list that is asked for; nothing is filtered
  // on this page.
  const plans = useLoanPlans(view === "all")
  const keptFocus = useFocusInRows(plans.data)
  // The dialog that uses this store is rendered outside `Loaded`, so it does not depend on whether
  // the list is waiting, failed or empty.
  const store = useFormStore()
  const create = () => store.openCreate()
  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader
        title="Planes de préstamo"
        subtitle={subtitleOf(plans.data)}
        actions={
          <Button onClick={create}>
            <Plus aria-hidden />
            Nuevo plan
          </Button>
        }
      />
      <SegmentedControl ariaLabel="Planes a mostrar" options={VIEWS} value={view} onChange={setView} />
      <Loaded
        query={plans}
        text="No se pudieron cargar los planes."
        tellsStale
        waiting={
          <div className="plan-grid" aria-busy>
            {[1, 2, 3].map((place) => (
              <Skeleton key={place} className="h-56" />
            ))}
          </div>
        }
      >
        {(listed) =>
          listed.length > 0 ? (
            <ul className="plan-grid" aria-label="Planes de préstamo" {...keptFocus}>
              {listed.map((plan) => (
                <LoanPlanCard key={plan.id} plan={plan} onEdit={() => store.openEdit(plan.id)} />
              ))}
            </ul>
          ) : (
            <ReportEmptyState
              icon={FileSliders}
              title="Aún no tienes planes de préstamo"
              hint="Crea tu primer plan con la tasa y la forma de pago a las que prestas: interés fijo, cuota fija o cuota diaria."
              action={
                <Button variant="outline" onClick={create}>
                  Crear plan
                </Button>
              }
            />
          )
        }
      </Loaded>
      <LoanPlanForm store={store} />
    </div>
  )
}
