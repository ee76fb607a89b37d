/*
 * Draws one ticket of the history: a heading with day, time, number and total, then a row for each
 * line. Whether profits show and whether lines can be sold again is settled by the props it
 * receives; it keeps no state and passes clicks up through the callbacks. The button for selling
 * again needs both a product finder and a handler, and is disabled where the finder has no answer.
 */
import { ShoppingCart } from "lucide-react"
import type { PurchaseHistoryLine } from "../../../../common/access/customers.ts"
import { roundMoney } from "../../../../common/amounts.ts"
import { formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import type { POSProduct } from "../../catalogue/pos-product.ts"
import {
  describeMargin,
  formatProfit,
  formatSaleDay,
  formatSaleTime,
  lineAmount,
  type PurchaseHistoryGroup,
  ticketTypeLabel,
} from "./history-lines.ts"
import type { ConfigureLine, ProductFinder } from "./sell-again.ts"

export function PurchaseGroupSection({
  group,
  showProfit,
  findProduct,
  onOpenTicket,
  onConfigure,
}: {
  group: PurchaseHistoryGroup
  showProfit: boolean
  /**
   * Missing until the catalogue has been read. The rows then have no button at all, rather than
   * one that says the product is gone.
   */
  findProduct?: ProductFinder
  onOpenTicket(invoiceId: number): void
  onConfigure?: ConfigureLine
}) {
  // Without an `invoiceId` there is nothing to open, so the ticket number is drawn as plain text
  // and not as a link.
  const { invoiceId, ticketNumber, ticketType, createdAt } = group
  const day = formatSaleDay(createdAt)
  const type = ticketTypeLabel(ticketType)
  return (
    <section className="history-ticket" aria-label={`${type} ${ticketNumber}, ${day}`}>
      <header>
        <strong>{day}</strong>
        <span className="quiet">{formatSaleTime(createdAt)}</span>
        {ticketType === "ORDER" && <Badge tone="due">Pedido</Badge>}
        {invoiceId ? (
          <Button
            variant="link"
            title={`Ver ${type.toLowerCase()} ${ticketNumber}`}
            onClick={() => onOpenTicket(invoiceId)}
          >
            {ticketNumber}
          </Button>
        ) : (
          <span>{ticketNumber}</span>
        )}
        <strong className="money ml-auto">{formatCurrency(group.total)}</strong>
      </header>
      <ul>
        {group.lines.map((line, index) => (
          <li key={index}>
            <div className="min-w-0 flex-1">
              <p className="line-clamp-2 break-words font-medium" title={line.productName}>
                {line.productName}
              </p>
              <small className="money quiet">
                <span className="sr">Cantidad </span>
                {formatNumber(line.quantity, 4)} × <span className="sr">Precio unitario </span>
                {formatCurrency(line.price)}
              </small>
            </div>
            <div className="figures">
              <span className="money font-semibold">{formatCurrency(roundMoney(lineAmount(line)))}</span>
              {showProfit && <LineProfit line={line} />}
            </div>
            {findProduct && onConfigure && (
              <SellAgain line={line} product={findProduct(line)} onConfigure={onConfigure} />
            )}
          </li>
        ))}
      </ul>
    </section>
  )
}

/**
 * Translates the verdict on a margin into the badge's own tones. A new verdict in `describeMargin`
 * needs an entry here.
 */
const MARGIN_TONES = { good: "good", fair: "due", low: "bad" } as const

function LineProfit({ line }: { line: PurchaseHistoryLine }) {
  // Undefined for a margin that is no number, which draws a dash. The profit beside it is coloured
  // by its own sign, so zero counts as a gain.
  const margin = describeMargin(line.margin)
  return (
    <small className="flex items-center gap-1.5">
      <span className={line.profit < 0 ? "money is-bad" : "money is-good"}>{formatProfit(line.profit)}</span>
      {margin ? <Badge tone={MARGIN_TONES[margin.tone]}>{margin.text}</Badge> : "—"}
    </small>
  )
}

function SellAgain({
  line: { productName, price },
  product,
  onConfigure,
}: {
  line: PurchaseHistoryLine
  /**
   * Undefined also for a product that has no price now and for a name that two products share, not
   * only for one that was removed.
   */
  product: POSProduct | undefined
  onConfigure: ConfigureLine
}) {
  const unitPrice = formatCurrency(price)
  const offer = product
    ? {
        label: `Vender de nuevo ${productName} a ${unitPrice}`,
        title: `Abrir en el configurador a ${unitPrice}`,
        // Hands over the price of the past line, not one from today's catalogue. It is the same
        // figure the label announces.
        onClick: () => onConfigure(product, price),
      }
    : {
        label: `${productName} ya no está en el catálogo del POS`,
        title: "Ya no está en el catálogo del POS",
        disabled: true,
      }
  // The spread brings either a click handler or `disabled`, never both, so a line without a
  // product cannot start a sale.
  return <IconButton icon={ShoppingCart} variant="outline" size="icon" {...offer} />
}
