/*
 * Holds the rules for a payment to a carrier and the state of the dialog that takes it.
 * payment_method picks the schema, and with it whether a bank, a wallet or neither must be named.
 * The store keeps the debt being paid beside isOpen, and both opening and closing start from
 * NO_DEBT.
 */
import { z } from "zod"
import { create } from "zustand"
import { failureText } from "../http/api-error.ts"

const amount = z.number({ error: "El monto es requerido" }).positive("El monto debe ser mayor a 0")
const description = z.string().trim().optional()
/**
 * One message serves a missing id, a fraction, zero and a negative number.
 */
const chosen = (message: string) => z.number({ error: message }).int(message).positive(message)
/**
 * Takes undefined alone: a cash payment that still carries a bank_id of 3, or null, is refused.
 */
const none = z.undefined().optional()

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

interface FreightDebt {
  carrierCreditId: number | null
  carrierId: number | null
  balance: number
  purchaseLabel: string | null
  purchaseId: number | null
}

const NO_DEBT: FreightDebt = {
  carrierCreditId: null,
  carrierId: null,
  balance: 0,
  purchaseLabel: null,
  purchaseId: null,
}

interface CarrierPaymentFormStore extends FreightDebt {
  isOpen: boolean
  openPayment: (
    debt: Pick<FreightDebt, "carrierCreditId" | "carrierId" | "balance"> & Partial<FreightDebt>,
  ) => void
  close: () => void
}

/** Any screen opens the payment dialog of the dashboard with this. */
export const useCarrierPaymentFormStore = create<CarrierPaymentFormStore>((set) => ({
  ...NO_DEBT,
  isOpen: false,
  // NO_DEBT comes first, so a purchaseLabel left out now is null and not the one of the debt
  // before.
  openPayment: (debt) => set({ ...NO_DEBT, ...debt, isOpen: true }),
  close: () => set({ ...NO_DEBT, isOpen: false }),
}))

export const extractErrorMessage = (failure: unknown) => failureText(failure, "Error al registrar el abono")
