/*
 * Turns the groups of the net worth data into lines of one shape, so that a single component can
 * draw assets and debts alike. Each group passes through `line`, which takes amount and count as
 * delivered and uses a small function per group to map its items to rows. The inventory comes
 * first among the assets and gets its items from a separate argument. The percentages of the
 * report share one rounding rule, which also lives here.
 */
import {
  Banknote,
  HandCoins,
  Landmark,
  type LucideIcon,
  Package,
  PackageOpen,
  PiggyBank,
  Receipt,
  ShoppingCart,
  Truck,
  Wallet,
} from "lucide-react"
import { Decimal } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type {
  NetWorthCreditStatus,
  NetWorthData,
  NetWorthGroup,
  NetWorthInventoryItem,
} from "../../../common/reports/net-worth.ts"

/** One record behind a line. */
export interface NetWorthDetailRow {
  /**
   * Has to be unique within its line, since the preview uses it as the key of the row.
   */
  id: number
  primary: string
  secondary?: string | null
  tag?: string
  amount: number
}

export interface NetWorthLineData {
  label: string
  icon: LucideIcon
  /**
   * The amount of the group as delivered, never a sum of `rows`, so it is right even while the
   * rows have yet to be read.
   */
  amount: number
  /** As the service counts them: there may be more than `rows` lists. */
  count: number
  rows: NetWorthDetailRow[]
  /** What the amounts of the rows are. */
  amountLabel: string
}

/**
 * Two statuses share a label on purpose of the mapping: both read "Abono parcial". A status
 * without an entry at run time is shown as it came.
 */
const CREDIT_STATUS_LABELS: Record<NetWorthCreditStatus, string> = {
  PENDING: "Pendiente",
  PARTIAL: "Abono parcial",
  PARTIALLY_PAID: "Abono parcial",
  PAID: "Pagado",
}

/**
 * A missing group still gives a line, with amount 0, count 0 and no rows, so the balance keeps its
 * full set of lines. The id is copied here from the item, which is why rowOf neither needs to
 * return one nor may by its type.
 */
function line<Item>(
  label: string,
  icon: LucideIcon,
  group: NetWorthGroup<Item> | undefined,
  amountLabel: string,
  rowOf: (item: Item & { id: number }) => Omit<NetWorthDetailRow, "id">,
): NetWorthLineData {
  const { amount = 0, count = 0, items } = group ?? {}
  const rows = (items ?? []).map((item) => ({ id: item.id, ...rowOf(item) }))
  return { label, icon, amount, count, amountLabel, rows }
}

/**
 * These two differ only in the field that holds the amount: accounts carry a balance, parties an
 * amount.
 */
const account = ({ name, balance }: { name: string; balance: number }) => ({ primary: name, amount: balance })
const party = ({ name, amount }: { name: string; amount: number }) => ({ primary: name, amount })

/** The items of the stock are read apart. */
export const assetLines = (
  { inventory, credits, cash, banks, wallets, supplierCredit, loanedGoods }: NetWorthData["assets"],
  inventoryItems: readonly NetWorthInventoryItem[] = [],
): [inventory: NetWorthLineData, ...NetWorthLineData[]] => [
  line(
    "Inventario a costo",
    Package,
    inventory && { ...inventory, items: inventoryItems },
    "Valor",
    ({ name, stock, cost, value }) => ({
      primary: name,
      secondary: `${stock} × ${formatCurrency(cost)}`,
      amount: value,
    }),
  ),
  line("Cartera (clientes)", Receipt, credits, "Saldo", (credit) => ({
    primary: credit.customerName,
    secondary: credit.ticketNumber,
    tag: CREDIT_STATUS_LABELS[credit.status] ?? credit.status,
    amount: credit.balance,
  })),
  line("Efectivo (cajas)", Banknote, cash, "Saldo", account),
  line("Bancos", Landmark, banks, "Saldo", (bank) => ({ ...account(bank), secondary: bank.accountNumber })),
  line("Billeteras", Wallet, wallets, "Saldo", account),
  line("Saldo a favor con proveedores", PiggyBank, supplierCredit, "Monto", party),
  line("Mercancía prestada (a costo)", PackageOpen, loanedGoods, "Costo", (loan) => ({
    primary: loan.customerName,
    secondary: loan.ticketNumber,
    amount: loan.amount,
  })),
]

/**
 * The debts keep this order whatever their size, and their items come inside the groups, so there
 * is no second argument as for the assets.
 */
export const liabilityLines = ({
  supplierDebt,
  customerAdvances,
  carrierDebt,
}: NetWorthData["liabilities"]): NetWorthLineData[] => [
  line("Deuda a proveedores", ShoppingCart, supplierDebt, "Saldo", party),
  line("Anticipos de clientes", HandCoins, customerAdvances, "Monto", party),
  line("Deuda a transportistas", Truck, carrierDebt, "Saldo", party),
]

/** In whole per cent, halves up; 0 of what is nothing or less. */
export const percentOf = (part: number, whole: number): number =>
  whole > 0
    ? new Decimal(part).times(100).div(whole).toDecimalPlaces(0, Decimal.ROUND_HALF_CEIL).toNumber()
    : 0
