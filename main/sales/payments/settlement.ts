import { sql } from "kysely"
import { Decimal, roundMoney } from "../../../common/amounts.ts"
import type { CreditStatus } from "../../../common/enumerations.ts"
import type { SaleSettlement } from "../../../common/sales/settlement.ts"
import type { Tx } from "../../database/data-source.ts"
import { noteLocks } from "../../database/row-locks.ts"
import type { SaleInvoice } from "../../database/tables.ts"
import { standingOf } from "../../treasury/accounts/credit-standing.ts"

type Sale = Pick<SaleInvoice, "id" | "total">

/** The payments of a sale that were not reversed. */
export const standingPayments = (tx: Tx, invoiceId: number) =>
  tx.selectFrom("sale_payments").where("invoice_id", "=", invoiceId).where("is_voided", "=", false)

/** What the sale still owes of its own total; below zero when it was overpaid. */
export async function computeSaleBalance(tx: Tx, sale: Sale): Promise<number> {
  const { paid } = await standingPayments(tx, sale.id)
    .select(sql<number>`coalesce(sum(amount_due), 0)`.as("paid"))
    .executeTakeFirstOrThrow()
  return roundMoney(new Decimal(sale.total).minus(paid))
}

/** Holds the credit of a sale that the caller holds, and answers it if there is one. */
export async function lockCreditOf(tx: Tx, invoiceId: number) {
  const credit = await tx
    .selectFrom("sale_credits")
    .selectAll()
    .where("invoice_id", "=", invoiceId)
    .forNoKeyUpdate()
    .executeTakeFirst()
  if (credit) noteLocks(tx, "sale_credits", [credit.id])
  return credit
}

/** Stores how much of a credit is paid; its balance and status follow. */
export async function writeCredit(
  tx: Tx,
  creditId: number,
  total: number,
  paid: Decimal.Value,
): Promise<{ balance: number; status: CreditStatus }> {
  const standing = standingOf(total, paid)
  await tx
    .updateTable("sale_credits")
    .set({ total_amount: total, ...standing, updated_at: sql<Date>`now()` })
    .where("id", "=", creditId)
    .execute()
  return standing
}

/** Works out what is owed from the payments that stand. From now on its credit describes the whole sale. */
export async function recalcSaleSettlement(
  tx: Tx,
  sale: Sale,
  creditId: number | undefined,
): Promise<SaleSettlement> {
  const balance = Math.max(0, await computeSaleBalance(tx, sale))
  if (creditId === undefined) return { sale_balance: balance, credit_status: null }
  const { status } = await writeCredit(tx, creditId, sale.total, new Decimal(sale.total).minus(balance))
  return { sale_balance: balance, credit_status: status }
}
