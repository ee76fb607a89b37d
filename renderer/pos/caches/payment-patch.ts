import { sum } from "../../../common/amounts.ts"
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import {
  applyStockDeltas,
  computeStockDeltaMap,
  type SaleLine,
  type StockDeltas,
  stockCovers,
} from "./stock-deltas.ts"
import { patchTicket, restoreTicket, type TicketReversal } from "./ticket-rows.ts"

const ITEMS_KEY = ["pos-items"] as const
const BALANCE_KEY = ["cash-register-balance"] as const

const cachedItems = () => queryClient.getQueryData<PosCatalogItem[]>(ITEMS_KEY) ?? []

const cachedStockCovers = (lines: readonly SaleLine[]) => stockCovers(cachedItems(), lines)

/** Whether the stock that this window knows covers the lines, so that their payment may be shown as done at once. */
export const useStockPrecheck = () => cachedStockCovers

interface PaymentPatch {
  invoiceId: number
  cashReceived: number
  lines: readonly SaleLine[]
}

interface PaymentReversal extends TicketReversal {
  cashReceived: number
  stockDeltas: StockDeltas
}

/** Balance and stock move back by the payment's own amounts, so that what changed them meanwhile survives. */
function move({ cashReceived, stockDeltas }: PaymentReversal, sold: boolean) {
  if (cashReceived > 0) {
    const cash = sold ? cashReceived : -cashReceived
    queryClient.setQueryData<{ balance: number }>(
      BALANCE_KEY,
      (register) => register && { ...register, balance: sum([register.balance, cash]).toNumber() },
    )
  }
  if (stockDeltas.size > 0) {
    queryClient.setQueryData<PosCatalogItem[]>(
      ITEMS_KEY,
      (items) => items && applyStockDeltas(items, stockDeltas, sold ? -1 : 1),
    )
  }
}

const paymentCache = {
  applyPayment({ invoiceId, cashReceived, lines }: PaymentPatch): PaymentReversal {
    const reversal = {
      ...patchTicket(invoiceId, { ticketType: "SALE", saleNumber: null }),
      cashReceived,
      stockDeltas: computeStockDeltaMap(cachedItems(), lines),
    }
    move(reversal, true)
    return reversal
  },
  rollback(reversal: PaymentReversal) {
    restoreTicket(reversal)
    move(reversal, false)
  },
}

/** Shows a payment as done before the server has confirmed it. */
export const usePaymentOptimisticCache = () => paymentCache
