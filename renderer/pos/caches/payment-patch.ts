import { useQueryClient } from "@tanstack/react-query"
import { sum } from "../../../common/amounts.ts"
import type { PosCatalogItem } from "../../../common/treasury/till-data.ts"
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

/** Whether the stock that this window knows covers the lines, so that their payment may be shown as done at once. */
export function useStockPrecheck() {
  const client = useQueryClient()
  return (lines: readonly SaleLine[]) =>
    stockCovers(client.getQueryData<PosCatalogItem[]>(ITEMS_KEY) ?? [], lines)
}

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
export function usePaymentOptimisticCache() {
  const client = useQueryClient()

  const move = ({ cashReceived, stockDeltas }: PaymentReversal, sold: boolean) => {
    if (cashReceived > 0) {
      const cash = sold ? cashReceived : -cashReceived
      client.setQueryData<{ balance: number }>(
        BALANCE_KEY,
        (register) => register && { ...register, balance: sum([register.balance, cash]).toNumber() },
      )
    }
    if (stockDeltas.size > 0) {
      client.setQueryData<PosCatalogItem[]>(
        ITEMS_KEY,
        (items) => items && applyStockDeltas(items, stockDeltas, sold ? -1 : 1),
      )
    }
  }

  return {
    applyPayment({ invoiceId, cashReceived, lines }: PaymentPatch): PaymentReversal {
      const reversal = {
        ...patchTicket(client, invoiceId, { ticketType: "SALE", saleNumber: null }),
        cashReceived,
        stockDeltas: computeStockDeltaMap(client.getQueryData<PosCatalogItem[]>(ITEMS_KEY) ?? [], lines),
      }
      move(reversal, true)
      return reversal
    },
    rollback(reversal: PaymentReversal) {
      restoreTicket(client, reversal)
      move(reversal, false)
    },
  }
}
