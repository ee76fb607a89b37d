/*
 * Shows a purchase in both of its stages: the preview built from a supplier's invoice, and the
 * result once it has been created. The preview combines its stored status with the clock, so it
 * turns expired on screen without any message arriving. Its lines go through the shared table,
 * with packaging, tax and the change since the last cost worked into the details. The result opens
 * the purchase in a window of its own through the bridge and reports on the card when that fails.
 */
import { ArrowDownRight, ArrowUpRight, CircleX, Package, Truck } from "lucide-react"
import { useEffect, useReducer, useState } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import type { CardOf, ExcludedLine, PurchasePreviewLine } from "./ai-card.ts"
import { isPreviewExpired } from "./card-lifecycle.ts"
import { LinesTable } from "./lines-table.tsx"
import { CardParty, CardWarnings, PreviewCard } from "./preview-card.tsx"
import { describeCostChange, describePackaging } from "./purchase-texts.ts"
import { ResultCard } from "./result-card.tsx"

type PurchasePreviewCard = CardOf<"purchase_preview">
type PurchaseCreatedCard = CardOf<"purchase_created">

/** A supplier's invoice turned into a purchase that is still to be received and paid. */
export const PurchaseCard = ({ card }: { card: PurchasePreviewCard | PurchaseCreatedCard }) =>
  card.kind === "purchase_preview" ? <PurchasePreview card={card} /> : <PurchaseCreated card={card} />

/** A longer wait would end at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1

/** Whether the moment has come; whoever calls it is drawn again when it does. */
function useExpired(expires_at: string) {
  // The count itself is never read; raising it is just a way to make React draw again.
  const [, redraw] = useReducer((times: number) => times + 1, 0)
  // Read from the clock at each drawing and not kept in state, so a timer that fires early cannot
  // mark the card as expired too soon.
  const isExpired = isPreviewExpired(expires_at)
  // Armed anew by every drawing: a timer may end a little early, or long before a far deadline.
  useEffect(() => {
    if (isExpired) return
    // With a deadline 30 days away, 2,592,000,000 ms exceeds the limit of 2,147,483,647. The first
    // timer then ends after almost 25 days, the redraw finds the card not yet expired, and a
    // second one covers the remaining 5 days or so.
    const timer = setTimeout(redraw, Math.min(Date.parse(expires_at) - Date.now(), LONGEST_TIMER_MS))
    // Runs before the next effect and on unmounting, so no more than one timer per card is
    // pending.
    return () => clearTimeout(timer)
  })
  return isExpired
}

function LastCost({ unit_cost, last_cost }: PurchasePreviewLine) {
  const change = describeCostChange(unit_cost, last_cost)
  // Also covers a missing last cost, which is why `last_cost!` below cannot meet a null.
  if (!change) return null
  // A rise is the unwelcome direction for a buyer, so it gets the tone `is-due`. 55.000 after
  // 50.000 shows an upward arrow and 10%; after a last cost of 0 the percentage is left out.
  const [Arrow, tone] = change.direction === "up" ? [ArrowUpRight, "is-due"] : [ArrowDownRight, "is-good"]
  return (
    <small className="last-cost" title="Costo por paquete de la última compra">
      <Arrow className={tone} aria-label={change.direction === "up" ? "Subió" : "Bajó"} />
      Antes {formatCurrency(last_cost!)}
      {change.percent !== null && ` · ${formatNumber(change.percent, 1)}%`}
    </small>
  )
}

function LineDetails(line: PurchasePreviewLine) {
  // Entries may be `false` or undefined and are filtered out before joining, so no stray dots
  // appear. A full line reads "ARR-500 · Paca x25 · IVA 5%"; a nameless package of one unit
  // without IVA leaves just the code.
  const facts = [
    line.sku_code,
    describePackaging(line),
    line.iva_rate > 0 && `IVA ${formatNumber(line.iva_rate, 2)}%`,
  ]
  return (
    <>
      <small>{facts.filter(Boolean).join(" · ")}</small>
      {line.source_description.trim() && (
        <small className="italic" title="Cómo venía en la factura">
          Factura: {line.source_description}
        </small>
      )}
    </>
  )
}

