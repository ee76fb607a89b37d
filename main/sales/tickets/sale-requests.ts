/*
 * Turns the raw bodies of sale requests into typed records, one schema for each kind of request.
 * The schemas build on each other: an edit extends a cart, and a void extends a correction, so a
 * change to the base reaches both. A body that doesn't fit is refused with status 422 and the
 * Spanish text beside the failing field. The keys of a cart line also serve as column names when
 * orders are written, so a field added there needs a column.
 */
import { z } from "zod"
import { roundQuantity } from "../../../common/amounts.ts"
import type { TicketEditRequest } from "../../../common/sales/edits.ts"
import type { OrderCreateRequest } from "../../../common/sales/orders.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import type { CreditPaymentRequest } from "../../../common/sales/settlement.ts"
import type { Tender } from "../../../common/sales/tender.ts"
import type { Filled, SaleInvoiceLine } from "../../database/tables.ts"
import {
  flagField,
  operationIdField,
  parseBody,
  textAsSent,
} from "../../service-access/rest/request-values.ts"
import type { FrozenUnits } from "../stock/stock-units.ts"

// What tills send, read into the records of the services. What a till computed is stored as sent.

/** A till shows a malformed request like any other refusal of a sale. */
const parse = <Schema extends z.ZodType>(schema: Schema, body: unknown) =>
  parseBody(schema, body, { status: 422 })

/**
 * A number sent as text is refused, not converted.
 */
const figure = z.number("El pedido tiene un valor que no es un número")
/**
 * Zero is allowed, so goods can be given away or have no known cost.
 */
const price = figure.nonnegative("El pedido tiene un precio o un costo menor que cero")
export const EMPTY_ORDER = "El pedido no tiene productos"

/** A line of a cart, by the columns that keep it. */
export const lineFields = {
  item_id: z.int32("Cada línea del pedido necesita un producto"),
  name: z.string("Cada línea del pedido necesita un nombre"),
  cost: price,
  price,
  quantity: figure.refine(
    (quantity) => roundQuantity(quantity) > 0,
    "La cantidad de cada producto debe ser mayor a cero",
  ),
  total: price,
  profit: figure,
  margin: figure,
  price_mode: z.enum(["fixed", "manual"], "El modo de precio no es válido"),
  price_position: z.int32("El nivel de precio no es válido").nullish(),
  note: textAsSent("La nota de un producto"),
} satisfies Filled<SaleInvoiceLine, "invoice_id" | keyof FrozenUnits>

/**
 * This list may be empty; the cart adds the lower limit itself. A line's quantity is judged after
 * rounding, so a tiny amount that rounds to 0 is refused although it was above zero as sent.
 */
const items = z.array(z.object(lineFields, "Cada línea del pedido necesita un producto"), EMPTY_ORDER)
const cart = z.object({
  items: items.min(1, EMPTY_ORDER),
  total: price,
  cost: price,
  profit: figure,
  margin: figure,
  customer_id: z.int32("El cliente seleccionado no es válido").nullish(),
  customer_name: textAsSent("El nombre del cliente"),
  client_operation_id: operationIdField,
})

export const parseCart = (body: unknown): OrderCreateRequest => parse(cart, body)

/**
 * One text answers a wrong type, id or name of an account alike.
 */
const NO_ACCOUNT = "Cuenta no encontrada"
const correctionSource = z
  .object(
    {
      type: z.enum(["cash_register", "bank", "wallet"], NO_ACCOUNT),
      id: z.int32(NO_ACCOUNT),
      name: z.string(NO_ACCOUNT),
    },
    NO_ACCOUNT,
  )
  .nullish()
/**
 * The ticket as the till saw it, told apart by its type: an order needs its revision, a sale its
 * credit and debit amounts. A missing or different type refuses the request, while leaving out the
 * whole record does not.
 */
const editedState = z.discriminatedUnion("ticket_type", [
  z.object({ ticket_type: z.literal("ORDER"), revision: z.string() }),
  z.object({ ticket_type: z.literal("SALE"), credit_amount: figure, debit_amount: figure }),
])
/**
 * A negative, fractional or non-numeric value becomes undefined instead of refusing the request: a
 * bad waiting time must not stop a sale.
 */
const waitedField = z.int().min(0).optional().catch(undefined)
/**
 * Replaces the cart's list with the one that has no lower limit, so an edit may arrive with no
 * lines, where a new order may not.
 */
const edit = cart.extend({
  items,
  made_for: editedState.nullish(),
  override_margin: flagField,
  override_stock: flagField,
  credit_correction_source: correctionSource,
  debit_correction_source: correctionSource,
  waited_ms: waitedField,
})

export const parseEdit = (body: unknown): TicketEditRequest => parse(edit, body)

/**
 * Unlike a price, this accepts values below zero; only the type is checked here.
 */
const amount = z.number("El monto enviado no es un número")
/**
 * A credit amount left out or sent as null becomes 0. An empty due date becomes null before the
 * date check, which would refuse it.
 */
const payment = z.object({
  invoice_id: z.int32("Factura no encontrada"),
  amount_due: amount,
  is_credit: flagField,
  credit_amount: amount.nullish().transform((value) => value ?? 0),
  due_date: z
    .preprocess((day) => day || null, z.iso.date("La fecha de vencimiento no es válida").nullable())
    .optional(),
  client_operation_id: operationIdField,
  override_margin: flagField,
  override_stock: flagField,
  waited_ms: waitedField,
})

/** Older tills send their one tender in the request itself instead of a list. */
export function parsePayment(body: Record<string, unknown>): PaymentProcessRequest {
  // The body itself becomes the only tender if it names a method and its amount is above 0; an
  // amount of "5000" passes this test but stays text in the tender. Without either, the list is
  // empty.
  const single = body.payment_method && Number(body.amount_paid) > 0 ? [body] : []
  // As sent: the collection reads and checks them.
  const payments = (Array.isArray(body.payments) ? body.payments : single) as Tender[]
  // The schema doesn't know the tenders and drops unknown fields, so they are put back after
  // parsing.
  return { ...parse(payment, body), payments }
}

export const NO_OPEN_CREDIT = "No se encontró un crédito pendiente para esta factura."
const instalment = z.object({
  invoice_id: z.int32(NO_OPEN_CREDIT),
  amount,
  payment_method: z.enum(["CASH", "TRANSFER"], "Un abono se paga en efectivo o por transferencia"),
  bank_id: z.int32(NO_ACCOUNT).nullish(),
  bank_name: textAsSent("El nombre del banco"),
  client_operation_id: operationIdField,
})

export const parseInstalment = (body: unknown): CreditPaymentRequest => parse(instalment, body)

/**
 * Shared by reversals, top-ups and voids.
 */
const correction = z.object({ reason: textAsSent("El motivo"), client_operation_id: operationIdField })

/** The key and the reason that come with a reversal or a top-up. */
export const parseCorrection = (body: unknown) => parse(correction, body)

/** Earlier tills don't say as what the ticket was shown. */
const voiding = correction.extend({
  ticket_type: z.enum(["ORDER", "SALE"], "El tipo de ticket no es válido").nullish(),
})

/**
 * A missing type passes, but one that is neither ORDER nor SALE is refused.
 */
export const parseVoid = (body: unknown) => parse(voiding, body)
