/*
 * Gives each way of paying for a delivery its Spanish texts, icon and tone; `satisfies` makes a
 * missing method a type error.
 */
import { HandCoins, Wallet } from "lucide-react"
import type { DeliveryPaymentMethod } from "../../../common/treasury/deliveries.ts"

export const PAYMENT_MODES = {
  on_delivery: { label: "Contra entrega", hint: "Se paga al recibir", icon: HandCoins, tone: "due" },
  cash_register: { label: "Pagado de caja", hint: "Sale ahora de tu caja", icon: Wallet, tone: "info" },
} as const satisfies Record<DeliveryPaymentMethod, unknown>
