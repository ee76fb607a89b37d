import { Pencil } from "lucide-react"
import { useEffect, useState } from "react"
import { addMoney } from "../../../../common/amounts.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { diffStockTotals } from "../../../../common/purchasing/lines.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { CashSourceSelector } from "../../../finance/sources/cash-source-selector.tsx"
import type { CashSourceRef } from "../../../finance/sources/cash-sources.ts"
import { FormButtons } from "../../../shell/forms/form-dialog.tsx"
import { SwitchRow } from "../../../shell/forms/form-fields.tsx"
import { FreshRead } from "../../../shell/forms/fresh-read.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import {
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { InfoRow } from "../../../shell/kit/sections/section-header.tsx"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { PaymentDueField } from "../../payment-term/payment-due-field.tsx"
import { getPurchaseById } from "../../purchase-service.ts"
import { usePurchaseStore } from "../purchase-store.ts"
import type { ConfirmationProps } from "./confirm-purchase-dialog.tsx"
import { type Refund, refundsOfEdit } from "./edit-refunds.ts"

/** What the person decides about an edit; a destination is there only where money comes back. */
export interface PurchaseEditConfirmResult {
  /** The purchase as it stood when the edit was confirmed. */
  now: PurchaseView
  forceStockAdjustment: boolean
  refundSupplier: CashSourceRef | null
  refundCarrier: CashSourceRef | null
}

type EditConfirmationProps = ConfirmationProps & { onConfirm(result: PurchaseEditConfirmResult): void }

/** The last look at an edit. It reads the purchase again: what was paid meanwhile decides what comes back. */
export const EditPurchaseConfirmModal = ({
  purchaseId,
  ...confirmation
}: EditConfirmationProps & { purchaseId: number | null }) => (
  <Dialog
    open={confirmation.open && purchaseId !== null}
    onOpenChange={() => confirmation.isSaving || confirmation.onCancel()}
  >
    <DialogContent>
      <DialogHeader>
        <DialogTitle icon={Pencil}>Confirmar edición de compra</DialogTitle>
      </DialogHeader>
      <FreshRead read={() => getPurchaseById(purchaseId!)} what="la compra">
        {(purchase) => <EditConfirmation purchase={purchase} {...confirmation} />}
      </FreshRead>
    </DialogContent>
  </Dialog>
)

function EditConfirmation({
  purchase: readAtFirst,
  isSaving,
  error,
  onConfirm,
  onCancel,
}: EditConfirmationProps & { purchase: PurchaseView }) {
  const [purchase, setPurchase] = useState(readAtFirst)
  const { id } = readAtFirst
  // Paid meanwhile, it asks for an account that this dialog did not offer.
  useEffect(() => {
    if (error) getPurchaseById(id).then(setPurchase, () => {})
  }, [error, id])
  const { lines, transport, paymentDueDate, setPaymentDueDate } = usePurchaseStore()
  const { isAdmin } = usePermissions()
  const { supplier, carrier } = refundsOfEdit(purchase, lines, transport.transportCost)
  const [refundSupplier, setRefundSupplier] = useState<CashSourceRef | null>(null)
  const [refundCarrier, setRefundCarrier] = useState<CashSourceRef | null>(null)
  const [forceStockAdjustment, setForced] = useState(false)
  const [missing, setMissing] = useState<string | null>(null)
  const movesStock = purchase.status === "RECEIVED" && diffStockTotals(purchase.lines, lines).length > 0
  const needsAnyRefund = supplier.refund + carrier.refund > 0
  const leavesPaidCarrier = carrier.paid > 0 && transport.carrierId !== purchase.carrier_id

  const confirm = () => {
    if (isSaving) return
    const lacks =
      supplier.refund > 0 && !refundSupplier
        ? "Selecciona la caja destino del reembolso al proveedor."
        : carrier.refund > 0 && !refundCarrier
          ? "Selecciona la caja destino del reembolso al transportista."
          : null
    setMissing(lacks)
    if (!lacks) onConfirm({ now: purchase, forceStockAdjustment, refundSupplier, refundCarrier })
  }

  const message = error ?? missing
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        confirm()
      }}
    >
      <p>
        Estás por actualizar la compra <b>{purchase.purchase_number}</b>.
        {needsAnyRefund &&
          " El nuevo total queda por debajo de lo ya abonado y se reembolsará la diferencia."}
      </p>
      {movesStock && (
        <p>El stock cambia con las cantidades: si ya lo ajustaste al contar, corrígelo después.</p>
      )}
      {leavesPaidCarrier && (
        <p>
          El flete ya se le pagó al transportista anterior. Si te lo devolvió, vuelve a elegirlo, guarda el
          flete en 0, y después, otra vez con «Editar», haz este cambio.
        </p>
      )}
      <PaymentDueField value={paymentDueDate} onChange={setPaymentDueDate} disabled={isSaving} />
      {needsAnyRefund && <EditDiffBreakdown supplier={supplier} carrier={carrier} />}
      {supplier.refund > 0 && (
        <CashSourceSelector
          mode="income"
          label="Caja para el reembolso al proveedor"
          value={refundSupplier}
          onChange={setRefundSupplier}
          disabled={isSaving}
        />
      )}
      {carrier.refund > 0 && (
        <CashSourceSelector
          mode="income"
          label="Caja para el reembolso al transportista"
          value={refundCarrier}
          onChange={setRefundCarrier}
          disabled={isSaving}
        />
      )}
      {isAdmin && (
        <SwitchRow
          title="Forzar ajuste de inventario"
          hint="Si ya vendiste parte de lo que quitas aquí, guarda igual y deja su stock en 0."
          checked={forceStockAdjustment}
          onCheckedChange={setForced}
          disabled={isSaving}
        />
      )}
      {message && <Alert variant="destructive">{message}</Alert>}
      <DialogFooter>
        <FormButtons store={{ isSaving, close: onCancel }} submitLabel="Confirmar edición" autoFocus />
      </DialogFooter>
    </form>
  )
}

const EditDiffBreakdown = ({ supplier, carrier }: { supplier: Refund; carrier: Refund }) => (
  <dl className="rounded-md bg-muted px-4 py-2">
    {supplier.refund > 0 && (
      <>
        <InfoRow label="Abonado al proveedor" value={formatCurrency(supplier.paid)} />
        <InfoRow label="Nuevo total de la compra" value={formatCurrency(supplier.owed)} />
        <InfoRow label="Reembolso del proveedor" value={formatCurrency(supplier.refund)} />
      </>
    )}
    {carrier.refund > 0 && (
      <>
        <InfoRow label="Abonado al transportista" value={formatCurrency(carrier.paid)} />
        <InfoRow label="Nuevo costo del flete" value={formatCurrency(carrier.owed)} />
        <InfoRow label="Reembolso del transportista" value={formatCurrency(carrier.refund)} />
      </>
    )}
    <InfoRow
      label={<b>Total a reembolsar</b>}
      value={<b>{formatCurrency(addMoney(supplier.refund, carrier.refund))}</b>}
    />
  </dl>
)
