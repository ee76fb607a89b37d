/*
 * Shows how many products are ticked and offers to archive them, to apply a POS visibility to them
 * or to drop the selection. The ticked ids and the position of the switch both live in the
 * selection store. The handlers of useBulkActions read them from there when a button is pressed,
 * so the bar hands them nothing; moving the switch changes no product until "Aplicar" is pressed.
 */
import { Archive, X } from "lucide-react"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { BulkBar } from "../../shell/kit/lists/bulk-bar.tsx"
import { useBulkActions } from "./product-actions.ts"
import { useInventoryBulkStore } from "./selection-store.ts"

/** Floats over the page while products are selected. */
export function InventoryBulkBar() {
  const { selectedIds, showInPosValue, setShowInPos, clear } = useInventoryBulkStore()
  const { handleBulkArchive, handleBulkShowInPos, isArchiving, isUpdatingPos } = useBulkActions()
  const count = selectedIds.length
  // The hooks stand above this return because React needs the same hooks in the same order on each
  // render, also with nothing ticked.
  if (count === 0) return null

  return (
    <BulkBar ariaLabel="Acciones para productos seleccionados">
      <span>
        <b>{formatNumber(count)}</b> {count > 1 ? "productos seleccionados" : "producto seleccionado"}
      </span>
      <i />
      <Button variant="ghost" className="rose" busy={isArchiving} onClick={handleBulkArchive}>
        <Archive aria-hidden />
        Archivar seleccionados
      </Button>
      <i />
      <span aria-hidden>Visible en POS</span>
      <Switch aria-label="Visible en POS" checked={showInPosValue} onCheckedChange={setShowInPos} />
      <Button variant="outline" busy={isUpdatingPos} onClick={handleBulkShowInPos}>
        Aplicar
      </Button>
      <IconButton icon={X} size="icon" label="Cancelar selección" onClick={clear} />
    </BulkBar>
  )
}
