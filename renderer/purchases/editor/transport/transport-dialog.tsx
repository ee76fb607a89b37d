import { Alert } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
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
  open,
  onOpenChange,
}: {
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
            Asocia un transportista y registra el costo del flete. El flete se cobra aparte, se suma como
            deuda al transportista y también entra en el costo de los productos, según su valor.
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
          {hasCarrier && (
            // It keeps its room, so that the buttons stay where they are while the freight is typed.
            <Alert className={joinClasses(transport.transportCost !== 0 && "invisible")}>
              Costo en 0: se registra el transportista sin generar deuda.
            </Alert>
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
