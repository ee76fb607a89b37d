import { Printer, X } from "lucide-react"
import { Button } from "../../shell/kit/button.tsx"
import { BulkBar } from "../../shell/kit/lists/bulk-bar.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"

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
  const isBusy = isPrinting || isVoiding
  return (
    <BulkBar ariaLabel="Acciones para créditos seleccionados">
      <span>
        <b>{count}</b> seleccionados
      </span>
      <i />
      <Button variant="ghost" disabled={isBusy} onClick={onPrint}>
        {isPrinting ? <Spinner /> : <Printer aria-hidden />}
        {isPrinting ? "Imprimiendo..." : "Imprimir"}
      </Button>
      {onVoid && (
        <Button variant="ghost" className="rose" disabled={isBusy} onClick={onVoid}>
          {isVoiding ? <Spinner /> : <X aria-hidden />}
          {isVoiding ? "Anulando..." : "Anular"}
        </Button>
      )}
    </BulkBar>
  )
}
