import { Decimal, roundMoney, sum } from "../amounts.ts"
import { BusinessError } from "../business-error.ts"
import type { PaymentMethod } from "../enumerations.ts"

/** One part of a payment: cash with its change, a transfer to a bank, or the customer's advance. */
export interface Tender {
  payment_method: PaymentMethod
  /** What the customer hands over, before change. */
  amount_paid: number
  /** Only cash has change. */
  change_amount?: number
  bank_id?: number | null
  bank_name?: string | null
}

export type NormalTender = Required<Tender>

/** What stays of a tender once the change is given back. */
export const netOf = (tender: Tender): number =>
  roundMoney(new Decimal(tender.amount_paid).minus(tender.change_amount ?? 0))

export const netTotal = (tenders: readonly Tender[]): number => sum(tenders.map(netOf)).toNumber()

const amountOf = (value: unknown): number => {
  const amount = typeof value === "string" && value.trim() !== "" ? Number(value) : value
  return typeof amount === "number" && Number.isFinite(amount) ? roundMoney(amount) : Number.NaN
}

export const normalizeTenderList = (tenders: readonly unknown[]): NormalTender[] =>
  tenders.map((value) => {
    const tender = (value ?? {}) as Partial<Record<keyof Tender, unknown>>
    return {
      payment_method: tender.payment_method as PaymentMethod,
      amount_paid: amountOf(tender.amount_paid),
      change_amount: amountOf(tender.change_amount ?? 0),
      bank_id: Number.isInteger(tender.bank_id) ? (tender.bank_id as number) : null,
      bank_name: typeof tender.bank_name === "string" ? tender.bank_name : null,
    }
  })

/** Refuses a tender that would settle a debt without money behind it. */
export function validateTender(tender: NormalTender): void {
  const { payment_method: method, amount_paid: paid, change_amount: change, bank_id: bank } = tender
  const refuse = (message: string) => {
    throw new BusinessError(message)
  }
  if (!(paid > 0)) refuse("El monto de cada pago debe ser mayor a cero")
  if (!(change >= 0)) refuse("El vuelto no puede ser negativo")
  if (change > paid) refuse("El vuelto no puede exceder el monto entregado")
  if (method === "TRANSFER") {
    if (!bank) refuse("El pago por transferencia requiere un banco receptor")
    if (change !== 0) refuse("El pago por transferencia no admite vuelto")
  } else if (method === "ADVANCE") {
    if (bank) refuse("El pago con anticipo no lleva banco")
    if (change !== 0) refuse("El pago con anticipo no admite vuelto")
  } else if (method !== "CASH") refuse("El método de pago no es válido")
}
