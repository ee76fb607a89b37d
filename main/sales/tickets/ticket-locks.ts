import { BusinessError } from "../../../common/business-error.ts"
import type { TicketType } from "../../../common/enumerations.ts"
import { TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import { getDataSource, type Tx } from "../../database/data-source.ts"
import { lockRow, lockRows } from "../../database/row-locks.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import { requireRight } from "../../identity/rights.ts"

export const TICKET_NOT_FOUND = "No se encontró el ticket especificado"

/** Who sees everybody's sales is who takes money: the screens call it charging orders. */
export const CHARGES_ORDERS = "canViewAllSales"

/**
 * As what a ticket is corrected: as what the request was made for, else as what it is just now. An order can be
 * collected the next moment, so whoever changes it asks again. Nobody has paid for an order yet; to correct a sale
 * moves its money.
 */
export async function admitCorrection(invoiceId: number, madeFor?: TicketType | null): Promise<TicketType> {
  const type = madeFor ?? (await readTicketType(invoiceId))
  if (type !== "ORDER") await requireRight(CHARGES_ORDERS)
  return type
}

async function readTicketType(invoiceId: number): Promise<TicketType> {
  const ticket = await getDataSource()
    .selectFrom("sale_invoices")
    .select("ticket_type")
    .where("id", "=", invoiceId)
    .executeTakeFirst()
  if (!ticket) throw new BusinessError(TICKET_NOT_FOUND)
  return ticket.ticket_type
}

interface Refusals {
  missing?: string
  otherType: string
  voided: string
}

/** Holds a ticket of the given type that is not voided; each operation refuses any other in its own words. */
export async function lockLiveTicket(
  tx: Tx,
  invoiceId: number,
  type: TicketType,
  { missing = TICKET_NOT_FOUND, otherType, voided }: Refusals,
): Promise<SaleInvoice> {
  const ticket = await lockRow(tx, "sale_invoices", invoiceId)
  if (!ticket) throw new BusinessError(missing)
  if (ticket.ticket_type !== type) throw new BusinessError(otherType, { code: TICKET_CHANGED })
  if (ticket.is_deleted) throw new BusinessError(voided)
  return ticket
}

/** Holds the customers whose advance or points an operation may change. */
export async function lockCustomers(tx: Tx, customerIds: (number | null)[]): Promise<void> {
  await lockRows(
    tx,
    "customers",
    customerIds.filter((id) => id !== null),
  )
}
