/*
 * Loads and shows a product's purchases from a supplier of the ranking. The product and supplier
 * ids drive the query; while it waits, or when it brings no purchases, a remark takes the place of
 * the table. The supplier's own purchase_id is passed down to the table, so that the purchase
 * behind the supplier's card can be picked out among the rest.
 */
import { CircleCheck, Clock, Eye, FileText, History, X } from "lucide-react"
import { type ReactNode, useEffect, useRef } from "react"
import type { SupplierProductHistory } from "../../../common/catalogue/product-histories.ts"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { useSupplierProductHistory } from "./insight-queries.ts"
import type { RankedSupplier } from "./price-ranking.ts"

/** The last purchases of the product from one supplier. */
export function SupplierHistoryPanel({
  productId,
  supplier,
  onClose,
}: {
  productId: number
  supplier: RankedSupplier
  onClose: () => void
}) {
  const history = useSupplierProductHistory(productId, supplier.supplier_id)
  const panel = useRef<HTMLElement>(null)
  // Under many suppliers it would open out of sight.
  useEffect(() => {
    // Runs on mount and again when the data changes, since the panel changes height once the rows
    // replace the waiting remark. With "nearest", a panel already in full view does not move.
    panel.current?.scrollIntoView({ block: "nearest", behavior: "smooth" })
  }, [history.data])
  return (
    <section ref={panel} className="panel" aria-label={`Últimas compras a ${supplier.supplier_name}`}>
      <header>
        <div className="flex min-w-0 items-center gap-2">
          <span className="tile info">
            <History aria-hidden />
          </span>
          <div className="min-w-0">
            <p>Últimas compras</p>
            <Cut as="h2" text={supplier.supplier_name} />
          </div>
        </div>
        <IconButton icon={X} label="Cerrar historial" onClick={onClose} />
      </header>
      <div className="body">
        <Loaded
          query={history}
          what="el historial"
          waiting={
            <Remark>
              <Spinner />
              Cargando historial…
            </Remark>
          }
        >
          {(purchases) =>
            purchases.length > 0 ? (
              <HistoryTable history={purchases} shownPurchaseId={supplier.purchase_id} />
            ) : (
              <Remark>Sin compras registradas para este proveedor.</Remark>
            )
          }
        </Loaded>
      </div>
    </section>
  )
}

/**
 * The status role lets screen readers announce the text without moving the focus. It serves both
 * the waiting and the empty case.
 */
const Remark = ({ children }: { children: ReactNode }) => (
  <p role="status" className="quiet flex items-center justify-center gap-2 py-6 text-sm">
    {children}
  </p>
)

/**
 * Rows are keyed by line and not by purchase, so two lines of one purchase would stay distinct;
 * both would then be marked as the purchase shown on the card. The order is the one in which the
 * history arrives, with no sorting here.
 */
const HistoryTable = ({ history, shownPurchaseId }: SupplierProductHistory & { shownPurchaseId: number }) => (
  <div className="overflow-x-auto">
    <table className="grid-table">
      <thead>
        <tr>
          <th className="hug" aria-label="Compra mostrada" />
          <th>Factura</th>
          <th>Fecha</th>
          <th className="r">Cantidad</th>
          <th className="r">Precio paq.</th>
          <th className="r">Total línea</th>
          <th className="r">Total factura</th>
        </tr>
      </thead>
      <tbody>
        {history.map((row, index) => (
          <HistoryRow
            key={row.line_id}
            row={row}
            isCurrent={row.purchase_id === shownPurchaseId}
            index={index}
          />
        ))}
      </tbody>
    </table>
  </div>
)

/**
 * The purchase shown on the card stands out by a tinted row, an eye icon and a coloured price. The
 * eye carries a label for screen readers, while the file icon of the other rows is hidden from
 * them as mere decoration.
 */
function HistoryRow({
  row,
  isCurrent,
  index,
}: {
  row: SupplierProductHistory["history"][number]
  isCurrent: boolean
  /**
   * Row position from 0, set as --place for the stylesheet.
   */
  index: number
}) {
  // Any status other than RECEIVED, even one added later, reads as Pendiente.
  const isReceived = row.purchase_status === "RECEIVED"
  // Capitalised because JSX takes a lowercase tag for an HTML element and not for a variable.
  const State = isReceived ? CircleCheck : Clock
  return (
    <tr
      className={joinClasses("price-history-row", isCurrent && "bg-primary/8")}
      style={{ "--place": index }}
    >
      <td className="hug">
        {isCurrent ? (
          <span title="Esta es la compra mostrada en la tarjeta">
            <Eye
              role="img"
              aria-label="Esta es la compra mostrada en la tarjeta"
              className="size-4 text-primary"
            />
          </span>
        ) : (
          <FileText aria-hidden className="quiet size-4 opacity-50" />
        )}
      </td>
      <td className="py-2">
        <b className="block font-mono font-semibold">{row.purchase_number}</b>
        <small className="quiet">{row.invoice_number ? `Factura ${row.invoice_number}` : "Remisión"}</small>
      </td>
      <td>
        <span className="block whitespace-nowrap">
          {formatInMachineZone(row.invoice_date, "DD MMM YYYY")}
        </span>
        <small className={joinClasses("inline-flex items-center gap-1", isReceived ? "is-good" : "is-due")}>
          <State aria-hidden className="size-3" />
          {isReceived ? "Recibida" : "Pendiente"}
        </small>
      </td>
      <td className="r">
        {formatNumber(row.packaging_qty, 4)} <small className="quiet">{row.packaging_name}</small>
      </td>
      <td className={joinClasses("r font-semibold", isCurrent && "text-primary")}>
        {formatCurrency(row.packaging_price)}
      </td>
      <td className="r">{formatCurrency(row.line_total)}</td>
      <td className="r">{formatCurrency(row.purchase_total)}</td>
    </tr>
  )
}
