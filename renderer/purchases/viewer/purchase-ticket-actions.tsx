/*
 * Offers what can be done with a purchase, depending on its status and on what is still owed.
 * Printing and opening the edit window are done here through the bridge; the rest is passed to
 * callbacks of the host, which owns the dialogs. Receiving is offered while the purchase is
 * pending, and a payment while there is a balance.
 */
import { Archive, HandCoins, PackageCheck, Pencil, Plus, Printer, Share2, Undo2 } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { MAX_WINDOWS_REACHED } from "../../../common/refusal-codes.ts"
import { bridge } from "../../shell/bridge.ts"
import { printOnPaper } from "../../shell/documents/print-on-paper.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { purchaseBalance } from "../purchase-balances.ts"

interface ActionsProps {
  purchase: PurchaseView
  onReceive: () => void
  onAddPayment: () => void
  onArchive: () => void
  onShare: () => void
  /**
   * Left out, it also takes the "Nueva compra" button away, as in the separate window.
   */
  onNewPurchase?: () => void
  onClose: () => void
}

/**
 * The callbacks stay together in `host`, so a call such as `host.onClose()` shows that the work
 * happens outside.
 */
export function PurchaseTicketActions({ purchase, ...host }: ActionsProps) {
  const { id, status } = purchase
  const [isPrinting, runPrint] = useRunning()
  // One runner for both buttons that open the edit window. Its flag is dropped, so neither of them
  // shows a busy state, unlike printing.
  const [, runEdit] = useRunning()
  const balance = purchaseBalance(purchase)
  // Also moves the emphasis: while the purchase is pending, receiving is the main button and
  // printing is outlined; afterwards printing takes the default look.
  const isPending = status === "PENDING"

  // Closes the viewer only once the edit window has opened. On a refusal or an error the viewer
  // stays, so the user can try again from the same place.
  const edit = async () => {
    const fallback = "No se pudo abrir la ventana de edición."
    try {
      // A refusal comes back as a value with `success` false, while a failed call throws; both end
      // in the same alert with the same fallback text.
      const { success, message } = await bridge().purchase.openEditWindow(id)
      if (success) host.onClose()
      // Of too many windows the back end has told itself.
      else if (message !== MAX_WINDOWS_REACHED) await alertFailure({ message }, fallback)
    } catch (failure) {
      await alertFailure(failure, fallback)
    }
  }

  return (
    <div className="acts">
      <div>
        {isPending && (
          <Button size="lg" onClick={host.onReceive}>
            <PackageCheck aria-hidden />
            Marcar como recibido
          </Button>
        )}
        <Button
          size="lg"
          variant={isPending ? "outline" : "default"}
          busy={isPrinting}
          busyLabel="Imprimiendo..."
          onClick={() => runPrint(() => printOnPaper(bridge().purchase.print(id)))}
        >
          <Printer aria-hidden />
          Imprimir factura
        </Button>
        {balance > 0 && (
          <Button size="lg" variant="outline" onClick={host.onAddPayment}>
            <HandCoins aria-hidden />
            <span>
              Abonar <small>— Pendiente: {formatCurrency(balance)}</small>
            </span>
          </Button>
        )}
        {host.onNewPurchase && (
          <Button size="lg" variant="outline" onClick={host.onNewPurchase}>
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
        {!isPending && (
          <Button variant="ghost" title="Devolver productos al proveedor" onClick={() => runEdit(edit)}>
            <Undo2 aria-hidden />
            Devolver
          </Button>
        )}
        <Button variant="ghost" className="rose" title="Archivar compra" onClick={host.onArchive}>
          <Archive aria-hidden />
          Archivar
        </Button>
        <Button variant="ghost" onClick={host.onShare}>
          <Share2 aria-hidden />
          Compartir
        </Button>
      </div>
    </div>
  )
}
