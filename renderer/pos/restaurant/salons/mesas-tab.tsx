/*
 * Shows the restaurant's tables as a list, with three counts above it and the actions that create,
 * edit and archive a table. The rows that the query reads feed both the counts and the list, so
 * the figures and the rows come from the same reading. The create and edit buttons only open a
 * shared form store; the dialog that follows this store is mounted by the page, beside the tabs,
 * and without it those buttons would show nothing.
 */
import { Archive, Armchair, LayoutGrid, Pencil, Plus, Unlink } from "lucide-react"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import type { RestaurantTable } from "../../../../common/sales/restaurant.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { StatCard } from "../../../shell/kit/figures/summary.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { useFocusInRows } from "../../../shell/kit/lists/use-focus-in-rows.ts"
import { computeTableStats, isLoose } from "../floor/floor-math.ts"
import { useTables } from "../floor/floor-queries.ts"
import { useFloorActions } from "./floor-actions.ts"
import { useTableFormStore } from "./form-stores.ts"
import { TableRow } from "./table-row.tsx"

export const MesasTab = () => (
  <Loaded query={useTables()} text="No se pudieron cargar las mesas." tellsStale>
    {(tables) => <Mesas tables={tables} />}
  </Loaded>
)

/**
 * Gets its rows as a prop, so its hooks have a list from the first render on and need no case for
 * one that is still loading.
 */
function Mesas({ tables }: { tables: RestaurantTable[] }) {
  // Keeps the keyboard's place when the focused row goes away: after "Mesa 1" is archived, focus
  // lands on the same button of the next table. The result has to be spread on the list element.
  // The call stands above the branch for an empty list because hooks may not run conditionally.
  const keptFocus = useFocusInRows(tables)
  const { archiveTable } = useFloorActions()
  const { total, loose, attached } = computeTableStats(tables)
  return (
    <>
      <div className="floor-figures">
        <StatCard
          title="Mesas"
          value={formatNumber(total)}
          description="Mesas activas"
          icon={<Armchair aria-hidden />}
        />
        <StatCard
          title="Sueltas"
          value={formatNumber(loose)}
          description="Sin salón asignado"
          icon={<Unlink aria-hidden />}
        />
        <StatCard
          title="En salones"
          value={formatNumber(attached)}
          description="Ancladas a un salón"
          icon={<LayoutGrid aria-hidden />}
        />
      </div>
      <Button className="justify-self-end" onClick={() => useTableFormStore.getState().openCreate()}>
        <Plus aria-hidden />
        Nueva mesa
      </Button>
      {tables.length === 0 ? (
        <ReportEmptyState
          icon={Armchair}
          className="panel"
          title="Aún no hay mesas"
          hint="Crea tu primera mesa."
        />
      ) : (
        <ul className="floor-tables panel" aria-label="Mesas" {...keptFocus}>
          {tables.map((table) => (
            <TableRow key={table.id} table={table}>
              {isLoose(table) ? <Badge>Suelta</Badge> : <Badge tone="primary">En un salón</Badge>}
              <IconButton
                icon={Pencil}
                label={`Editar ${table.name}`}
                onClick={() => useTableFormStore.getState().openEdit(table.id)}
              />
              <IconButton
                icon={Archive}
                label={`Archivar ${table.name}`}
                onClick={() => archiveTable(table)}
              />
            </TableRow>
          ))}
        </ul>
      )}
    </>
  )
}
