/*
 * Draws the product table that order and purchase previews share. Callers map their own lines to
 * one row shape and name the unit column; what differs between the two arrives as ready nodes, so
 * no rule about orders or purchases lives here.
 */
import type { ReactNode } from "react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"

interface ShownLine {
  product: string
  /** What stands under the product's name. */
  details: ReactNode
  /**
   * Can be a fraction, such as the 1,5 of an order.
   */
  quantity: number
  unitAmount: number
  unitNote?: ReactNode
  /**
   * Shown as given, not worked out from quantity and unit amount.
   */
  total: number
}

/** The lines of an order or a purchase. */
export const LinesTable = ({ unitHead, lines }: { unitHead: string; lines: ShownLine[] }) => (
  <div className="lines">
    <table className="grid-table">
      <thead>
        <tr>
          <th>Producto</th>
          <th className="r">Cant.</th>
          <th className="r">{unitHead}</th>
          <th className="r">Total</th>
        </tr>
      </thead>
      <tbody>
        {lines.map(({ product, details, quantity, unitAmount, unitNote, total }, index) => (
          <tr key={index}>
            <td>
              <b>{product}</b>
              {details}
            </td>
            <td className="r">{formatNumber(quantity, 4)}</td>
            <td className="r quiet">
              {formatCurrency(unitAmount)}
              {unitNote}
            </td>
            <td className="r">
              <b>{formatCurrency(total)}</b>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)
