import { Armchair, LayoutGrid, Plus } from "lucide-react"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import { Waiting } from "../../../shell/forms/fresh-read.tsx"
import { LoadFailure } from "../../../shell/forms/load-failure.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { StatCard } from "../../../shell/kit/figures/summary.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { tablesOfSalon } from "../floor/floor-math.ts"
import { useSalons, useTables } from "../floor/floor-queries.ts"
import { useSalonFormStore } from "./form-stores.ts"
import { SalonCard } from "./salon-card.tsx"

export function SalonsTab() {
  const salons = useSalons()
  const tables = useTables("all")
  const error = salons.error ?? tables.error
  if (error) {
    const readAgain = () => Promise.all([salons.refetch(), tables.refetch()])
    return <LoadFailure text="No se pudieron cargar los salones." error={error} onRetry={readAgain} />
  }
  if (!salons.data || !tables.data) return <Waiting />

  const anchored = salons.data.reduce((sum, { table_count }) => sum + table_count, 0)
  return (
    <>
      <div className="floor-figures">
        <StatCard
          title="Salones"
          value={formatNumber(salons.data.length)}
          description="Salones activos"
          icon={<LayoutGrid aria-hidden />}
        />
        <StatCard
          title="Mesas en salones"
          value={formatNumber(anchored)}
          description="Mesas ancladas a un salón"
          icon={<Armchair aria-hidden />}
        />
      </div>
      <Button className="justify-self-end" onClick={() => useSalonFormStore.getState().openCreate()}>
        <Plus aria-hidden />
        Nuevo salón
      </Button>
      {salons.data.length === 0 ? (
        <ReportEmptyState
          icon={LayoutGrid}
          className="panel"
          title="Aún no hay salones"
          hint="Crea tu primer salón para agrupar mesas (p. ej. “Sur A”)."
        />
      ) : (
        <ul className="floor-salons" aria-label="Salones">
          {salons.data.map((salon) => (
            <SalonCard key={salon.id} salon={salon} tables={tablesOfSalon(tables.data, salon.id)} />
          ))}
        </ul>
      )}
    </>
  )
}
