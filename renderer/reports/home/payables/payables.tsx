/*
 * Shows what is owed on purchases and lets the user open or pay one from its row. A single query
 * feeds the sum in the heading, the aging bar and the table, and its limit depends on whether the
 * list is expanded. Rows only record the chosen purchase in state; the one viewer at the end of
 * the card reads it from there, and closing the viewer clears it.
 */
import { ArrowUpRight, CircleCheck } from "lucide-react"
import { useState } from "react"
import { useNavigate } from "react-router"
import { formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import { buildAgingSegments, hasHiddenPayables } from "../../../../common/purchasing/payables.ts"
import { PurchaseTicketViewer } from "../../../purchases/viewer/purchase-ticket-viewer.tsx"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { Skeleton } from "../../../shell/kit/skeleton.tsx"
import { useIsInRail } from "../../../shell/navigation/use-navigation.ts"
import { CardSkeleton, DashboardCard } from "../../cards/dashboard-card.tsx"
import { isMissingEndpoint, usePayables } from "../dashboard-service.ts"
import { countPurchases, PayablesAging } from "./payables-aging.tsx"
import { PayablesTable } from "./payables-table.tsx"

/**
 * Rows asked for before and after expanding. With 11 purchases the card goes from "Mostrando 10 de
 * 11" to "Mostrando 11 de 11"; with 250 it asks for no more than 100.
 */
const PREVIEW_LIMIT = 10
const EXPANDED_LIMIT = 100

/** What the business owes its suppliers, soonest due first. A service that does not offer it leaves no card. */
export function Payables() {
  const navigate = useNavigate()
  // The link to the purchases page appears only if the navigation rail has that page.
  const isOffered = useIsInRail("/dashboard/purchases")
  const [isExpanded, setExpanded] = useState(false)
  // Undefined while no purchase is chosen. A click on the row sets `withPayment` to false and the
  // pay button sets it to true, which the viewer receives as `autoOpenPayment`.
  const [opened, setOpened] = useState<{ id: number; withPayment: boolean }>()
  // Expanding changes the limit and so asks again. While the rows on screen are still those of the
  // former limit, `isPlaceholderData` keeps the button disabled.
  const payables = usePayables(isExpanded ? EXPANDED_LIMIT : PREVIEW_LIMIT)
  // Stands after the hooks, because React needs the same ones in every render. Only a missing
  // endpoint removes the card; other errors go on to `Loaded`, which reports them inside it.
  if (isMissingEndpoint(payables.error)) return null

  // Missing until a report has arrived, and then the heading carries no sum. A count of zero
  // leaves it out as well.
  const owed = payables.data?.totals
  // Once expanded, the button stays even if nothing is hidden any more, or there would be no way
  // back. Its label stops at the limit: of 250 purchases it offers "Ver 100 compras". The viewer
  // stands outside `Loaded`, so it stays mounted when the list gives way to the empty state, as
  // after paying the last balance.
  return (
    <DashboardCard
      title="Compras por pagar"
      description="De la que vence primero a la última"
      actions={
        owed &&
        owed.count > 0 && (
          <div className="right">
            <b className="money">{formatCurrency(owed.balance)}</b>
            <p>Saldo de {countPurchases(owed.count)}</p>
          </div>
        )
      }
    >
      <Loaded query={payables} text="No se pudieron cargar las compras por pagar." waiting={<Loading />}>
        {(report) =>
          report.totals && report.items.length > 0 ? (
            <>
              <PayablesAging segments={buildAgingSegments(report.totals, report.due_soon_days)} />
              <PayablesTable
                items={report.items}
                dueSoonDays={report.due_soon_days}
                onOpen={(id) => setOpened({ id, withPayment: false })}
                onPay={(id) => setOpened({ id, withPayment: true })}
              />
              <footer className="payables-foot">
                <span>{`Mostrando ${formatNumber(report.items.length)} de ${formatNumber(report.totals.count)}`}</span>
                {(isExpanded || hasHiddenPayables(report)) && (
                  <Button
                    variant="outline"
                    size="sm"
                    disabled={payables.isPlaceholderData}
                    onClick={() => setExpanded(!isExpanded)}
                  >
                    {isExpanded
                      ? "Ver menos"
                      : `Ver ${countPurchases(Math.min(report.totals.count, EXPANDED_LIMIT))}`}
                  </Button>
                )}
                {isOffered && (
                  <Button variant="link" className="ml-auto" onClick={() => navigate("/dashboard/purchases")}>
                    Ir a Compras
                    <ArrowUpRight aria-hidden />
                  </Button>
                )}
              </footer>
            </>
          ) : (
            <ReportEmptyState
              icon={CircleCheck}
              title="Estás al día con tus proveedores"
              hint="Ninguna compra tiene saldo pendiente. Las compras a crédito aparecerán aquí, ordenadas por fecha de vencimiento."
            />
          )
        }
      </Loaded>
      <PurchaseTicketViewer
        purchaseId={opened?.id}
        autoOpenPayment={opened?.withPayment}
        onClose={() => setOpened(undefined)}
      />
    </DashboardCard>
  )
}

/**
 * Follows the shape of the loaded card, with the bar, the four entries of its legend and some
 * rows, so that little moves when the data arrives.
 */
const Loading = () => (
  <CardSkeleton title="Compras por pagar">
    <Skeleton className="h-2" />
    <div className="grid grid-cols-4 gap-2">
      {[1, 2, 3, 4].map((segment) => (
        <Skeleton key={segment} className="h-9" />
      ))}
    </div>
    {[1, 2, 3, 4].map((row) => (
      <Skeleton key={row} className="h-10" />
    ))}
  </CardSkeleton>
)
