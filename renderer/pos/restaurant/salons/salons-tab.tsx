/*
 * Shows the salons as cards below two figures, and opens the form for a new one. A single floor
 * query delivers salons and tables together; each card is then handed the tables of its own salon.
 * A salon's own actions are left to its card.
 */
import { Armchair, LayoutGrid, Plus } from "lucide-react"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import type { RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { StatCard } from "../../../shell/kit/figures/summary.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { useFocusInRows } from "../../../shell/kit/lists/use-focus-in-rows.ts"
import { tablesOfSalon } from "../floor/floor-math.ts"
import { useFloor } from "../floor/floor-queries.ts"
import { useSalonFormStore } from "./form-stores.ts"
import { SalonCard } from "./salon-card.tsx"

export const SalonsTab = () => (
  <Loaded query={useFloor()} text="No se pudieron cargar los salones." tellsStale>
    {(floor) => <Salons {...floor} />}
  </Loaded>
)

function Salons({ salons, tables }: { salons: Salon[]; tables: RestaurantTable[] }) {
  // Follows the salons, not their tables: it is for keeping the keyboard's place in the list when
  // a whole card goes away.
  const keptFocus = useFocusInRows(salons)
  // Adds up the counts that the salons carry, without looking at `tables`: two salons with 2 and 3
  // tables give 5. The starting value of 0 matters, because `reduce` without one throws on an
  // empty list, and a restaurant without salons is an ordinary case here.
  const anchored = salons.reduce((sum, { table_count }) => sum + table_count, 0)
  return (
    <>
      <div className="floor-figures">
        <StatCard
          title="Salones"
          value={formatNumber(salons.length)}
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
      {salons.length === 0 ? (
        <ReportEmptyState
          icon={LayoutGrid}
          className="panel"
          title="Aún no hay salones"
          hint="Crea tu primer salón para agrupar mesas (p. ej. “Sur A”)."
        />
      ) : (
        <ul className="floor-salons" aria-label="Salones" {...keptFocus}>
          {salons.map((salon) => (
            <SalonCard key={salon.id} salon={salon} tables={tablesOfSalon(tables, salon.id)} />
          ))}
        </ul>
      )}
    </>
  )
}
