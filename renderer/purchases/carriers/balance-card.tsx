/*
 * Formats a balance that the caller has worked out, under a small heading; it computes and stores
 * nothing itself.
 */
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Cut } from "../../shell/kit/cut.tsx"

/** What is still owed, at the top of the payment dialog. */
export const BalanceCard = ({
  balance,
  purchaseLabel,
}: {
  balance: number
  /**
   * Null, undefined and an empty text all leave the label out.
   */
  purchaseLabel?: string | null
}) => (
  <div className="rounded-md bg-muted px-4 py-3">
    <p className="flex justify-between gap-3 text-xs text-muted-foreground">
      <span>Saldo pendiente</span>
      {purchaseLabel && <Cut text={purchaseLabel} />}
    </p>
    <p className="money font-figures text-2xl font-bold">{formatCurrency(balance)}</p>
  </div>
)
