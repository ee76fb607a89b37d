/*
 * Shows a dialog with one card per supplier of the selected purchases, and prints the ticket of a
 * card on request. The supplier list is loaded first, because documents and accounts come from it
 * and not from the purchases. The cards then group the purchases, and what is typed in a card
 * comes back through its callback to be turned into a print request.
 */
import { Receipt } from "lucide-react"
import { useMemo } from "react"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import type { SupplierView } from "../../../common/purchasing/suppliers.ts"
import { bridge } from "../../shell/bridge.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { useProfile } from "../../shell/profile/profile.ts"
import { useSuppliers } from "../suppliers/supplier-service.ts"
import { SettlementGroupCard } from "./settlement-group-card.tsx"
import { buildSettlementGroups, type SettlementGroup, settlementRequest } from "./settlement-groups.ts"

/** Prints, for each supplier of the selection, what to pay it in person. It records no payment. */
export const PaymentSettlementModal = ({
  store,
  purchases,
}: {
  store: DialogState
  /** The selection as it stands now: what was paid since the dialog opened is owed no more. */
  purchases: readonly PurchaseView[]
}) => (
  <FormDialog
    store={store}
    className="w-[600px]"
    icon={Receipt}
    title="Liquidación de pagos"
    description="Documento informativo para pagos físicos. No registra ningún abono en el sistema."
  >
    <Settlements purchases={purchases} />
  </FormDialog>
)

/**
 * If the suppliers can't be loaded, the cards still appear under the notice, without a supplier
 * list. Balances come from the purchases alone, so a ticket can be printed even then.
 */
const Settlements = ({ purchases }: { purchases: readonly PurchaseView[] }) => (
  <Loaded
    query={useSuppliers()}
    text="No se pudieron cargar los datos de los proveedores: el ticket saldría sin su documento ni sus cuentas."
    waiting={
      <p role="status" className="quiet flex items-center gap-2">
        <Spinner />
        Cargando proveedores…
      </p>
    }
    failed={(notice) => (
      <>
        {notice}
        <SettlementCards purchases={purchases} />
      </>
    )}
  >
    {(suppliers) => <SettlementCards purchases={purchases} suppliers={suppliers} />}
  </Loaded>
)

function SettlementCards({
  purchases,
  suppliers,
}: {
  purchases: readonly PurchaseView[]
  /** None where they could not be read. */
  suppliers?: readonly SupplierView[]
}) {
  const user = useProfile((profile) => profile.userProfile)
  // A missing list is grouped like an empty one; the difference is passed on apart, as
  // isSupplierKnown, so that a card doesn't claim the supplier has no accounts.
  const groups = useMemo(() => buildSettlementGroups(purchases, suppliers ?? []), [purchases, suppliers])

  // An answer without success shows its own message, while a thrown error goes to the console and
  // shows a general one. Neither is passed on to the card.
  const print = async (group: SettlementGroup, entered: { amount: number; detail: string }) => {
    const { dialog, purchase } = bridge()
    // With no profile this is a single space, which settlementRequest trims down to null.
    const createdBy = `${user?.name ?? ""} ${user?.lastname ?? ""}`
    try {
      const printed = await purchase.printSettlement(settlementRequest(group, entered, createdBy))
      if (printed.success) return
      const reason = printed.message || "No se pudo imprimir la liquidación."
      await dialog.alert(reason, "error", "Error de impresión")
    } catch (failure) {
      console.error("Error al imprimir liquidación de pagos:", failure)
      await dialog.alert("Ocurrió un error al intentar imprimir.", "error", "Error")
    }
  }

  if (groups.length === 0) return <p className="quiet">No hay compras en la selección.</p>
  // A card takes its starting amount from the balance when it mounts. If supplier 7 goes from 100
  // to 60, the key changes from "7 100" to "7 60" and a fresh card starts at 60, dropping the
  // amount and detail typed before.
  return groups.map((group) => (
    <SettlementGroupCard
      // Another balance makes it another settlement.
      key={`${group.supplierId} ${group.balance}`}
      group={group}
      isSupplierKnown={Boolean(suppliers)}
      onPrint={(entered) => print(group, entered)}
    />
  ))
}
