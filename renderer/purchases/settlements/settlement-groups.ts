/*
 * Groups purchases by supplier, adds each supplier's document and accounts, and turns a group into
 * the request that is printed. The cards work on the groups, and the request is built from the
 * same group once an amount has been entered.
 */
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import type { PaymentSettlementRequest } from "../../../common/purchasing/settlement.ts"
import type { SupplierPaymentAccount, SupplierView } from "../../../common/purchasing/suppliers.ts"
import { groupBySupplier, type SupplierGroup } from "../group-by-supplier.ts"
import { purchaseBalance } from "../purchase-balances.ts"

/** What one supplier is to be paid, and where. */
export interface SettlementGroup extends SupplierGroup {
  /**
   * Null both for a supplier that isn't in the list and for an empty document.
   */
  supplierDoc: string | null
  accounts: readonly SupplierPaymentAccount[]
}

/** An archived supplier is in no list, and has neither document nor accounts here. */
export function buildSettlementGroups(
  purchases: readonly PurchaseView[],
  suppliers: readonly SupplierView[],
): SettlementGroup[] {
  // Indexed once, so each group finds its supplier without going through the list again.
  const byId = new Map(suppliers.map((supplier) => [supplier.id, supplier]))
  return groupBySupplier(purchases).map((group) => {
    const supplier = byId.get(group.supplierId)
    return {
      ...group,
      supplierDoc: supplier?.doc_number || null,
      accounts: supplier?.payment_accounts ?? [],
    }
  })
}

/**
 * The amount goes in as entered and may differ from balanceTotal, which stays the whole balance.
 * Texts are trimmed, and one of blanks alone becomes null: a detail of "  " is sent as null.
 */
export const settlementRequest = (
  group: SettlementGroup,
  { amount, detail }: { amount: number; detail: string },
  createdBy: string,
): PaymentSettlementRequest => ({
  supplierName: group.supplierName,
  supplierDoc: group.supplierDoc,
  invoices: group.purchases.map((purchase) => ({
    purchaseNumber: purchase.purchase_number,
    total: purchase.total,
    balance: purchaseBalance(purchase),
  })),
  balanceTotal: group.balance,
  amount,
  accounts: group.accounts.map((account) => ({
    entityName: account.entity_name,
    accountType: account.account_type,
    accountNumber: account.account_number,
    documentType: account.document_type,
    documentNumber: account.document_number,
    agreementNumber: account.agreement_number,
  })),
  detail: detail.trim() || null,
  createdBy: createdBy.trim() || null,
})
