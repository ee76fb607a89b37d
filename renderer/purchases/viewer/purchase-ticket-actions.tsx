import { Pencil, Plus, Printer } from "lucide-react"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { MAX_WINDOWS_REACHED } from "../../../common/refusal-codes.ts"
import { bridge } from "../../shell/bridge.ts"
import { printOnPaper } from "../../shell/documents/print-on-paper.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"

interface ActionsProps {
  purchase: PurchaseView
  onNewPurchase?: () => void
  onClose: () => void
}

export function PurchaseTicketActions({ purchase, onNewPurchase, onClose }: ActionsProps) {
  const [isPrinting, runPrint] = useRunning()
  const [, runEdit] = useRunning()

  const edit = async () => {
    try {
      const { success, message } = await bridge().purchase.openEditWindow(purchase.id)
      if (success) onClose()
      // The back end has said so itself.
      else if (message !== MAX_WINDOWS_REACHED)
        await alertFailure({ message }, "No se pudo abrir la ventana de edición.")
    } catch (failure) {
      await alertFailure(failure, "No se pudo abrir la ventana de edición.")
    }
  }

  return (
    <div className="acts">
      <div>
        {/* Not `disabled`, which would take the focus away from whoever prints by keyboard. */}
        <Button
          size="lg"
          variant="default"
          aria-disabled={isPrinting}
          onClick={() => runPrint(() => printOnPaper(bridge().purchase.print(purchase.id)))}
        >
          {isPrinting ? <Spinner /> : <Printer aria-hidden />}
          {isPrinting ? "Imprimiendo..." : "Imprimir factura"}
        </Button>
        {onNewPurchase && (
          <Button size="lg" variant="outline" onClick={onNewPurchase}>
            <Plus aria-hidden />
            Nueva compra
          </Button>
        )}
      </div>
      <div>
        <Button variant="ghost" title="Editar compra" onClick={() => runEdit(edit)}>
          <Pencil aria-hidden />
          Editar
        </Button>
      </div>
    </div>
  )
}
