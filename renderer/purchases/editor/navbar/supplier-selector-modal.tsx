/*
 * Lets a person pick the purchase's supplier from a searchable list, or create one if their
 * permissions allow it. Both ways share one function, which writes the supplier to the purchase
 * store and then asks the parent to close. Whether the dialog is open belongs to the parent; this
 * component only hides it while the supplier form is up.
 */
import { Plus, Truck } from "lucide-react"
import type { SupplierView } from "../../../../common/purchasing/suppliers.ts"
import { PickerDialog } from "../../../shell/forms/picker-dialog.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { useSupplierFormStore, useSuppliers } from "../../suppliers/supplier-service.ts"
import { usePurchaseStore } from "../purchase-store.ts"

/**
 * The texts that the search is given for each supplier. Outside the component it stays the same
 * function from one render to the next.
 */
const searched = ({ legal_name, broker, doc_number }: SupplierView) => [legal_name, broker, doc_number]

/** Whose goods are being entered. Another supplier changes nothing else of the purchase. */
export function SupplierSelectorModal({
  open,
  onOpenChange,
  canDismiss = true,
}: {
  open: boolean
  onOpenChange(open: boolean): void
  /**
   * When false, a notice also says that a supplier has to be chosen first.
   */
  canDismiss?: boolean
}) {
  const { canAccessSuppliers } = usePermissions()
  // Hides the picker without telling the parent, so it comes back if the form closes and no
  // supplier was chosen.
  const isCreating = useSupplierFormStore((form) => form.isOpen)
  // Also handed to the supplier form, along with the name typed so far.
  const choose = (supplier: SupplierView) => {
    usePurchaseStore.getState().setSupplier(supplier)
    onOpenChange(false)
  }
  return (
    <PickerDialog
      open={open && !isCreating}
      onClose={() => onOpenChange(false)}
      canDismiss={canDismiss}
      icon={Truck}
      plural="proveedores"
      title="Seleccionar proveedor"
      description="Busca y selecciona el proveedor de la compra"
      placeholder="Buscar por razón social, asesor o NIT..."
      list={useSuppliers()}
      searched={searched}
      notice={
        !canDismiss && (
          <Alert variant="warning">Debes seleccionar un proveedor antes de empezar la compra.</Alert>
        )
      }
      actions={(typedName) =>
        canAccessSuppliers ? (
          <Button
            variant="outline"
            onClick={() => useSupplierFormStore.getState().openCreate(choose, typedName)}
          >
            <Plus aria-hidden />
            Nuevo proveedor
          </Button>
        ) : (
          <small className="quiet">Los nuevos los crea quien ve el listado de proveedores.</small>
        )
      }
      onPick={choose}
    >
      {({ legal_name, broker, doc_number }) => (
        <span className="min-w-0">
          <Cut as="strong" text={legal_name} />
          <Cut as="small" text={[doc_number, broker].filter(Boolean).join(" · ") || "Sin NIT ni asesor"} />
        </span>
      )}
    </PickerDialog>
  )
}
