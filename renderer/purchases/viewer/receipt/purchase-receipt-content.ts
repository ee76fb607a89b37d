/*
 * Turns a stored purchase into the finished texts of its receipt, used by both the screen and the
 * PDF so that the two can't differ in wording or rounding. It only formats and picks fallbacks.
 */
import { format } from "../../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import { describePackaging } from "../../../../common/purchasing/lines.ts"
import type { PurchaseLineView, PurchaseView } from "../../../../common/purchasing/purchases.ts"
import type { ReceiptCompanyInfo } from "../../../shell/documents/company-info.ts"

export interface PurchaseReceiptSource {
  purchase: PurchaseView
  /**
   * Null, like an empty name, leads to "Sin nombre de empresa" as the heading.
   */
  companyInfo: ReceiptCompanyInfo | null
}

/**
 * The order is a contract: the screen's cells and the PDF's cells, widths and alignments are
 * matched to these four heads by position.
 */
export const COLUMN_HEADS = ["Producto", "Cant.", "Precio", "Total"] as const

/** "IVA 19% — $ 1.900"; none on a line without IVA. */
export const getLineIvaLabel = ({
  iva_rate,
  iva_amount,
}: Pick<PurchaseLineView, "iva_rate" | "iva_amount">) =>
  Number(iva_rate) > 0 ? `IVA ${Number(iva_rate)}% — ${formatCurrency(iva_amount)}` : undefined

/** The texts that the receipt and its PDF document have in common. Nothing is computed: a document tells what is stored. */
export const purchaseReceiptContent = ({ purchase, companyInfo }: PurchaseReceiptSource) => ({
  companyName: companyInfo?.name || "Sin nombre de empresa",
  date: format(purchase.created_at),
  lines: purchase.lines.map((line) => ({
    id: line.id,
    name: line.name,
    iva: getLineIvaLabel(line),
    quantity: formatNumber(line.packaging_qty, 4),
    packaging: describePackaging(line)?.replace(" ×", "\u00a0×"),
    price: formatCurrency(line.packaging_price),
    total: formatCurrency(line.total),
  })),
  totals: [
    { label: "Subtotal", amount: formatCurrency(purchase.subtotal) },
    { label: "IVA", amount: formatCurrency(purchase.iva_total) },
    { label: "Total", amount: formatCurrency(purchase.total) },
  ],
})
