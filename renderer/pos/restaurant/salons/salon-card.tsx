/*
 * Draws one salon as a list item that unfolds: the header carries its name, its number of tables
 * and its actions, the body its tables. Creating, attaching and renaming go through form stores,
 * whose dialogs are mounted elsewhere on the page; archiving and detaching go straight to the
 * floor actions. Which action a table offers depends on whether it was created in the salon or
 * attached to it.
 */
import { Archive, ChevronDown, LayoutGrid, Link, Lock, Pencil, Plus } from "lucide-react"
import { Collapsible } from "radix-ui"
import { formatCount } from "../../../../common/formats/numbers.ts"
import type { RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { useFloorActions } from "./floor-actions.ts"
import { useAttachModalStore, useSalonFormStore, useTableFormStore } from "./form-stores.ts"
import { TableRow } from "./table-row.tsx"

/**
 * Nothing is filtered here, so `tables` must hold this salon's tables only. The number in the
 * header comes from `salon.table_count` and the rows from `tables`: pass both from the same
 * reading of the floor, or the two can differ.
 */
export function SalonCard({ salon, tables }: { salon: Salon; tables: RestaurantTable[] }) {
  const { archiveSalon, archiveTable, detachTable } = useFloorActions()
  // `asChild` makes the list item itself the root of the fold, so no extra element comes between
  // the list and its items. Detaching is offered only where `owned_by_salon` is exactly false; a
  // table for which the field is true or absent gets the permanent badge instead. A plain test for
  // a falsy value would offer it for the absent case too.
  return (
    <Collapsible.Root asChild>
      <li className="salon">
        <header>
          <span className="tile info">
            <LayoutGrid aria-hidden />
          </span>
          <div>
            <Cut as="h2" text={salon.name} />
            <p>{formatCount(salon.table_count, "mesa", "mesas")}</p>
          </div>
          <Button variant="outline" size="sm" onClick={() => useTableFormStore.getState().openFor(salon)}>
            <Plus aria-hidden />
            Crear mesa
          </Button>
          <Button variant="outline" size="sm" onClick={() => useAttachModalStore.getState().openFor(salon)}>
            <Link aria-hidden />
            Anclar
          </Button>
          <IconButton
            icon={Pencil}
            label="Editar salón"
            onClick={() => useSalonFormStore.getState().openEdit(salon.id)}
          />
          <IconButton icon={Archive} label="Archivar salón" onClick={() => archiveSalon(salon)} />
          <Collapsible.Trigger asChild>
            <IconButton icon={ChevronDown} label="Ver mesas" className="unfolder" />
          </Collapsible.Trigger>
        </header>
        <Collapsible.Content className="fold-body">
          {tables.length === 0 ? (
            <p className="empty">Este salón todavía no tiene mesas.</p>
          ) : (
            <ul className="floor-tables" aria-label={`Mesas de ${salon.name}`}>
              {tables.map((table) => (
                <TableRow key={table.id} table={table}>
                  {table.owned_by_salon === false ? (
                    <Button variant="outline" size="sm" onClick={() => detachTable(table, salon.id)}>
                      Desanclar
                    </Button>
                  ) : (
                    <Badge title="Creada en el salón: anclaje permanente">
                      <Lock aria-hidden />
                      Permanente
                    </Badge>
                  )}
                  <IconButton
                    icon={Archive}
                    label={`Archivar ${table.name}`}
                    onClick={() => archiveTable(table)}
                  />
                </TableRow>
              ))}
            </ul>
          )}
        </Collapsible.Content>
      </li>
    </Collapsible.Root>
  )
}
