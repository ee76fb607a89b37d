/*
 * Turns the figures of one day into ordered sections of labelled lines, ready to be drawn. Nothing
 * is added up here: amounts, profits and margins are taken from the breakdown as they stand, and
 * the code settles only wording, order and which lines appear. Optional lines come as arrays that
 * are spread into place, so an empty one leaves no gap. The `kind` of a line tells a drawer which
 * figures it carries. Only `owedAsOf` looks at the clock; the sections depend on their arguments
 * alone.
 */
import { businessToday, type DayText } from "../business-day.ts"
import { formatDayText } from "../formats/date-time.ts"
import type { BankAmount } from "./daily-closure.ts"
import type { ClosureBreakdown } from "./day-breakdown.ts"
import { NOT_COUNTED_HERE } from "./sales-at-home.ts"

interface Wording {
  label: string
  /** In fewer words, where the ticket's narrow paper needs them. */
  ticketLabel?: string
}

/** An amount of null is not known. */
export type ClosureLine = Wording &
  (
    | { kind: "caption" | "subcaption" }
    /** One amount for each bank; the label says what came in. */
    | { kind: "banks"; banks: BankAmount[] }
    | { kind: "amount" | "detail" | "total" | "collected" | "dayTotal" | "realProfit"; amount: number | null }
    /** Taken off the profit; the amount itself is above zero. */
    | { kind: "deducted"; amount: number }
    | { kind: "profitability" | "earned"; amount: number; margin: number }
    | { kind: "subtotal"; amount: number; profit: number; margin: number; isOnCredit: boolean }
  )

/**
 * The five sections come in a fixed order and are present even when their amounts are 0. A remark
 * is optional: "cash" has none, and "profit" has one only while some credit profit is uncollected.
 */
export interface ClosureSection extends Wording {
  id: "cash" | "transfers" | "sales" | "outflows" | "profit"
  hint: string
  ticketHint?: string
  /**
   * Drawn from top to bottom, so the order carries meaning: a caption or subcaption heads the
   * lines after it, and a total follows what it closes.
   */
  lines: ClosureLine[]
  /** What the lines leave out, and where that stands. */
  remark?: string
}

/**
 * Labels for two balances that `closureSections` does not list, since they belong to the present
 * and not to the day being closed.
 */
export const OWED_NOW = { byCustomers: "Cartera pendiente clientes", toSuppliers: "Deuda con proveedores" }

/** The closure of another day, too, can only say what is owed now. By a date, as paper is read later. */
export function owedAsOf(day: DayText): string | undefined {
  // Read once, so that the comparison and the printed date cannot fall on different sides of
  // midnight.
  const today = businessToday()
  // The date shown is today's, not that of the closure: the closure of 2025-03-04 opened on
  // 2025-03-05 gives "Saldos al 05/03/2025". On the day itself there is nothing to add.
  return day === today ? undefined : `Saldos al ${formatDayText(today, "DD/MM/YYYY")}`
}

