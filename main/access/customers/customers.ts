import { sql } from "kysely"
import { z } from "zod"
import type { CustomerAdvanceRecord, CustomerRecord } from "../../../common/access/customers.ts"
import { parseAmount } from "../../../common/amounts.ts"
import { invalidInput, notFound } from "../../../common/business-error.ts"
import { MONEY_SOURCE_TYPES } from "../../../common/enumerations.ts"
import { getDataSource } from "../../database/data-source.ts"
import { withIsoMoments } from "../../database/iso-moments.ts"
import type { Customer, Filled } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { getCurrentUser, stampOf } from "../../identity/acting-user.ts"
import { optionalText, parseBody, readId, requiredText } from "../../service-access/rest/request-values.ts"
import { createCustomerAdvance } from "../../treasury/register/customer-advances.ts"

const customerSchema = z.object({
  person_type: z.enum(["INDIVIDUAL", "COMPANY"]).catch("INDIVIDUAL"),
  name: requiredText("El nombre es obligatorio"),
  email: optionalText("El correo"),
  phone: optionalText("El teléfono"),
  doc_number: optionalText("El documento"),
  address: optionalText("La dirección"),
} satisfies Filled<Customer, "balance" | "advance_balance" | "points">)

const serializeCustomer = ({
  created_by_id: _author,
  updated_at: _changed,
  ...customer
}: Customer): CustomerRecord => withIsoMoments(customer)

function found(customer: Customer | undefined): CustomerRecord {
  if (!customer) throw notFound("Cliente no encontrado")
  return serializeCustomer(customer)
}

/** A void leaves the credit as it was, but nobody owes it any more. */
const DEBTS = sql<{ customer_id: number; debt: number }>`(
  select customer_id, sum(credit.balance) as debt
  from sale_credits credit join sale_invoices sale on sale.id = credit.invoice_id
  where credit.balance > 0 and sale.ticket_type = 'SALE' and not sale.is_deleted
  group by customer_id
)`

const withDebts = () =>
  getDataSource()
    .selectFrom("customers")
    .leftJoin(DEBTS.as("debts"), "debts.customer_id", "customers.id")
    .selectAll("customers")
    .select(sql<number>`coalesce(debts.debt, 0)`.as("debt"))

export async function listCustomers(includeArchived = false): Promise<CustomerRecord[]> {
  const customers = await withDebts()
    .$if(!includeArchived, (query) => query.where("is_archived", "=", false))
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  return customers.map(serializeCustomer)
}

export const getCustomer = async (id: number): Promise<CustomerRecord> =>
  found(await withDebts().where("id", "=", id).executeTakeFirst())

export async function createCustomer(body: unknown): Promise<CustomerRecord> {
  const customer = { ...parseBody(customerSchema, body), ...stampOf(getCurrentUser()) }
  return serializeCustomer(
    await inTransaction((tx) =>
      tx.insertInto("customers").values(customer).returningAll().executeTakeFirstOrThrow(),
    ),
  )
}

const changeCustomer = async (id: number, values: Partial<Customer>) =>
  found(
    await getDataSource()
      .updateTable("customers")
      .set({ ...values, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .returningAll()
      .executeTakeFirst(),
  )

/** Writes every field of the schema: what the body leaves out is cleared. */
export const updateCustomer = (id: number, body: unknown) =>
  changeCustomer(id, parseBody(customerSchema, body))

const archiveSchema = z.object({ is_archived: z.boolean("is_archived debe ser booleano") })

/** Archives or restores; balances, points and tickets stay as they are. */
export const setCustomerArchived = (id: number, body: unknown) =>
  changeCustomer(id, parseBody(archiveSchema, body))

const advanceSchema = z.object({
  description: requiredText("La descripción es obligatoria"),
  destination_type: z.enum(MONEY_SOURCE_TYPES, "destination_type inválido"),
})

function validateAdvanceBody(body: Record<string, unknown>) {
  const amount = parseAmount(body.amount, { message: "El monto debe ser mayor a 0" })
  const { description, destination_type: destinationType } = parseBody(advanceSchema, body)
  const destinationId = destinationType === "cash_register" ? null : readId(body.destination_id)
  if (destinationId === undefined) throw invalidInput("destination_id es requerido para banco/billetera")
  return { amount, description, destinationType, destinationId }
}

export async function receiveAdvance(
  customerId: number,
  body: Record<string, unknown>,
): Promise<{ advance: CustomerAdvanceRecord; customer: CustomerRecord }> {
  const { advance, customer } = await createCustomerAdvance({ customerId, ...validateAdvanceBody(body) })
  return { advance: withIsoMoments(advance), customer: serializeCustomer(customer) }
}

export async function listAdvances(customerId: number): Promise<CustomerAdvanceRecord[]> {
  const advances = await getDataSource()
    .selectFrom("customer_advances")
    .selectAll()
    .where("customer_id", "=", customerId)
    .orderBy("created_at", "desc")
    .orderBy("id", "desc")
    .execute()
  return advances.map(withIsoMoments)
}
