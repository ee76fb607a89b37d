import type { Selectable } from "kysely"
import { notFound } from "../../../common/business-error.ts"
import type { Tx } from "../data-source.ts"
import { lockRow } from "../row-locks.ts"
import type { CustomerTable } from "../tables.ts"

/** The customer as it stands, held until the transaction ends. */
export async function lockCustomer(tx: Tx, customerId: number): Promise<Selectable<CustomerTable>> {
  const customer = await lockRow(tx, "customers", customerId)
  if (!customer) throw notFound("Cliente no encontrado")
  return customer
}
