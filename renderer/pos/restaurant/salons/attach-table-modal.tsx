/*
 * Shows the loose tables in a dialog and attaches the chosen one to the salon that the store holds
 * as its subject. A press on a row runs the attach mutation inside the store's save, and the
 * buttons of all rows are disabled while that is under way. The list itself is read through the
 * shared table query, so a successful attach has it refreshed like the other lists.
 */
import { Link } from "lucide-react"
import type { RestaurantTable } from "../../../../common/sales/restaurant.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { useSalonMutations, useTables } from "../floor/floor-queries.ts"
import { useAttachModalStore } from "./form-stores.ts"
import { TableRow } from "./table-row.tsx"

/** Gives a salon one of the loose tables, which are read before it opens. */
export function AttachTableModal() {
  const store = useAttachModalStore()
  const looseTables = useTables("loose")
  const { attach } = useSalonMutations()
  const salon = store.subject

  // Takes the salon from the store when pressed, so a subject must be set by then; only the title
  // copes without one.
  const attachTable = ({ id: tableId }: RestaurantTable) =>
    store.save(
      () =>
        attach.mutateAsync({ salonId: salon!.id, tableId }).catch((failure) => {
          // The failure is told here and turned into false, so the save gets a result and no
          // rejection. The alert isn't awaited.
          void alertFailure(failure, "No se pudo anclar la mesa.", "Anclar mesa")
          return false
        }),
      "",
    )

  return (
    <FormDialog
      store={store}
      icon={Link}
      title={`Anclar mesa a ${salon?.name}`}
      description="Elige una mesa suelta para anclarla a este salón. Podrás desanclarla después."
    >
      <Loaded
        query={looseTables}
        text="No se pudieron cargar las mesas sueltas. Inténtalo de nuevo."
        tellsStale
      >
        {(tables) =>
          tables.length === 0 ? (
            <p className="empty">No hay mesas sueltas para anclar. Crea una mesa nueva en el salón.</p>
          ) : (
            <ul className="floor-tables panel max-h-80 overflow-y-auto" aria-label="Mesas sueltas">
              {tables.map((table) => (
                <TableRow key={table.id} table={table}>
                  <Button
                    variant="outline"
                    size="sm"
                    aria-label={`Anclar ${table.name}`}
                    disabled={store.isSaving}
                    onClick={() => attachTable(table)}
                  >
                    Anclar
                  </Button>
                </TableRow>
              ))}
            </ul>
          )
        }
      </Loaded>
    </FormDialog>
  )
}
