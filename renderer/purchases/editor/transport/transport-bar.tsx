import { Truck } from "lucide-react"
import { useState } from "react"
import { formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { Tooltip } from "../../../shell/kit/layers/tooltip.tsx"
import { useCarriers } from "../../carriers/carrier-service.ts"
import { usePurchaseStore } from "../purchase-store.ts"
import { InvoiceDatePicker, InvoiceNumberPicker } from "./invoice-pickers.tsx"
import { TransportDialog } from "./transport-dialog.tsx"

/** The foot of the editor: who brings the goods and for how much, and what the supplier's invoice says. */
export function TransportBar({ isReceived }: { isReceived: boolean }) {
  const [isOpen, setOpen] = useState(false)
  const hasSupplier = usePurchaseStore((state) => state.supplier !== null)
  const hasCarrier = usePurchaseStore((state) => state.transport.carrierId !== null)
  const isProcessing = usePurchaseStore((state) => state.isProcessing)
  const action = hasCarrier ? "Editar transporte" : "Añadir transportista"
  return (
    <footer className="transport-bar">
      <Truck aria-hidden />
      {hasCarrier ? <Freight /> : <span className="quiet">Sin transportista asignado</span>}
      <Tooltip
        label={hasSupplier ? action : "Selecciona un proveedor primero"}
        side="top"
        className="ml-auto"
      >
        <Button
          variant="ghost"
          size="sm"
          disabled={!hasSupplier || isProcessing}
          onClick={() => setOpen(true)}
        >
          <Truck aria-hidden />
          {action}
        </Button>
      </Tooltip>
      <i aria-hidden />
      <InvoiceDatePicker disabled={isProcessing} />
      <i aria-hidden />
      <InvoiceNumberPicker disabled={isProcessing} />
      <TransportDialog isReceived={isReceived} open={isOpen} onOpenChange={setOpen} />
    </footer>
  )
}

function Freight() {
  const { carrierId, transportCost, totalKilos } = usePurchaseStore((state) => state.transport)
  const { data: carriers } = useCarriers()
  // A carrier that was archived since is in no list.
  const name = carriers?.find(({ id }) => id === carrierId)?.name ?? `#${carrierId}`
  return (
    <>
      <Cut as="strong" text={name} />·
      <span className={transportCost > 0 ? "money" : "money quiet"}>
        Flete {formatCurrency(transportCost)}
      </span>
      {totalKilos !== null && totalKilos > 0 && (
        <>
          ·<span className="money">{formatNumber(totalKilos, 3)} kg</span>
        </>
      )}
    </>
  )
}
