/*
 * Draws a receipt as markup from the strings that receiptContent prepares. The component computes
 * no figures: it walks the company lines, facts and product lines in the order given. It reads the
 * ticket directly only for its sync state, and mounts the print styles inside the article, so they
 * come and go with the receipt.
 */
import { MessageSquareText } from "lucide-react"
import { Fragment } from "react"
import { TicketPrintStyles } from "../../shell/documents/ticket-print-styles.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { COLUMN_HEADS, type ReceiptSource, receiptContent } from "./receipt-content.ts"

/**
 * One class per column, in the order of COLUMN_HEADS and of each line's cells. The three are
 * matched by index, so a column must be added, removed or moved in all of them together.
 */
const COLUMNS = ["ticket-col-product", "ticket-col-qty", "ticket-col-price", "ticket-col-total"]

/** The receipt as the customer gets it: black on white in every colour mode. */
export function TicketReceipt({ ticket, companyInfo }: ReceiptSource) {
  const { companyName, companyLines, title, number, facts, lines, total, footer } = receiptContent({
    ticket,
    companyInfo,
  })
  // Company lines are keyed by label and value because several of them have an empty label, while
  // each fact has a label of its own. A product with a note takes two table rows, the second
  // spanning all the columns, so a Fragment carries the key for both. The sync state sits inside
  // the footer block: a loan, whose footer is null, shows neither the thanks nor that state.
  return (
    <article className="ticket-receipt">
      <div className="ticket-company">
        <p className="ticket-title">{companyName}</p>
        <div className="ticket-header-info">
          {companyLines.map(({ label, value, icon: Icon }) => (
            <p key={label + value}>
              {Icon && <Icon aria-hidden className="ticket-icon" />}
              {label + value}
            </p>
          ))}
        </div>
      </div>
      <div>
        <div className="ticket-kind">
          <span className="ticket-type-label">{title}</span>
          <span className="ticket-number">{number}</span>
        </div>
        <div className="ticket-meta">
          {facts.map(({ label, value, icon: Icon }) => (
            <p key={label}>
              {Icon && <Icon aria-hidden className="ticket-icon" />}
              <span>
                {label}
                <b>{value}</b>
              </span>
            </p>
          ))}
        </div>
      </div>
      <div>
        <table className="ticket-table">
          <thead className="ticket-table-header">
            <tr>
              {COLUMNS.map((column, index) => (
                <th key={column} className={column}>
                  {COLUMN_HEADS[index]}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {lines.map(({ position, cells, note }) => (
              <Fragment key={position}>
                <tr className={joinClasses("ticket-table-row", !!note && "noted")}>
                  {COLUMNS.map((column, index) => (
                    <td key={column} className={column}>
                      {cells[index]}
                    </td>
                  ))}
                </tr>
                {note && (
                  <tr className="ticket-table-row">
                    <td colSpan={COLUMNS.length} className="ticket-line-note">
                      <MessageSquareText aria-hidden className="ticket-icon" />
                      {note}
                    </td>
                  </tr>
                )}
              </Fragment>
            ))}
          </tbody>
        </table>
      </div>
      <div className="ticket-total">
        <span>TOTAL:</span>
        <b>{total}</b>
      </div>
      {footer && (
        <div className="ticket-footer">
          {footer.map((line) => (
            <p key={line}>{line}</p>
          ))}
          {ticket.synced ? (
            <p className="ok">✓ Sincronizado</p>
          ) : (
            <p className="waiting">⏳ Pendiente de sincronización</p>
          )}
        </div>
      )}
      <TicketPrintStyles />
    </article>
  )
}
