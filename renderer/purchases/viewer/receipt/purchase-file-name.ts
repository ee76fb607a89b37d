import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"

/** "compra_COMP-0318.pdf", in letters that every file system and mail program takes. */
export const buildPurchaseFileName = (
  { purchase_number }: Pick<PurchaseView, "purchase_number">,
  extension: string,
) => `compra_${(purchase_number || "compra").replace(/[^\w-]/g, "_")}.${extension}`
