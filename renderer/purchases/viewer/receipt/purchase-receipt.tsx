/*
 * Draws the purchase as a paper receipt: company, number, supplier, lines, totals and notes.
 * Dates, quantities and sums arrive as finished texts from the shared content, so this component
 * decides only on layout and on what to leave out. Optional parts, such as contacts, tax,
 * packaging, creator and notes, vanish when empty. It ends with the styles for printing the
 * ticket.
 */
import { FileText, Mail, MapPin, Phone, ShoppingBag, Truck } from "lucide-react"
import { TicketPrintStyles } from "../../../shell/documents/ticket-print-styles.tsx"
import {
  COLUMN_HEADS,
  type PurchaseReceiptSource,
  purchaseReceiptContent,
} from "./purchase-receipt-content.ts"

/**
 * The order here is the order on paper. `as const` keeps the field names as literals, so that they
 * can index the company's data; a field without a value gets no line and no icon, and without
 * company data the block stays empty.
 */
const CONTACTS = [
  { field: "address", icon: MapPin },
  { field: "phone_number", icon: Phone },
  { field: "email", icon: Mail },
] as const

/** The purchase on paper: black on white in every colour mode. */
export function PurchaseReceipt(source: PurchaseReceiptSource) {
  // Number, supplier, creator and notes are read straight from the purchase, as the shared content
  // does not carry them.
  const { purchase, companyInfo } = source
  // A line's `iva` and `packaging` may be undefined, and their small print is then left out of the
  // cell.
  const { companyName, date, lines, totals } = purchaseReceiptContent(source)
  return (
    <article className="ticket-receipt purchase-receipt">
      <div>
        <p className="ticket-title">{companyName}</p>
        <div className="ticket-header-info">
          {CONTACTS.map(
            ({ field, icon: Icon }) =>
              companyInfo?.[field] && (
                <p key={field}>
                  <Icon aria-hidden className="ticket-icon" />
                  {companyInfo[field]}
                </p>
              ),
          )}
        </div>
      </div>
      <div className="receipt-number">
        <h2>
          <ShoppingBag aria-hidden />
          Comprobante de compra
        </h2>
        <strong>{purchase.purchase_number}</strong>
        <small>{date}</small>
      </div>
      <div className="receipt-supplier">
        <h2>
          <Truck aria-hidden />
          Proveedor
        </h2>
        <strong>{purchase.supplier_name}</strong>
        {purchase.created_by && <small>Registrado por: {purchase.created_by}</small>}
      </div>
      <table>
        <thead>
          <tr>
            {COLUMN_HEADS.map((head) => (
              <th key={head}>{head}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {lines.map(({ id, name, iva, quantity, packaging, price, total }) => (
            <tr key={id}>
              <td>
                {name}
                {iva && <small>{iva}</small>}
              </td>
              <td>
                {quantity}
                {packaging && <small>{packaging}</small>}
              </td>
              <td>{price}</td>
              <td>{total}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <dl className="receipt-totals">
        {totals.map(({ label, amount }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{amount}</dd>
          </div>
        ))}
      </dl>
      {purchase.notes && (
        <div className="receipt-notes">
          <h2>
            <FileText aria-hidden />
            Observaciones
          </h2>
          <p className="whitespace-pre-line">{purchase.notes}</p>
        </div>
      )}
      <TicketPrintStyles />
    </article>
  )
}
