/*
 * Archives a purchase in one transaction: it claims the operation's key, locks the purchase and
 * its credits, works out what to give back, then reverses goods, money and debts before marking
 * the row deleted. The refund entries come from the recorded payments but are capped at what the
 * credits show as paid, so they must be built before the credits are closed. Locks are taken in
 * the order purchase, credits, products, account; another order could deadlock with an operation
 * that runs at the same time.
 */
import { sql } from "kysely"
import { z } from "zod"
import { Decimal } from "../../../../common/amounts.ts"
import { BusinessError } from "../../../../common/business-error.ts"
import type { Tx } from "../../../database/data-source.ts"
import { lockRow } from "../../../database/row-locks.ts"
import type { Purchase } from "../../../database/tables.ts"
import { attachIdempotencyResult, claimIdempotencyKey } from "../../../service-access/idempotency.ts"
import { parseBody } from "../../../service-access/rest/request-values.ts"
import { lockNamedAccounts } from "../../../treasury/register/payment-sources.ts"
import { inMoneyTransaction } from "../../../treasury/register/register-updates.ts"
import { lockFamilies } from "../../products/product-family.ts"
import { type RefundEntry, refund } from "../money-moves.ts"
import { changeSupplierDebt } from "../suppliers.ts"
import { recalculateProductCosts } from "./cost-engine.ts"
import { replayReceipts } from "./cost-replay.ts"
import { assertStillPaid, changeFreightCredit, changeSupplierCredit, lockBothCredits } from "./credits.ts"
import { productIdsOf, readLines } from "./lines.ts"
import { assertMayForce, namedAccount, reversalFields } from "./requests.ts"
import { moveStock } from "./stock.ts"
import { PURCHASE_NOT_FOUND, readFreightPayments, readSupplierPayments } from "./views.ts"

const archiveSchema = z.object(reversalFields)

const CLOSED = { balance: 0, status: "PAID" } as const

/** Takes a purchase out of the books for good: its goods leave stock, what was paid comes back, nothing is owed. */
export function archivePurchase(id: number, body: unknown): Promise<void> {
  const request = parseBody(archiveSchema, body, { status: 422 })
  return inMoneyTransaction(async (tx) => {
    const claim = await claimIdempotencyKey(tx, request.client_operation_id, "PURCHASE_ARCHIVE")
    const purchase = await lockRow(tx, "purchases", id)
    if (!purchase) throw new BusinessError(PURCHASE_NOT_FOUND)
    if (purchase.is_deleted) throw new BusinessError("Esta compra ya fue archivada")
    const credits = await lockBothCredits(tx, id)
    assertStillPaid(request.seen_paid, credits)
    const entries = await buildRefundEntries(tx, purchase, credits)
    // A purchase with nothing paid gives no entries and can be archived without naming an account.
    const destination = entries.length > 0 ? requireDestination(request) : undefined
    assertMayForce(request.force_stock_adjustment)

    // Goods that were never received are not in stock, so only a received purchase has units to
    // take out and costs to work out again.
    if (purchase.status === "RECEIVED") await returnGoods(tx, purchase, request.force_stock_adjustment)
    if (destination) await refund(tx, await lockNamedAccounts(tx, [destination]), destination, entries)
    const { credit, freightCredit } = credits
    if (freightCredit) await changeFreightCredit(tx, freightCredit.id, CLOSED)
    if (credit) {
      await changeSupplierCredit(tx, credit.id, CLOSED)
      // Uses the balance read when the credits were locked, not the 0 just written: of 500 owed
      // with 300 paid, the debt falls by 200. A negative balance leaves the debt as it is.
      await changeSupplierDebt(tx, purchase.supplier_id, -Math.max(0, credit.balance))
    }
    await tx
      .updateTable("purchases")
      .set({ is_deleted: true, updated_at: sql<Date>`now()` })
      .where("id", "=", id)
      .execute()
    await attachIdempotencyResult(tx, claim, { type: "purchase", id }, { purchaseId: id })
  })
}

function requireDestination({
  refund_source_type: type,
  refund_source_id: id,
}: z.output<typeof archiveSchema>) {
  if (!type) throw new BusinessError("Debe seleccionarse el tipo de caja destino para el reembolso")
  const destination = namedAccount(type, id)
  if (!destination) throw new BusinessError("Debe seleccionarse la caja destino para el reembolso")
  return destination
}

/** The supplier's payments, then the carrier's. */
async function buildRefundEntries(
  tx: Tx,
  { id, purchase_number }: Purchase,
  { credit, freightCredit }: Awaited<ReturnType<typeof lockBothCredits>>,
): Promise<RefundEntry[]> {
  const entry = (amount: number, payment: string, is_freight = false) => ({
    purchase_id: id,
    is_freight,
    amount,
    description: `Reembolso por archivado de compra ${purchase_number} - Abono ${payment}`,
  })
  const toSupplier = (await readSupplierPayments(tx, id)).map((row) => entry(row.amount, row.payment_number))
  const freightPayments = freightCredit ? await readFreightPayments(tx, freightCredit.id) : []
  const toCarrier = freightPayments.map((row) => entry(row.amount, `a transportista CP-${row.id}`, true))
  // Each side is capped on its own, so what stands paid to the carrier never makes up for the
  // supplier's payments, or the reverse.
  return [...upTo(credit?.paid_amount, toSupplier), ...upTo(freightCredit?.paid_amount, toCarrier)]
}

/** An edit may have refunded part of the payments, whose rows keep their amounts: only what stands paid comes back. */
function upTo(paid: number | undefined, entries: RefundEntry[]): RefundEntry[] {
  // Payments are taken in order until the paid amount is used up: with 350 paid, entries of 300
  // and 200 become 300 and 50, and a third is dropped. Without a credit there is no cap, and each
  // comes back in full.
  let left = new Decimal(paid ?? Number.POSITIVE_INFINITY)
  return entries.flatMap((entry) => {
    const amount = Decimal.min(entry.amount, left).toNumber()
    left = left.minus(amount)
    return amount > 0 ? { ...entry, amount } : []
  })
}

async function returnGoods(tx: Tx, purchase: Purchase, force: boolean | undefined): Promise<void> {
  const lines = await readLines(tx, [purchase.id])
  const ids = productIdsOf(lines)
  // Locked before the stock moves, because the replay works from these same rows and the new costs
  // are then written from what it returns.
  const products = await lockFamilies(tx, ids)
  await moveStock(tx, purchase, "PURCHASE_ARCHIVE", { from: lines, to: [], force })
  // The stored row is not marked as deleted yet, since archivePurchase does that further on, so
  // the replay is handed a copy that already says so.
  const weighings = await replayReceipts(tx, products, ids, { ...purchase, is_deleted: true })
  await recalculateProductCosts(tx, weighings, { eventType: "ARCHIVE", purchaseId: purchase.id })
}
