/*
 * Lists the products whose cost could not be recalculated when a purchase was received, each with
 * its reason and a button that opens its edit window. The parent owns the warnings: a filled list
 * opens the dialog, and onClose is expected to empty it again.
 */
import type { SkippedChild } from "../../../../common/catalogue/product-histories.ts"
import { bridge } from "../../../shell/bridge.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"

/**
 * Keyed by the reason code of a skipped product. A code without an entry here leaves out the
 * badge, while the name and the button still appear.
 */
const SKIPPED_REASONS = {
  NO_PACKAGING: "No tiene empaque asignado",
  NO_PACKAGING_VALUE: "El empaque no tiene valor configurado",
  ZERO_PACKAGING_VALUE: "El empaque tiene valor 0",
}

export interface ReceiveWarnings {
  /**
   * Its length alone decides whether the dialog is open, so a below-cost text with an empty list
   * is not shown here.
   */
  skippedChildren: SkippedChild[]
  /** Says what is now sold at a loss, if anything is. */
  belowCost?: string | undefined
}

/** Open while there is something to tell. It stays while one after the other is configured in a window of its own. */
export const PurchaseReceiveWarningsModal = ({
  skippedChildren,
  belowCost,
  onClose,
}: ReceiveWarnings & { onClose: () => void }) => (
  <Dialog open={skippedChildren.length > 0} onOpenChange={onClose}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>Compra recibida con advertencias</DialogTitle>
        <DialogDescription>
          Estos productos no recalcularon su costo porque les falta configuración:
        </DialogDescription>
      </DialogHeader>
      <ul className="grid gap-2">
        {skippedChildren.map((child) => (
          <SkippedChildRow key={child.id} child={child} />
        ))}
      </ul>
      {belowCost && <p>{belowCost}</p>}
      <DialogFooter>
        <Button onClick={onClose}>Entendido</Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)

/**
 * The row stays after its product has been configured, because nothing here changes the list. If
 * the window fails to open, the failure is shown in an alert.
 */
const SkippedChildRow = ({ child: { id, name, reason } }: { child: SkippedChild }) => (
  <li className="flex items-center gap-3">
    <div className="grid min-w-0 flex-1 justify-items-start gap-0.5">
      <Cut as="strong" className="max-w-full font-semibold" text={name} />
      {SKIPPED_REASONS[reason] && <Badge tone="due">{SKIPPED_REASONS[reason]}</Badge>}
    </div>
    <Button
      variant="outline"
      size="sm"
      aria-label={`Configurar ${name}`}
      onClick={() => bridge().inventoryForm.openWindow({ mode: "edit", editId: id }).catch(alertFailure)}
    >
      Configurar
    </Button>
  </li>
)
