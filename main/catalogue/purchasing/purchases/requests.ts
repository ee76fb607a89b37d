/*
 * Turns what a client sends about a purchase into values that can be stored or looked up. The
 * schemas settle the shape of single fields and replace blanks with null or 0. parseInvoiceDate
 * and parseFreight come after them, with the rules that compare fields or need a message of their
 * own. The last two functions decide which account a refund names and who may force a stock
 * correction.
 */
import { z } from "zod"
import { readAmount, roundMoney, roundToDecimals } from "../../../../common/amounts.ts"
import { BusinessError } from "../../../../common/business-error.ts"
import { MONEY_SOURCE_TYPES, type MoneySourceType } from "../../../../common/enumerations.ts"
import { MAX_INVOICE_NUMBER } from "../../../../common/purchasing/purchase-requests.ts"
import type { Filled, PurchaseLine } from "../../../database/tables.ts"
import { getCurrentUser, isPrivilegedUser } from "../../../identity/acting-user.ts"
import {
  flagField,
  numberField,
  operationIdField,
  optionalText,
  readId,
  readMoment,
  referenceField,
} from "../../../service-access/rest/request-values.ts"
import type { NamedAccount } from "../../../treasury/register/payment-sources.ts"

// What the requests that record, edit and archive a purchase have in common.

const UNREADABLE = "Payload inválido"

const figure = numberField(UNREADABLE)
/**
 * An absent field and an empty string both end as null, so a blank can still be told from a 0 that
 * was sent.
 */
const orNull = z.preprocess((value) => (value === "" ? null : value), figure.nullable()).default(null)
const notNegative = orNull.transform((value) => value ?? 0).refine((value) => value >= 0, UNREADABLE)
/**
 * Rounding comes after the sign check, so -0.001 is refused and not rounded to 0.
 */
const money = notNegative.transform(roundMoney)

/** What no row can have becomes 0, which none has, and so is simply not found. */
export const soughtId = z.preprocess((value) => readId(value) ?? 0, z.number()).default(0)

export const lineSchema = z.object({
  product_id: soughtId,
  name: optionalText("El nombre"),
  packaging_id: referenceField(UNREADABLE),
  packaging_name: optionalText("El empaque"),
  packaging_value: orNull,
  packaging_qty: notNegative,
  unit_qty: notNegative,
  unit_price: notNegative,
  packaging_price: notNegative,
  iva_rate: notNegative.refine((rate) => rate <= 100, UNREADABLE),
  subtotal: money,
  iva_amount: money,
  total: money,
} satisfies Filled<PurchaseLine, "purchase_id" | "supplier_id">)

export type SentLine = z.output<typeof lineSchema>

/**
 * In carrier_id, 0 or less means no carrier and becomes null. A positive number that is no usable
 * id becomes 0 instead, so that it is looked for and not found rather than taken as no carrier.
 */
export const headingFields = {
  invoice_date: z.unknown().optional(),
  invoice_number: optionalText("El número de factura").refine(
    (text) => !text || text.length <= MAX_INVOICE_NUMBER,
    `El número de factura no puede superar ${MAX_INVOICE_NUMBER} caracteres.`,
  ),
  carrier_id: orNull.transform((id) => (id !== null && id > 0 ? (readId(id) ?? 0) : null)),
  transport_cost: orNull,
  total_kilos: orNull,
  client_operation_id: operationIdField,
}

/** Undefined where none was sent. */
export function parseInvoiceDate(sent: unknown): Date | undefined {
  const moment = readMoment(sent)
  // Null and an empty string raise nothing here, while text such as "pronto" is refused.
  if (sent && !moment) throw new BusinessError("Fecha de factura inválida")
  return moment
}

interface SentFreight {
  carrier_id: number | null
  transport_cost: number | null
  total_kilos: number | null
}

/** The columns of the freight, rounded as they are stored before they are held against anything. */
export function parseFreight({ carrier_id, transport_cost: cost, total_kilos: kilos }: SentFreight) {
  // A blank cost counts as 0 and so needs no carrier.
  const transport_cost = readAmount(cost ?? 0, { zeroAllowed: true })
  if (transport_cost === undefined) throw new BusinessError("El costo de transporte no puede ser negativo")
  if (kilos !== null && kilos < 0) throw new BusinessError("El peso total no puede ser negativo")
  if (transport_cost > 0 && carrier_id === null) {
    throw new BusinessError("Debe seleccionarse un transportista para registrar costo de flete")
  }
  // Blank kilos stay null and are not turned into 0; 1.23456 is kept as 1.235.
  return { carrier_id, transport_cost, total_kilos: kilos === null ? null : roundToDecimals(kilos, 3) }
}

/** Looked at only where something must be refunded. */
export const refundTypeField = z.enum(MONEY_SOURCE_TYPES).nullable().default(null).catch(null)

export const reversalFields = {
  seen_paid: figure.nullish(),
  refund_source_type: refundTypeField,
  refund_source_id: soughtId,
  force_stock_adjustment: flagField,
  client_operation_id: operationIdField,
}

/** Undefined where none is named. A register needs no id: one that was never used is listed with 0. */
export const namedAccount = (type: MoneySourceType | null, id: number): NamedAccount | undefined =>
  type && (id > 0 || type === "cash_register") ? { type, id } : undefined

/**
 * The user is looked at only when force is set, so a request without it passes whoever sends it.
 */
export function assertMayForce(force: boolean | undefined): void {
  if (force && !isPrivilegedUser(getCurrentUser())) {
    throw new BusinessError("Solo un usuario administrador puede forzar el ajuste de inventario.")
  }
}
