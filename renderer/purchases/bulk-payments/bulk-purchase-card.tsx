/*
 * Draws one purchase as a set of payment rows and reports each edit as a whole new plan. Nothing
 * is stored here: the plan comes in through `planned`, and adding, changing or removing a row
 * builds a fresh rows array that goes out through `onChange`. The card shows the edit once the
 * parent passes the new plan back. The totals are computed again from that plan at each draw, and
 * feed both the status in the footer and the invalid mark on the amounts.
 */
import { CircleCheck, Plus, Trash2, TriangleAlert } from "lucide-react"
import { memo } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { CashSourceSelector } from "../../finance/sources/cash-source-selector.tsx"
import { AmountInput } from "../../shell/forms/form-fields.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { computeCardTotals, newRow, type PaymentRowDraft, type PlannedPurchase } from "./payment-rows.ts"

/** One purchase with its payments. Only the one that is typed in is drawn again. */
export const BulkPurchaseCard = memo(function BulkPurchaseCard({
  purchase: { purchase_number, invoice_date },
  planned,
  disabled,
  onChange,
}: {
  purchase: PurchaseView
  /**
   * Edits and removals find their row by `rowId`, so the ids must be unique within the purchase.
   */
  planned: PlannedPurchase
  disabled: boolean
  /** Must stay the same function. */
  onChange: (planned: PlannedPurchase) => void
}) {
  const { balance, rows } = planned
  const totals = computeCardTotals(planned)
  // The copy keeps `purchaseId` and `balance`: the parent files the plan under the first, and
  // compares the second to know whether what was typed still holds.
  const setRows = (changed: readonly PaymentRowDraft[]) => onChange({ ...planned, rows: changed })
  return (
    <fieldset
      className="rounded-lg border p-3"
      aria-label={`Abonos a ${purchase_number}`}
      disabled={disabled}
    >
      <header className="mb-2 flex items-baseline gap-2 text-sm">
        <strong className="font-semibold">{purchase_number}</strong>
        <span className="quiet">{formatInMachineZone(invoice_date, "DD MMM YYYY")}</span>
        <span className="money ml-auto">
          Saldo <b className="is-bad font-semibold">{formatCurrency(balance)}</b>
        </span>
      </header>
      <div className="grid gap-2">
        {rows.map((row) => (
          <BulkPaymentRow
            key={row.rowId}
            row={row}
            purchaseNumber={purchase_number}
            exceeds={totals.exceeds && row.amount > 0}
            disabled={disabled}
            onChange={(patch) =>
              setRows(rows.map((each) => (each.rowId === row.rowId ? { ...each, ...patch } : each)))
            }
            onRemove={
              rows.length > 1 ? () => setRows(rows.filter(({ rowId }) => rowId !== row.rowId)) : undefined
            }
          />
        ))}
      </div>
      <footer className="mt-2 flex items-center justify-between">
        <Button variant="ghost" size="sm" onClick={() => setRows([...rows, newRow()])}>
          <Plus aria-hidden />
          Dividir abono
        </Button>
        <Status {...totals} />
      </footer>
    </fieldset>
  )
})

/**
 * With a balance of 100, rows of 60 and 50 leave -10, shown as an excess of 10; 60 alone leaves 40
 * to pay; 100 covers it. The excess is tested first, because a negative remainder would otherwise
 * fall through to the last case.
 */
function Status({ exceeds, remainingBalance }: ReturnType<typeof computeCardTotals>) {
  const [tone, text] = exceeds
    ? ["is-bad", `Excede en ${formatCurrency(-remainingBalance)}`]
    : remainingBalance > 0
      ? ["is-due", `Resto ${formatCurrency(remainingBalance)}`]
      : ["is-good", "Cubre el saldo"]
  // The comparison with 0 works for decimals because the remainder is subtracted in cents: 0.1 and
  // 0.2 against 0.3 leave 0.
  const Icon = remainingBalance === 0 ? CircleCheck : TriangleAlert
  return (
    <output className={`money flex items-center gap-1.5 text-sm ${tone}`}>
      <Icon aria-hidden className="size-4" />
      {text}
    </output>
  )
}

/**
 * Each field sends a patch with its own value alone, so choosing a source keeps the amount typed
 * before, and the reverse.
 */
const BulkPaymentRow = ({
  row: { amount, source },
  purchaseNumber,
  exceeds,
  disabled,
  onChange,
  onRemove,
}: {
  row: PaymentRowDraft
  purchaseNumber: string
  /**
   * With 60, 60 and 0 against a balance of 100, the two rows of 60 are marked and the empty one is
   * not.
   */
  exceeds: boolean
  disabled: boolean
  onChange: (patch: Partial<PaymentRowDraft>) => void
  /** The only row stays. */
  onRemove: (() => void) | undefined
}) => (
  <div className="grid grid-cols-[minmax(0,1fr)_180px_auto] items-center gap-2">
    <CashSourceSelector
      mode="expense"
      placeholder="Seleccionar caja origen…"
      disabled={disabled}
      value={source}
      onChange={(chosen) => onChange({ source: chosen })}
    />
    <AmountInput
      className="lg"
      prefix="$ "
      separator=" "
      placeholder="$ 0"
      decimalScale={2}
      aria-label={`Monto del abono a ${purchaseNumber}`}
      aria-invalid={exceeds || undefined}
      value={amount}
      onType={(typed) => onChange({ amount: typed })}
    />
    <RemoveButton icon={Trash2} label="Eliminar abono" disabled={!onRemove} onClick={onRemove} />
  </div>
)
