/*
 * Lays out what is known of a ticket beside its lines: a void alert, the financial summary, then a
 * stack of sections that appear only when they apply. TicketInfoPanel takes one flat set of props
 * and spreads it into several children, so a renamed prop can reach further than this code.
 * Payments and documents pass through movementsOf on each render, and its totals go straight to
 * MovementsSection.
 */
import { MapPin } from "lucide-react"
import { hasAdjustments } from "../../../common/sales/consolidated-invoice.ts"
import type { CloudTicketFields, TicketView } from "../../../common/sales/ticket-view.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { CollapsibleSection } from "../../shell/kit/sections/collapsible-section.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useIsRestaurantMode } from "../../shell/profile/profile.ts"
import type { DisplayedFigures } from "../displayed-ticket.ts"
import { TicketAssignmentCard } from "./assignment-card.tsx"
import { CreditDetailsSection } from "./credit-details-section.tsx"
import { type DocumentChoices, DocumentsSection } from "./documents-section.tsx"
import { FinancialSummaryCard } from "./financial-summary-card.tsx"
import { movementsOf } from "./movements.ts"
import { MovementsSection, type PaymentDeletion } from "./movements-section.tsx"
import { StatusTimelineSection } from "./status-timeline-section.tsx"

type TicketInfoPanelProps = CloudTicketFields &
  PaymentDeletion &
  DocumentChoices &
  Pick<
    TicketView,
    | "ticketType"
    | "isDeleted"
    | "payments"
    | "credit"
    | "statusHistory"
    | "documents"
    | "balanceDue"
    | "isPending"
  > & {
    /**
     * Handed to the assignment card under the name saleId.
     */
    invoiceId: number
    /** Absent until the ticket's notes are read. */
    figures: DisplayedFigures | undefined
    /**
     * Not used by name below: it reaches TicketAssignmentCard through the spread of panel.
     */
    onAssigned: () => void
  }

/** A ticket's money and history. It keeps nothing but which of its sections are open. */
export function TicketInfoPanel(panel: TicketInfoPanelProps) {
  const { ticketType, isDeleted, credit, statusHistory, balanceDue, deliveryAddress } = panel
  const { isAdmin, canViewProfit } = usePermissions()
  const isRestaurant = useIsRestaurantMode()
  // All four conditions must hold. A pending sale with 30 due passes 30 to the summary, but once
  // it is voided the summary gets null, even if balanceDue is still 30.
  const owes = ticketType === "SALE" && !isDeleted && panel.isPending && balanceDue > 0
  // The summary waits for figures while the sections below it show at once. The status history
  // needs an administrator and at least one event. Loans get no movements section, so movementsOf
  // isn't run for them.
  return (
    <>
      {isDeleted && <VoidAlert isOrder={ticketType === "ORDER"} />}
      {panel.figures && (
        <FinancialSummaryCard
          {...panel.figures}
          canViewProfit={canViewProfit}
          pendingBalance={owes ? balanceDue : null}
          turnNumber={isRestaurant ? panel.turnNumber : null}
        />
      )}
      <div className="folds empty:hidden">
        {credit && <CreditDetailsSection credit={credit} isVoided={isDeleted} />}
        {isAdmin && statusHistory.length > 0 && (
          <StatusTimelineSection events={statusHistory} ticketType={ticketType} />
        )}
        {ticketType !== "LOAN" && (
          <MovementsSection
            {...movementsOf(panel)}
            isOnCredit={credit !== null}
            canDeletePayments={panel.canDeletePayments}
            onDeletePayment={panel.onDeletePayment}
          />
        )}
        {hasAdjustments(panel) && <DocumentsSection {...panel} />}
        {deliveryAddress && <DeliverySection address={deliveryAddress} />}
        <TicketAssignmentCard {...panel} saleId={panel.invoiceId} />
      </div>
    </>
  )
}

/**
 * An order gets its own wording because, unlike a sale, it has no goods to return and no sale to
 * take back.
 */
const VoidAlert = ({ isOrder }: { isOrder: boolean }) => (
  <Alert variant="destructive">
    <AlertTitle>{isOrder ? "Este pedido fue anulado" : "Este ticket fue anulado"}</AlertTitle>
    {isOrder
      ? "No movió inventario ni dinero."
      : "La mercancía volvió al inventario y ya no cuenta en las ventas."}
  </Alert>
)

/**
 * Starts unfolded, and wrap-anywhere lets a long unbroken address wrap inside the panel.
 */
const DeliverySection = ({ address }: { address: string }) => (
  <CollapsibleSection
    grouped
    title="Entrega a domicilio"
    subtitle="Dirección del pedido"
    icon={MapPin}
    defaultOpen
  >
    <p className="wrap-anywhere px-1">{address}</p>
  </CollapsibleSection>
)
