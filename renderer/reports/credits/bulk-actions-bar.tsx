/*
 * Shows how many credits are selected and the buttons that act on them; what the buttons do comes
 * from the caller's props.
 */
import { Printer, X } from "lucide-react"
import { Button, type ButtonProps } from "../../shell/kit/button.tsx"
import { BulkBar } from "../../shell/kit/lists/bulk-bar.tsx"

/**
 * The button props are spread last, so a variant or busyLabel from the caller wins over the one
 * set here.
 */
export const BulkActionsBar = ({
  count,
  printButton,
  voidButton,
}: {
  count: number
  printButton: ButtonProps
  /** Left out for those who may not void. */
  voidButton: ButtonProps | false
}) => (
  <BulkBar ariaLabel="Acciones para créditos seleccionados">
    <span>
      <b>{count}</b> {count === 1 ? "seleccionado" : "seleccionados"}
    </span>
    <i />
    <Button variant="ghost" busyLabel="Imprimiendo..." {...printButton}>
      <Printer aria-hidden />
      Imprimir
    </Button>
    {voidButton && (
      <Button variant="ghost" className="rose" busyLabel="Anulando..." {...voidButton}>
        <X aria-hidden />
        Anular
      </Button>
    )}
  </BulkBar>
)
