/*
 * Shows an order as a preview that waits for a yes, and then as the created order with a link to
 * its ticket. The preview maps its lines to the shared table and adds profit figures where the
 * card has them. In the created card, a click runs the opening through `useRunning`, while
 * `useOpenedTicket` supplies both the function that fetches the ticket and the props of the viewer
 * drawn beside the card. A failure comes back through a callback and replaces the subtitle.
 */
import { Receipt, TrendingUp, User } from "lucide-react"
import { useState } from "react"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { Tooltip } from "../../shell/kit/layers/tooltip.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { useOpenedTicket } from "../../tickets/use-opened-ticket.ts"
import type { CardOf, SalePreviewLine } from "./ai-card.ts"
import { LinesTable } from "./lines-table.tsx"
import { CardParty, CardWarnings, PreviewCard } from "./preview-card.tsx"
import { ResultCard } from "./result-card.tsx"

type SalePreviewCard = CardOf<"sale_preview">
type SaleCreatedCard = CardOf<"sale_created">

/** An order that is collected later, at the till. */
export const SaleCard = ({ card }: { card: SalePreviewCard | SaleCreatedCard }) =>
  card.kind === "sale_preview" ? <SalePreview card={card} /> : <SaleCreated card={card} />

const formatPercentage = (margin: number) => `${formatNumber(margin, 1)}%`

/**
 * Without a profit the margin is dropped too, even if there is one; without a margin the profit
 * still stands alone. With both, a line reads "Ganancia $ 14.800 · Margen 29,7%".
 */
const LineDetails = ({ price_label, note, profit, margin }: SalePreviewLine) => (
  <>
    <small>
      {price_label}
      {note && ` · ${note}`}
    </small>
    {profit !== null && (
      <small className="is-good">
        Ganancia {formatCurrency(profit)}
        {margin !== null && ` · Margen ${formatPercentage(margin)}`}
      </small>
    )}
  </>
)

/**
 * The stored status goes straight to the frame: unlike a purchase, an order preview has no
 * deadline here and so does not expire. Profit and margin may each be null; a null profit hides
 * the whole strip, a null margin just its own figure.
 */
const SalePreview = ({ card }: { card: SalePreviewCard }) => (
  <PreviewCard
    ariaLabel="Vista previa del pedido"
    icon={Receipt}
    title="Vista previa del pedido"
    subtitle="Pedido por cobrar"
    status={card.status}
    footer={
      <>
        Responde <b>«sí»</b> para crearlo. Queda en Tickets del POS para cobrarlo allí.
      </>
    }
  >
    <CardParty icon={User} label="Cliente" name={card.customer} />
    <LinesTable
      unitHead="Precio"
      lines={card.lines.map((line) => ({
        product: line.product,
        details: <LineDetails {...line} />,
        quantity: line.quantity,
        unitAmount: line.unit_price,
        total: line.total,
      }))}
    />
    <p className="sum">
      {formatCount(card.lines.length, "producto", "productos")}
      <b className="money">{formatCurrency(card.total)}</b>
    </p>
    {card.profit !== null && (
      <StatStrip
        ariaLabel="Rentabilidad del pedido"
        items={[
          {
            label: (
              <span className="flex items-center gap-1">
                <TrendingUp className="size-3" aria-hidden /> Ganancia
              </span>
            ),
            value: formatCurrency(card.profit),
            valueClassName: "is-good",
          },
          ...(card.margin === null ? [] : [{ label: "Margen", value: formatPercentage(card.margin) }]),
        ]}
      />
    )}
    <CardWarnings warnings={card.warnings} />
  </PreviewCard>
)

function SaleCreated({ card }: { card: SaleCreatedCard }) {
  // `sale_id` can be null. The ticket number is then plain text, as there is nothing to open by.
  const { sale_id, ticket_number, customer, lines, total } = card
  const [isOpening, run] = useRunning()
  const [hasFailed, setFailed] = useState(false)
  // The hook reports a failed opening through this callback, so `open` needs no check of the
  // result.
  const { openTicket, viewer } = useOpenedTicket(() => setFailed(true))

  // Takes the id as an argument because only the branch with a non-null `sale_id` draws the
  // button.
  const open = (id: number) =>
    run(() => {
      // Cleared first, so that a retry shows the subtitle again until it fails as well.
      setFailed(false)
      // Returned so that `run` can follow the opening to its end; the spinner depends on that.
      return openTicket(id)
    })

  return (
    <>
      <ResultCard
        ariaLabel="Pedido creado"
        title={
          <>
            Pedido{" "}
            {sale_id === null ? (
              ticket_number
            ) : (
              <Tooltip label="Ver el pedido" className="items-center gap-1.5">
                <Button variant="link" onClick={() => open(sale_id)}>
                  {ticket_number}
                </Button>
                {isOpening && <Spinner className="size-3" />}
              </Tooltip>
            )}{" "}
            creado
          </>
        }
        subtitle={`${customer} · ${formatCount(lines, "producto", "productos")} · por cobrar en Tickets del POS`}
        failure={hasFailed && "No se pudo abrir el pedido. Intenta de nuevo."}
        amount={total}
      />
      <TicketViewer {...viewer} />
    </>
  )
}
