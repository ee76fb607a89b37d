import { useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { DialogForm } from "../../shell/forms/form-dialog.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { purchaseChanged } from "../purchase-changed.ts"
import { getPurchaseById, updatePurchaseTransport } from "../purchase-service.ts"
import { CarrierSelector } from "./carrier-selector.tsx"
import { FreightFields } from "./freight-fields.tsx"

interface EditTransportProps {
  /** Opened with `openEdit` and the id of the purchase. */
  store: FormStore
}

/** Changes who brings a stored purchase and for how much; its goods and its supplier's debt stay as they are. */
export const EditTransportDialog = ({ store }: EditTransportProps) => (
  <RecordDialog
    store={store}
    title="Editar transporte"
    description="Actualiza el transportista, costo del flete y kilos de esta compra."
    read={getPurchaseById}
    unread={{ title: "Editar transporte", text: "No se pudo cargar la compra." }}
  >
    {(purchase) => <TransportForm store={store} purchase={purchase!} />}
  </RecordDialog>
)

/** A carrier who was paid anything stays, and the freight does not fall below what stands paid. */
function TransportForm({ store, purchase }: EditTransportProps & { purchase: PurchaseView }) {
  const [{ carrierId, cost, kilos }, setTransport] = useState({
    carrierId: purchase.carrier_id,
    cost: purchase.transport_cost,
    kilos: purchase.total_kilos,
  })
  const paid = purchase.carrier_credit?.paid_amount ?? 0
  const hasPayments = Boolean(purchase.carrier_credit?.payments.length)
  const hasCarrier = carrierId !== null
  // A freight without its carrier can still be set to 0, or nothing but another carrier could be saved.
  const takesCost = hasCarrier || purchase.transport_cost > 0
  const isBelowPaid = cost < paid
  const isUnclaimed = !hasCarrier && cost > 0

  const change = (changes: Partial<{ carrierId: number | null; cost: number; kilos: number | null }>) =>
    setTransport((transport) => ({ ...transport, ...changes }))

  const save = () =>
    store.save(async () => {
      purchaseChanged(
        await updatePurchaseTransport(purchase.id, {
          carrier_id: carrierId,
          transport_cost: hasCarrier ? cost : 0,
          total_kilos: hasCarrier ? kilos : null,
        }),
      )
    }, "No se pudo actualizar el transporte")

  return (
    <DialogForm store={store} onSubmit={save} submitLabel="Guardar" canSubmit={!isBelowPaid && !isUnclaimed}>
      {hasPayments && (
        <Alert>
          Este flete ya tiene abonos por {formatCurrency(paid)}. No se puede cambiar el transportista y el
          costo debe ser mayor o igual a lo abonado.
        </Alert>
      )}
      <Field
        label="Transportista"
        error={isUnclaimed && "Selecciona un transportista para registrar costo de flete"}
      >
        <CarrierSelector
          value={carrierId}
          onChange={(chosen) => change({ carrierId: chosen })}
          disabled={hasPayments}
          autoFocus={!purchase.carrier_id}
        />
      </Field>
      <FreightFields
        costLabel="Costo del flete"
        cost={cost}
        onCost={(typed) => change({ cost: typed })}
        costDisabled={!takesCost}
        autoFocus={Boolean(purchase.carrier_id)}
        costError={isBelowPaid && `El costo no puede ser inferior a lo abonado (${formatCurrency(paid)}).`}
        costHint={!takesCost && "Selecciona un transportista para asignar costo."}
        kilos={kilos}
        onKilos={(typed) => change({ kilos: typed })}
        kilosDisabled={!hasCarrier}
      />
    </DialogForm>
  )
}
