import { Alert } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { CarrierSelector } from "../../transport/carrier-selector.tsx"
import { FreightFields } from "../../transport/freight-fields.tsx"
import { usePurchaseStore } from "../purchase-store.ts"

/** Every change is in the purchase at once, so however the dialog closes, nothing is lost. */
export function TransportDialog({
  isReceived,
  open,
  onOpenChange,
}: {
  isReceived: boolean
  open: boolean
  onOpenChange(open: boolean): void
}) {
  const transport = usePurchaseStore((state) => state.transport)
  const isProcessing = usePurchaseStore((state) => state.isProcessing)
  const store = usePurchaseStore.getState()
  const hasCarrier = transport.carrierId !== null
  const close = () => onOpenChange(false)
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Transporte de la compra</DialogTitle>
          <DialogDescription>
            Asocia un transportista y registra el costo del flete. El flete se cobra aparte y se suma como
            deuda al transportista.{!isReceived && " También entra en el costo de los productos."}
          </DialogDescription>
        </DialogHeader>
        <form
          onSubmit={(event) => {
            event.preventDefault()
            close()
          }}
        >
          <Field label="Transportista">
            <CarrierSelector
              value={transport.carrierId}
              onChange={store.setCarrierId}
              disabled={isProcessing}
            />
          </Field>
          {hasCarrier && (
            <FreightFields
              costLabel="Costo flete"
              cost={transport.transportCost}
              onCost={store.setTransportCost}
              costDisabled={isProcessing}
              kilos={transport.totalKilos}
              onKilos={store.setTotalKilos}
              kilosDisabled={isProcessing}
            />
          )}
          {hasCarrier && transport.transportCost === 0 && (
            <Alert>Costo en 0: se registra el transportista sin generar deuda.</Alert>
          )}
          <DialogFooter>
            {hasCarrier && (
              <Button
                variant="outline"
                className="mr-auto"
                disabled={isProcessing}
                onClick={() => {
                  store.clearTransport()
                  close()
                }}
              >
                Quitar transporte
              </Button>
            )}
            <Button type="submit">Listo</Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
