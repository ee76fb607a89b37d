import { Printer, X } from "lucide-react"
import { Button } from "../../shell/kit/button.tsx"
import { BulkBar } from "../../shell/kit/lists/bulk-bar.tsx"

export function BulkActionsBar({
  count,
  isPrinting,
  isVoiding,
  onPrint,
  onVoid,
}: {
  count: number
  isPrinting: boolean
  isVoiding: boolean
  onPrint: () => void
  /** Left out for those who may not void. */
  onVoid: (() => void) | false
}) {
  return (
    <BulkBar ariaLabel="Acciones para créditos seleccionados">
      <span>
        <b>{count}</b> {count === 1 ? "seleccionado" : "seleccionados"}
      </span>
      <i />
      <Button
        variant="ghost"
        busy={isPrinting}
        busyLabel="Imprimiendo..."
        disabled={isVoiding}
        onClick={onPrint}
      >
        <Printer aria-hidden />
        Imprimir
      </Button>
      {onVoid && (
        <Button
          variant="ghost"
          className="rose"
          busy={isVoiding}
          busyLabel="Anulando..."
          disabled={isPrinting}
          onClick={onVoid}
        >
          <X aria-hidden />
          Anular
        </Button>
      )}
    </BulkBar>
  )
}
