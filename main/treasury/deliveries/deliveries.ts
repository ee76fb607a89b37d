/*
 * Creates deliveries and voids them, moving the courier's fee through the cash register when it is
 * paid from there. Creation checks the body, then in one money transaction checks company and
 * sale, charges the register and stores the delivery with the id of the log row. Voiding follows
 * that id back to the register that paid. Company name and receipt number are copied into the
 * delivery, so later changes to either do not alter it.
 */
import { sql } from "kysely"
import { z } from "zod"
import { BusinessError, notFound } from "../../../common/business-error.ts"
import {
  DELIVERY_PAYMENT_METHODS,
  type DeliveryView,
  MAX_ADDRESS,
  MAX_NAME,
  MAX_NOTES,
} from "../../../common/treasury/deliveries.ts"
import type { Tx } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import { lockRow } from "../../database/row-locks.ts"
import type { Delivery, Filled } from "../../database/tables.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import {
  amountField,
  optionalText,
  parseBody,
  requiredText,
} from "../../service-access/rest/request-values.ts"
import { moveCash } from "../register/cash-register.ts"
import { lockPaymentSource } from "../register/payment-sources.ts"
import { inMoneyTransaction } from "../register/register-updates.ts"
import { RECEIPT_NUMBER } from "./delivery-reads.ts"

/**
 * Takes whole positive 32-bit numbers only: 0 and the string "3" are both refused with the message
 * given.
 */
const idField = (message: string) => z.int32(message).positive(message)

// Two steps, so that whatever is missing is told before whatever is too long.
const requiredSchema = z.object({
  delivery_company_id: idField("La empresa de domicilios es obligatoria."),
  amount: amountField("El monto debe ser un número mayor o igual a 0.", { zeroAllowed: true }),
  payment_method: z.enum(DELIVERY_PAYMENT_METHODS, "El método de pago no es válido."),
  destination_address: requiredText("La dirección de destino es obligatoria."),
  recipient_name: requiredText("El nombre de quien recibe es obligatorio."),
})
/**
 * Recipient and address appear again with their limits. Being spread last in createDelivery, these
 * trimmed values are the ones stored.
 */
const boundsSchema = z.object({
  recipient_name: z
    .string()
    .trim()
    .max(MAX_NAME, `El nombre de quien recibe no puede superar ${MAX_NAME} caracteres.`),
  destination_address: z
    .string()
    .trim()
    .max(MAX_ADDRESS, `La dirección de destino no puede superar ${MAX_ADDRESS} caracteres.`),
  notes: optionalText("La nota").refine(
    (notes) => !notes || notes.length <= MAX_NOTES,
    `Las notas no pueden superar ${MAX_NOTES} caracteres.`,
  ),
  invoice_id: idField("La factura asociada no es válida.").nullable().default(null),
})

export async function createDelivery(body: unknown): Promise<DeliveryView> {
  // The schemas drop keys they do not name, so the spread into the insert further down cannot
  // carry columns picked by the client.
  const asked = {
    ...parseBody(requiredSchema, body),
    ...parseBody(boundsSchema, body),
  } satisfies Filled<Delivery, "delivery_company_name" | "ticket_number" | "cash_register_log_id">
  const delivery = await inMoneyTransaction(async (tx) => {
    // An archived company is treated like one that does not exist. Its name is read here for the
    // delivery and for the register's log.
    const company = await tx
      .selectFrom("delivery_companies")
      .select("name")
      .where("id", "=", asked.delivery_company_id)
      .where("is_archived", "=", false)
      .executeTakeFirst()
    if (!company) throw new BusinessError("La empresa de domicilios no existe.")
    // Checked before any money moves, although a later failure would roll the charge back as well.
    const ticket_number = await resolveTicketNumber(tx, asked.invoice_id)
    // The log id is kept so that a void can find the payment. It stays null for payment on
    // delivery, and then there is nothing to give back.
    const cash_register_log_id =
      asked.payment_method === "cash_register"
        ? await chargeCashRegister(tx, asked.amount, company.name, asked.invoice_id)
        : null
    return tx
      .insertInto("deliveries")
      .values({
        ...asked,
        ticket_number,
        delivery_company_name: company.name,
        cash_register_log_id,
        ...stampOf(getCurrentUser()),
      })
      .returningAll()
      .executeTakeFirstOrThrow()
  })
  return withIsoMoments(delivery)
}

async function resolveTicketNumber(tx: Tx, invoiceId: number | null): Promise<string | null> {
  // A delivery need not belong to a sale.
  if (invoiceId === null) return null
  const sale = await tx
    .selectFrom("sale_invoices as sale")
    .select(RECEIPT_NUMBER.as("ticket_number"))
    .where("id", "=", invoiceId)
    .executeTakeFirst()
  if (!sale) throw new BusinessError("La venta asociada no existe.")
  return sale.ticket_number
}

/** Pays the courier out of the acting user's register and answers the id of the log's row. */
async function chargeCashRegister(tx: Tx, amount: number, companyName: string, invoiceId: number | null) {
  // The register is locked before its balance is compared; otherwise two payments could each find
  // enough for themselves and together overdraw it. A balance of 500 covers a fee of 500 but not
  // one of 500.01.
  const register = await lockPaymentSource(tx, "cash_register")
  if (!register || register.balance < amount) throw new BusinessError("Saldo insuficiente en la caja.")
  const description = `Domicilio: ${companyName}`
  // One movement goes in, so the first id returned is that of its log row.
  const [logId] = await moveCash(tx, register.id, [
    {
      movementType: "DELIVERY_PAYMENT",
      direction: "OUT",
      amount,
      affectsBalance: true,
      invoiceId,
      description,
    },
  ])
  return logId
}

/** Voids the delivery, once and for good. */
export async function archiveDelivery(id: number): Promise<{ archived: true }> {
  return inMoneyTransaction(async (tx) => {
    // The lock makes a second void wait for the first. It then reads is_archived as true and is
    // refused, so the fee goes back once.
    const delivery = await lockRow(tx, "deliveries", id)
    if (!delivery) throw notFound("Domicilio no encontrado.")
    if (delivery.is_archived) throw new BusinessError("Este domicilio ya fue archivado.")
    await reverseCashRegisterCharge(tx, delivery)
    // The time set here is also the day of the refund: COURIERS_PAID subtracts an archived
    // delivery on its updated_at and leaves the payment on its created_at.
    await tx
      .updateTable("deliveries")
      .set({ is_archived: true, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .execute()
    return { archived: true }
  })
}

/** Back into the register that paid, whoever voids. */
async function reverseCashRegisterCharge(tx: Tx, delivery: Delivery): Promise<void> {
  const logId = delivery.cash_register_log_id
  // Without a log id no query is made and the result is falsy, which covers deliveries paid at the
  // door.
  const charge =
    logId && (await tx.selectFrom("cash_register_log").selectAll().where("id", "=", logId).executeTakeFirst())
  if (!charge) return
  // Register and amount are taken from the logged payment and not from the acting user. If Luis
  // paid 500 and Ana voids, the 500 goes back to Luis.
  await moveCash(tx, charge.cash_register_id, [
    {
      movementType: "VOID_DELIVERY_PAYMENT",
      direction: "IN",
      amount: charge.amount,
      affectsBalance: true,
      invoiceId: delivery.invoice_id,
      description: `Anulación domicilio: ${delivery.delivery_company_name}`,
    },
  ])
}
