import { sql } from "kysely"
import { roundMoney, sum } from "../../../../common/amounts.ts"
import { BusinessError } from "../../../../common/business-error.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { Tx } from "../../../database/data-source.ts"
import { lockRows } from "../../../database/row-locks.ts"
import type { CarrierCredit, PurchaseCredit } from "../../../database/tables.ts"

// A purchase owes its total to the supplier and its freight to the carrier, each in a credit of its own.

/** For purchases that the caller has locked: none of them can gain or lose a credit meanwhile. */
export async function lockCreditsOf<Table extends "purchase_credits" | "carrier_credits">(
  tx: Tx,
  table: Table,
  purchaseIds: readonly number[],
) {
  const rows = await tx
    .selectFrom(table as "purchase_credits")
    .select("id")
    .where("purchase_id", "=", sql<number>`any(${purchaseIds}::integer[])`)
    .execute()
  return lockRows(
    tx,
    table,
    rows.map((row) => row.id),
  )
}

export async function lockBothCredits(tx: Tx, purchaseId: number) {
  const [credit] = await lockCreditsOf(tx, "purchase_credits", [purchaseId])
  const [freightCredit] = await lockCreditsOf(tx, "carrier_credits", [purchaseId])
  return { credit, freightCredit }
}

/** Refuses a refund that was agreed to before somebody paid more: the books would take back money that nobody saw. */
export function assertStillPaid(
  seen: number | null | undefined,
  { credit, freightCredit }: Awaited<ReturnType<typeof lockBothCredits>>,
): void {
  const paid = sum([credit?.paid_amount ?? 0, freightCredit?.paid_amount ?? 0]).toNumber()
  if (typeof seen === "number" && roundMoney(seen) !== paid) {
    throw new BusinessError(
      `Los abonos de la compra cambiaron: ya suman ${formatCurrency(paid)}. Revisa el reembolso y confirma de nuevo.`,
    )
  }
}

export const changeSupplierCredit = (tx: Tx, id: number, values: Partial<PurchaseCredit>) =>
  tx
    .updateTable("purchase_credits")
    .set({ ...values, updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .execute()

export const changeFreightCredit = (tx: Tx, id: number, values: Partial<CarrierCredit>) =>
  tx
    .updateTable("carrier_credits")
    .set({ ...values, updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .execute()

export interface Freight {
  carrier_id: number | null
  transport_cost: number
}

/** Only a freight that costs something is owed. */
export async function openFreightCredit(
  tx: Tx,
  purchase_id: number,
  { carrier_id, transport_cost }: Freight,
) {
  if (carrier_id === null || transport_cost === 0) return
  await tx
    .insertInto("carrier_credits")
    .values({ carrier_id, purchase_id, total: transport_cost, balance: transport_cost })
    .execute()
}
