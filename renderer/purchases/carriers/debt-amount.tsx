import { formatCurrency } from "../../../common/formats/numbers.ts"

export const DebtAmount = ({ balance }: { balance: number }) => (
  <span className={balance > 0 ? "is-bad font-semibold" : "quiet"}>{formatCurrency(balance)}</span>
)