/** Every line of a day's closure, in order: the screen, the sheet, a branch and the ticket draw this one list. */
export const closureSections = (
  day: ClosureBreakdown,
  { hidePurchasePayments = false } = {},
): ClosureSection[] => [
  {
    id: "cash",
    label: "Efectivo recaudado",
    hint: "Dinero en efectivo que entró en el día",
    lines: [
      { kind: "amount", label: "Venta en efectivo", amount: day.cashSale },
      ...cashCollections(day),
      { kind: "total", label: "Total efectivo recaudado", amount: day.totalCashCollected },
    ],
  },
  {
    id: "transfers",
    label: "Consignaciones recaudadas",
    hint: "Dinero por consignación que entró en el día",
    lines: [
      { kind: "amount", label: "Venta por consignación", amount: day.consignSale },
      { kind: "banks", label: "Consignación", banks: day.consignSaleDetail },
      ...transferCollections(day),
      { kind: "total", label: "Total consignaciones recaudado", amount: day.totalConsignCollected },
      {
        kind: "collected",
        label: "Total recogido en el día",
        ticketLabel: "TOTAL RECAUDADO",
        amount: day.totalCollected,
      },
    ],
    remark: "No incluye los anticipos de clientes.",
  },
  {
    id: "sales",
    label: "Venta del día",
    hint: "Lo vendido en el día (contado + crédito), con su ganancia",
    ticketHint: "Lo vendido en el día (contado + crédito)",
    lines: [
      { kind: "amount", label: "Venta del día en efectivo", amount: day.saleCash },
      { kind: "amount", label: "Venta del día en consignación", amount: day.saleConsign },
      ...onlyIf(day.saleOrders > 0, {
        kind: "amount",
        label: "Pedidos (facturación)",
        amount: day.saleOrders,
      }),
      ...onlyIf(
        day.hasCredit,
        {
          kind: "subtotal",
          label: "Total venta de contado",
          amount: day.directTotal,
          profit: day.directProfit,
          margin: day.directMargin,
          isOnCredit: false,
        },
        {
          kind: "subtotal",
          label: "Venta a crédito del día",
          amount: day.saleCredit,
          profit: day.saleCreditProfit,
          margin: day.saleCreditMargin,
          isOnCredit: true,
        },
      ),
      { kind: "dayTotal", label: "Total venta del día", amount: day.totalSaleDay },
      { kind: "profitability", label: "Rentabilidad", amount: day.saleProfit, margin: day.saleMargin },
    ],
    remark: NOT_COUNTED_HERE,
  },
  {
    id: "outflows",
    label: "Salidas de dinero",
    hint: "Egresos del día (no restan de la ganancia, salvo los gastos variables)",
    ticketHint: "Solo los gastos variables restan",
    lines: [
      ...onlyIf(!hidePurchasePayments, {
        kind: "amount",
        label: "Abonos a compras",
        amount: day.purchasePayments,
      }),
      ...onlyIf(day.carrierPayments !== 0, {
        kind: "amount",
        label: "Abonos a transportistas",
        amount: day.carrierPayments,
      }),
      { kind: "amount", label: "Gastos variables", amount: day.variableExpenses },
      { kind: "total", label: "Total salidas de dinero", amount: day.totalOutflows },
    ],
    remark: `${hidePurchasePayments ? "No incluye abonos a compras," : "Abonos menos lo devuelto. No incluye"} gastos fijos, domicilios pagados de caja ni devoluciones de ventas de otros días.`,
  },
  {
    id: "profit",
    label: "Ganancia real del día",
    hint: "Ganancia de la venta menos gastos variables y el crédito no cobrado ese día",
    lines: [
      {
        kind: "earned",
        label: "Ganancia (venta del día)",
        ticketLabel: "Ganancia venta",
        amount: day.grossProfit,
        margin: day.saleMargin,
      },
      {
        kind: "deducted",
        label: "Gastos variables",
        ticketLabel: "(-) Gastos variables",
        amount: day.variableExpenses,
      },
      ...onlyIf(day.uncollectedCreditProfit > 0, {
        kind: "deducted",
        label: "Ganancia de crédito sin cobrar",
        ticketLabel: "(-) Credito sin cobrar",
        amount: day.uncollectedCreditProfit,
      }),
      { kind: "realProfit", label: "Ganancia real", ticketLabel: "GANANCIA REAL", amount: day.realProfit },
    ],
    ...(day.uncollectedCreditProfit > 0 && {
      remark: "El crédito que se cobra otro día suma en la meta del mes.",
    }),
  },
]

/**
 * Lines given together appear or vanish together, as the cash and credit subtotals do. They are
 * built before the condition is looked at, so their figures are read from the breakdown even when
 * they are left out. Being a `const`, this exists only once the module has loaded, so
 * `closureSections` must not be called while it is still loading.
 */
const onlyIf = (condition: boolean, ...lines: ClosureLine[]) => (condition ? lines : [])

/**
 * Gives one or two lines and never none, so a day without collections still shows them with their
 * amounts. That differs from `transferCollections`, which can be empty.
 */
function cashCollections(day: ClosureBreakdown): ClosureLine[] {
  const collected = (label: string, ticketLabel: string, amount: number): ClosureLine => ({
    kind: "detail",
    label,
    ticketLabel,
    amount,
  })
  // Without a split by age only the flat amount is shown; with one, only the two parts are.
  // Showing both would list collections twice above the total.
  if (!day.hasAge) {
    return [collected("Recaudo de créditos en efectivo", "Recaudo creditos en efectivo", day.cashCollectFlat)]
  }
  return [
    collected("Recaudo de créditos del día", "Recaudo creditos del dia", day.cashCollectToday),
    collected(
      "Recaudo de créditos de días anteriores",
      "Recaudo creditos anteriores",
      day.cashCollectPrevious,
    ),
  ]
}

/**
 * Lists credit collected by transfer, bank by bank, under a caption of its own. The result goes
 * between the day's transfer sales and their total.
 */
function transferCollections(day: ClosureBreakdown): ClosureLine[] {
  // Leaving here, before the caption is built, keeps a heading from standing over nothing.
  if (!day.hasConsignCollection) return []
  // The label is the same for both ages, so the subcaption above it is what tells them apart.
  const payments = (banks: BankAmount[]): ClosureLine => ({ kind: "banks", label: "Abono", banks })
  // A subcaption and its payments stand or fall together. With no banks for today and one for
  // earlier days, the result is the caption, "Días anteriores" and one line of banks.
  const ofAge = (label: string, banks: BankAmount[]) =>
    onlyIf(banks.length > 0, { kind: "subcaption", label }, payments(banks))
  // The caption depends on `hasConsignCollection` alone, not on the lists. The flat list is passed
  // on without a check of its length, unlike the two lists by age.
  return [
    { kind: "caption", label: "Recaudo de créditos por consignación" },
    ...(day.hasAge
      ? [
          ...ofAge("Del día", day.consignCollectTodayDetail),
          ...ofAge("Días anteriores", day.consignCollectPreviousDetail),
        ]
      : [payments(day.consignCollectFlatDetail)]),
  ]
}
