import { expect, it } from "vitest"
import { carrierPaymentSchema } from "./carrier-payment.ts"

it.each<[object, string | undefined]>([
  [{ payment_method: "CASH", amount: 5000, description: "" }, undefined],
  [{ payment_method: "CASH", amount: 0 }, "El monto debe ser mayor a 0"],
  [{ payment_method: "CASH", amount: Number.NaN }, "El monto es requerido"],
  [{ payment_method: "BANK", amount: 5000 }, "Selecciona el banco"],
  [{ payment_method: "BANK", amount: 5000, bank_id: 0 }, "Selecciona el banco"],
  [{ payment_method: "BANK", amount: 5000, bank_id: 2 }, undefined],
  [{ payment_method: "WALLET", amount: 5000, wallet_id: null }, "Selecciona la billetera"],
])("a payment %j is told %s", (payment, message) => {
  expect(carrierPaymentSchema.safeParse(payment).error?.issues[0]?.message).toBe(message)
})

it.each([
  { payment_method: "CASH", amount: 5000, bank_id: 2 },
  { payment_method: "WALLET", amount: 5000, wallet_id: 1, bank_id: 2 },
])("refuses a second source of money: %j", (payment) => {
  expect(carrierPaymentSchema.safeParse(payment).success).toBe(false)
})