const PurchaseLinesTable = ({ lines }: { lines: PurchasePreviewLine[] }) => (
  <LinesTable
    unitHead="Costo"
    lines={lines.map((line) => ({
      product: line.product_name,
      details: <LineDetails {...line} />,
      quantity: line.quantity,
      unitAmount: line.unit_cost,
      unitNote: <LastCost {...line} />,
      total: line.total,
    }))}
  />
)

/**
 * Draws its heading even for an empty list, so the caller checks the length first.
 */
const Excluded = ({ lines }: { lines: ExcludedLine[] }) => (
  <section className="excluded">
    <strong>
      <CircleX aria-hidden /> No incluidos ({lines.length})
    </strong>
    <ul>
      {lines.map(({ description, reason }, index) => (
        <li key={index}>
          <b>{description}</b>
          {reason && <span className="quiet"> — {reason}</span>}
        </li>
      ))}
    </ul>
  </section>
)

function PurchasePreview({ card }: { card: PurchasePreviewCard }) {
  // Called whatever the status is, as hooks must be, but the result counts for a pending card
  // alone: a confirmed or superseded one keeps its badge after the deadline.
  const isExpired = useExpired(card.expires_at)
  return (
    <PreviewCard
      ariaLabel="Vista previa de la compra"
      icon={Package}
      title="Vista previa de la compra"
      subtitle={`Pendiente de recibir${card.invoice_reference ? ` · Factura ${card.invoice_reference}` : ""}`}
      status={card.status === "pending" && isExpired ? "expired" : card.status}
      footer={
        <>
          Responde <b>«sí»</b> para crearla antes de las {formatInMachineZone(card.expires_at, "h:mm a")}.
          Queda pendiente de recibir y como deuda con el proveedor.
        </>
      }
    >
      <CardParty icon={Truck} label="Proveedor" name={card.supplier.name} note={card.supplier.document} />
      <PurchaseLinesTable lines={card.lines} />
      <dl className="totals-list">
        <dt>Subtotal</dt>
        <dd>{formatCurrency(card.subtotal)}</dd>
        <dt>IVA</dt>
        <dd>{formatCurrency(card.iva_total)}</dd>
        <dt className="final">Total · {formatCount(card.lines.length, "producto", "productos")}</dt>
        <dd className="final">{formatCurrency(card.total)}</dd>
      </dl>
      {card.excluded.length > 0 && <Excluded lines={card.excluded} />}
      <CardWarnings warnings={card.warnings} />
    </PreviewCard>
  )
}

function PurchaseCreated({ card }: { card: PurchaseCreatedCard }) {
  const [isOpening, run] = useRunning()
  const [hasFailed, setFailed] = useState(false)

  const open = () =>
    run(async () => {
      // Takes away the message of an earlier attempt before trying again.
      setFailed(false)
      // A rejected call becomes undefined, so it ends in the same failure message as a reply
      // without `success`.
      const reply = await bridge()
        .purchaseTicket.openWindow(card.purchase_id)
        .catch(() => undefined)
      setFailed(!reply?.success)
    })

  return (
    <ResultCard
      ariaLabel="Compra creada"
      title={`Compra ${card.purchase_number} creada`}
      subtitle={`${card.supplier_name} · ${formatCount(card.lines_count, "producto", "productos")} · pendiente de recibir`}
      failure={hasFailed && "No se pudo abrir la compra. Intenta de nuevo."}
      amount={card.total}
      action={
        <Button variant="outline" size="sm" onClick={open}>
          Ver compra
          {isOpening ? <Spinner className="size-3.5" /> : <ArrowUpRight aria-hidden />}
        </Button>
      }
    />
  )
}
