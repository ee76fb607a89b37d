/*
 * Edits the carrier, freight cost and kilos of a stored purchase through a form dialog that loads
 * the purchase by id and writes the result back with updatePurchaseTransport. toValues turns the
 * loaded purchase into form values, TransportFields shows and changes them, and the save step
 * adjusts them before sending. Two rules hold the form together: a cost needs a carrier, and the
 * cost may not drop below what the carrier was already paid. The same helpers feed the schema, the
 * submit check and the messages next to the fields, so all of them judge a value alike.
 */
import { useFormContext } from "react-hook-form"
import { z } from "zod"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { purchaseChanged } from "../purchase-changed.ts"
import { getPurchaseById, updatePurchaseTransport } from "../purchase-service.ts"
import { CarrierSelector } from "./carrier-selector.tsx"
import { FreightFields } from "./freight-fields.tsx"

const transportFields = z.object({
  carrier_id: z.number().nullable(),
  transport_cost: z.number(),
  total_kilos: z.number().nullable(),
})
type Transport = z.infer<typeof transportFields>

/**
 * A null carrier with a cost of 50,000 is unclaimed, while a null carrier with a cost of 0 is a
 * valid purchase without transport. Kilos play no part, because saving without a carrier resets
 * them to null anyway.
 */
const isUnclaimed = ({ carrier_id, transport_cost }: Transport) => carrier_id === null && transport_cost > 0
const transportSchema = transportFields.refine((transport) => !isUnclaimed(transport))

/**
 * Nulls stand for an unassigned carrier and unrecorded kilos, but the cost becomes 0 so that it
 * can be compared as a number. A missing purchase gives the same blank values.
 */
const toValues = (purchase?: PurchaseView): Transport => ({
  carrier_id: purchase?.carrier_id ?? null,
  transport_cost: purchase?.transport_cost ?? 0,
  total_kilos: purchase?.total_kilos ?? null,
})

/**
 * A purchase without a carrier credit counts as 0 paid, which leaves the lower limit on the cost
 * at 0.
 */
const paidOf = (purchase: PurchaseView | undefined) => purchase?.carrier_credit?.paid_amount ?? 0

/**
 * Changes who brings a stored purchase and for how much; its goods and its supplier's debt stay as they are. Opened
 * with `openEdit` and the id of the purchase.
 */
export const EditTransportDialog = ({ store }: { store: FormStore }) => (
  <RecordDialog
    store={store}
    title="Editar transporte"
    description="Actualiza el transportista, costo del flete y kilos de esta compra."
    read={getPurchaseById}
    unread={{ title: "Editar transporte", text: "No se pudo cargar la compra." }}
    schema={transportSchema}
    toValues={toValues}
    together={{ carrier_id: "el transportista", transport_cost: "el costo del flete" }}
    save={async (transport, purchase) =>
      purchaseChanged(
        await updatePurchaseTransport(store.editId!, {
          ...transport,
          ...(transport.carrier_id === null && { transport_cost: 0, total_kilos: null }),
          ...(purchase?.revision && { made_for: purchase.revision }),
        }),
      )
    }
    failed="No se pudo actualizar el transporte"
    submitLabel="Guardar"
    canSubmit={(transport, purchase) =>
      transport.transport_cost >= paidOf(purchase) && !isUnclaimed(transport)
    }
  >
    {(purchase) => <TransportFields purchase={purchase!} />}
  </RecordDialog>
)

/** While something stands paid, its carrier stays, and the freight does not fall below it. */
function TransportFields({ purchase }: { purchase: PurchaseView }) {
  const { setValue, watch } = useFormContext<Transport>()
  // Watching without a field name subscribes to the whole form, so each typed value renders the
  // errors and disabled states anew.
  const transport = watch()
  const { carrier_id, transport_cost, total_kilos } = transport
  // Taken from the stored purchase and not from the form. With 30,000 paid, typing 20,000 shows
  // the cost error and blocks submitting, while exactly 30,000 passes.
  const paid = paidOf(purchase)
  const isPaid = paid > 0
  // Follows the carrier now chosen in the form, so the kilos open as soon as one is picked, before
  // anything is saved.
  const hasCarrier = carrier_id !== null
  // A freight without its carrier can still be set to 0, or nothing but another carrier could be saved.
  const takesCost = hasCarrier || purchase.transport_cost > 0
  return (
    <>
      {isPaid && (
        <Alert>
          Este flete ya tiene abonos por {formatCurrency(paid)}. No se puede cambiar el transportista y el
          costo debe ser mayor o igual a lo abonado. Si te lo devolvieron, usa «Editar»: guarda el flete en 0,
          y después el otro transportista.
        </Alert>
      )}
      <Field
        label="Transportista"
        error={isUnclaimed(transport) && "Selecciona un transportista para registrar costo de flete"}
      >
        <CarrierSelector
          value={carrier_id}
          onChange={(chosen) => setValue("carrier_id", chosen)}
          disabled={isPaid}
          autoFocus={!purchase.carrier_id}
        />
      </Field>
      <FreightFields
        separator=" "
        costLabel="Costo del flete"
        cost={transport_cost}
        onCost={(typed) => setValue("transport_cost", typed)}
        costDisabled={!takesCost}
        autoFocus={Boolean(purchase.carrier_id)}
        costError={
          transport_cost < paid && `El costo no puede ser inferior a lo abonado (${formatCurrency(paid)}).`
        }
        costHint={
          takesCost
            ? purchase.status === "RECEIVED" && "No cambia el costo de lo ya recibido."
            : "Selecciona un transportista para asignar costo."
        }
        kilos={total_kilos}
        onKilos={(typed) => setValue("total_kilos", typed)}
        kilosDisabled={!hasCarrier}
      />
    </>
  )
}
