/*
 * Shows how many purchases are selected and what they owe together, with buttons to export,
 * settle, pay or deselect them. It holds no state and doesn't check how many there are: the page
 * decides when to show it, and each button only calls back to the page.
 */
import { FileDown, HandCoins, Receipt, X } from "lucide-react"
import { addStoredMoney } from "../../../common/amounts.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { Button } from "../../shell/kit/button.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { BulkBar } from "../../shell/kit/lists/bulk-bar.tsx"
import { purchaseBalance } from "../purchase-balances.ts"

/** Floats over the page while several purchases are selected. */
export const PurchasesBulkBar = ({
  purchases,
  onExport,
  onSettle,
  onPay,
  onClear,
}: {
  /**
   * Both the count and the balance are taken from these rows, so the two figures can't disagree.
   */
  purchases: readonly PurchaseView[]
  /**
   * The callbacks carry no purchases, since the page that passes them already holds the selection.
   */
  onExport: () => void
  onSettle: () => void
  onPay: () => void
  onClear: () => void
}) => (
  <BulkBar ariaLabel="Acciones para compras seleccionadas">
    <div>
      <b>{formatNumber(purchases.length)}</b> seleccionadas
      <div className="quiet money text-xs">
        Saldo {formatCurrency(addStoredMoney(purchases.map(purchaseBalance)))}
      </div>
    </div>
    <i />
    <Button variant="ghost" onClick={onExport}>
      <FileDown aria-hidden />
      Exportar selección
    </Button>
    <Button variant="ghost" onClick={onSettle}>
      <Receipt aria-hidden />
      Liquidación de pagos
    </Button>
    <Button onClick={onPay}>
      <HandCoins aria-hidden />
      Abonar a seleccionadas
    </Button>
    <IconButton icon={X} size="icon" label="Quitar selección" onClick={onClear} />
  </BulkBar>
)
