import { Decimal, roundMoney } from "../../../../common/amounts.ts"
import { BusinessError } from "../../../../common/business-error.ts"
import type { Tx } from "../../../database/data-source.ts"
import type { CarrierCredit, Purchase, PurchaseCredit } from "../../../database/tables.ts"
import { standingOf } from "../../../treasury/accounts/credit-standing.ts"
import { lockNamedAccounts, type NamedAccount } from "../../../treasury/register/payment-sources.ts"
import { refund } from "../money-moves.ts"
import { changeSupplierDebt } from "../suppliers.ts"
import { changeFreightCredit, changeSupplierCredit, type Freight, openFreightCredit } from "./credits.ts"

// An edit brings the two debts of a purchase into line with its new amounts.

interface SupplierSide {
  credit: PurchaseCredit | undefined
  /** Undefined where the edit leaves the lines alone. */
  total: number | undefined
  refundTo: NamedAccount | undefined
}

interface FreightSide extends Freight {
  credit: CarrierCredit | undefined
  /** Whether any were made, also if an earlier edit has refunded them all. */
  hasPayments: boolean
  refundTo: NamedAccount | undefined
}

export async function recomputeCredits(
  tx: Tx,
  purchase: Purchase,
  supplier: SupplierSide,
  freight: FreightSide,
) {
  await refundExcess(tx, purchase, supplier, freight)
  await updateCarrierCreditOnEdit(tx, purchase.id, freight)
  const { credit, total } = supplier
  if (!credit || total === undefined) return
  const standing = standingOf(total, credit.paid_amount)
  await changeSupplierCredit(tx, credit.id, { total_amount: total, ...standing })
  await changeSupplierDebt(tx, purchase.supplier_id, new Decimal(standing.balance).minus(credit.balance))
}

const excessOf = (credit: { paid_amount: number } | undefined, owed: number | undefined): number =>
  credit && owed !== undefined ? roundMoney(new Decimal(credit.paid_amount).minus(owed)) : 0

/** What was paid beyond what is now owed goes back. A destination is looked at only on a side that was overpaid. */
async function refundExcess(tx: Tx, purchase: Purchase, supplier: SupplierSide, freight: FreightSide) {
  const heading = `Reembolso por edición de compra ${purchase.purchase_number}`
  const overpaid = [
    {
      side: "proveedor",
      is_freight: false,
      to: supplier.refundTo,
      amount: excessOf(supplier.credit, supplier.total),
      description: heading,
    },
    {
      side: "flete",
      is_freight: true,
      to: freight.refundTo,
      amount: excessOf(freight.credit, freight.transport_cost),
      description: `${heading} — flete`,
    },
  ].filter(({ amount }) => amount > 0)
  const findAccount = await lockNamedAccounts(
    tx,
    overpaid.flatMap(({ to }) => to ?? []),
  )
  for (const { side, to, ...entry } of overpaid) {
    if (!to) throw new BusinessError(`Debe seleccionarse la caja destino para el reembolso del ${side}`)
    await refund(tx, findAccount, to, [{ ...entry, purchase_id: purchase.id }])
  }
}

async function updateCarrierCreditOnEdit(tx: Tx, purchaseId: number, freight: FreightSide): Promise<void> {
  const { credit, carrier_id, transport_cost: total } = freight
  if (!credit) return openFreightCredit(tx, purchaseId, freight)
  // Its payments would be deleted with it.
  if (total === 0 && !freight.hasPayments) {
    await tx.deleteFrom("carrier_credits").where("id", "=", credit.id).execute()
    return
  }
  // The same freight stands as it stood: it may have been closed a cent short.
  const standing = total === credit.total ? {} : standingOf(total, credit.paid_amount)
  await changeFreightCredit(tx, credit.id, {
    carrier_id: carrier_id ?? credit.carrier_id,
    total,
    ...standing,
  })
}
