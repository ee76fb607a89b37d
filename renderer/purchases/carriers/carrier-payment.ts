import { Banknote, Landmark, Wallet } from "lucide-react"
import { z } from "zod"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { registerCarrierPayment } from "./carrier-service.ts"

const amount = z.number({ error: "El monto es requerido" }).positive("El monto debe ser mayor a 0")
const description = z.string().trim().optional()
const chosen = (message: string) => z.number({ error: message }).int(message).positive(message)
const none = z.undefined().optional()

export const FREIGHT_METHODS = {
  CASH: { label: "Efectivo", icon: Banknote, tone: "good" },
  BANK: { label: "Banco", icon: Landmark, tone: "info" },
  WALLET: { label: "Billetera", icon: Wallet, tone: "due" },
}

/** What is paid to a carrier, from the person's own cash register, a bank or a wallet. */
export const carrierPaymentSchema = z.discriminatedUnion("payment_method", [
  z.object({ payment_method: z.literal("CASH"), amount, description, bank_id: none, wallet_id: none }),
  z.object({
    payment_method: z.literal("BANK"),
    amount,
    description,
    bank_id: chosen("Selecciona el banco"),
    wallet_id: none,
  }),
  z.object({
    payment_method: z.literal("WALLET"),
    amount,
    description,
    bank_id: none,
    wallet_id: chosen("Selecciona la billetera"),
  }),
])

export type CarrierPayment = z.infer<typeof carrierPaymentSchema>

/** The freight that one purchase still owes. */
interface FreightDebt {
  carrierCreditId: number
  balance: number
  paid: number
  /** How the dialog names the purchase. */
  purchaseLabel?: string
}

export const useCarrierPaymentFormStore = createFormStore<unknown, FreightDebt>()

/** Opens the payment dialog from any screen. */
export const openPayment = (debt: FreightDebt) => useCarrierPaymentFormStore.getState().openFor(debt)

export async function payFreight(
  { carrierCreditId, paid }: FreightDebt,
  { description, ...payment }: CarrierPayment,
) {
  const request = { ...payment, carrier_credit_id: carrierCreditId, description: description || undefined }
  await registerCarrierPayment(request, paid)
  refresh("purchases", "money")
}
