/*
 * Reads a customer's past lines and shows them as tickets that can be searched, opened and, where
 * the container allows it, sold again. The same view serves the dialog, the panel and the separate
 * window, which differ in the props they pass. The lines pass through the product search and then
 * the grouping, while the subtitle sums up the whole history. The catalogue is a second query with
 * its own failure notice, so the tickets can be read without it.
 */
import { useQuery } from "@tanstack/react-query"
import { CircleAlert, Eye, EyeOff, SearchX, ShoppingBag, X } from "lucide-react"
import { type Ref, useMemo, useState } from "react"
import { getCustomerProductHistory } from "../../../shell/customers/customer-service.ts"
import { LoadFailure } from "../../../shell/forms/load-failure.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { SearchField } from "../../../shell/kit/fields/search-field.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { InitialsAvatar } from "../../../shell/kit/initials-avatar.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { type ViewMode, ViewModeSwitcher } from "../../../shell/kit/sections/view-mode-toggle.tsx"
import { Skeleton } from "../../../shell/kit/skeleton.tsx"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { TicketViewer } from "../../../tickets/ticket-viewer.tsx"
import { useOpenedTicket } from "../../../tickets/use-opened-ticket.ts"
import { customerDisplayName, type ViewedCustomer } from "../viewed-customer.ts"
import { groupLinesByInvoice, historySummary, productLineFinder } from "./history-lines.ts"
import { PurchaseGroupSection } from "./purchase-group-section.tsx"
import { type ConfigureLine, useHistoryCatalog } from "./sell-again.ts"

/** Read at every opening and kept no longer. A panel that stays open follows the sales made beside it. */
const usePurchaseHistory = (customerId: number) =>
  useQuery({
    queryKey: ["customer-product-history", customerId],
    // The customer is part of the key above, so one customer's lines are never taken for
    // another's.
    queryFn: () => getCustomerProductHistory(customerId),
    refetchOnMount: "always",
    gcTime: 0,
    meta: { inSnapshot: false },
  })

/** What a customer took in their last tickets. Key it by the customer. */
export function PurchaseHistoryView({
  customerId,
  customerName,
  currentMode,
  searchRef,
  onSelectMode,
  onClose,
  onConfigureLine,
}: ViewedCustomer & {
  currentMode: ViewMode | "drawer"
  /**
   * Lets the dialog focus the field on opening and see whether Escape still has text to clear.
   */
  searchRef?: Ref<HTMLInputElement>
  /**
   * The view does not move itself. The container decides what a change of mode does.
   */
  onSelectMode(mode: ViewMode | "drawer"): void
  onClose?: () => void
  /** Without it nothing can be sold again from here. */
  onConfigureLine?: ConfigureLine
}) {
  // After a failed refetch the lines read before stay on screen, since the failure is shown only
  // while there are none.
  const { data: lines, isError, refetch } = usePurchaseHistory(customerId)
  // Where nothing can be sold the catalogue query stays disabled, and `findProduct` is undefined.
  const catalogue = useHistoryCatalog(Boolean(onConfigureLine))
  const { canViewProfit } = usePermissions()
  const { openTicket, viewer } = useOpenedTicket()
  // Together with the profit switch this is the view's own state. The key by customer resets both,
  // so a search never carries over to somebody else's history.
  const [search, setSearch] = useState("")
  // Off at each opening, as the customer may be looking at the screen too. Both this and the
  // permission are needed before a profit is drawn.
  const [isProfitOn, setIsProfitOn] = useState(false)
  // Grouping runs again only for new lines or another search text. Until the lines arrive it works
  // on an empty list.
  const groups = useMemo(() => groupLinesByInvoice(productLineFinder(lines ?? [])(search)), [lines, search])
  const name = customerDisplayName(customerName)
  // Taken from all lines and not from `groups`, so tickets and total stay the same during a
  // search. An empty history shows the title alone.
  const subtitle = `Historial de compras${lines?.length ? ` · ${historySummary(lines)}` : ""}`

  return (
    <div className="customer-view history">
      <header>
        <InitialsAvatar name={name} />
        <div className="heading">
          <Cut as="h3" text={name} />
          <p>{subtitle}</p>
        </div>
        <ViewModeSwitcher value={currentMode} onChange={onSelectMode} compact={currentMode === "drawer"} />
        {onClose && <IconButton icon={X} label="Cerrar historial" title="Cerrar" onClick={onClose} />}
      </header>
      <div className="filters">
        <SearchField
          className="max-w-none flex-1"
          placeholder="Buscar producto"
          ariaLabel="Buscar producto en el historial"
          inputRef={searchRef}
          value={search}
          onChange={setSearch}
          onKeyDown={(event) => {
            // On an empty field Escape is left alone and travels on to the container.
            if (event.key !== "Escape" || !search) return
            // This keystroke is used up by clearing the text, so the handlers further up must not
            // act on it as well.
            event.stopPropagation()
            setSearch("")
          }}
        />
        {canViewProfit && (
          <Button
            variant="outline"
            aria-pressed={isProfitOn}
            title={isProfitOn ? "Ocultar ganancia y margen" : "Mostrar ganancia y margen"}
            onClick={() => setIsProfitOn(!isProfitOn)}
          >
            {isProfitOn ? <Eye aria-hidden /> : <EyeOff aria-hidden />}
            Ganancias
          </Button>
        )}
      </div>
      {lines && catalogue.error && (
        <div className="px-4 pb-3">
          <LoadFailure what="el catálogo del POS" error={catalogue.error} onRetry={catalogue.refetch} />
        </div>
      )}
      <div className="list">
        {!lines && (isError ? <HistoryFailure onRetry={refetch} /> : <HistorySkeleton />)}
        {lines && groups.length === 0 && <NoLines search={search.trim()} onClear={() => setSearch("")} />}
        {groups.map((group) => (
          <PurchaseGroupSection
            key={group.key}
            group={group}
            showProfit={canViewProfit && isProfitOn}
            findProduct={catalogue.findProduct}
            onOpenTicket={openTicket}
            onConfigure={onConfigureLine}
          />
        ))}
      </div>
      <TicketViewer {...viewer} />
    </div>
  )
}

/**
 * Drawn only while no lines have been read at all. The wrapper around `onRetry` keeps the click
 * event out of `refetch`, which takes options as its argument.
 */
const HistoryFailure = ({ onRetry }: { onRetry(): void }) => (
  <ReportEmptyState
    icon={CircleAlert}
    title="No se pudo cargar el historial"
    hint="Revisa la conexión e inténtalo de nuevo."
    action={
      <Button variant="outline" onClick={() => onRetry()}>
        Reintentar
      </Button>
    }
  />
)

/**
 * Six fixed rows hold the place of the list. The label tells screen readers what the empty shapes
 * mean.
 */
const HistorySkeleton = () => (
  <div role="status" aria-label="Cargando historial" className="grid gap-6 p-4">
    {Array.from({ length: 6 }, (_, row) => (
      <div key={row} className="grid grid-cols-[1fr_auto] gap-2">
        <Skeleton className="h-3.5 w-3/5" />
        <Skeleton className="h-3.5 w-16" />
        <Skeleton className="h-3 w-24" />
      </div>
    ))}
  </div>
)

/**
 * Receives the trimmed text, so a field with only spaces counts as no search. A search without
 * matches offers to clear it; otherwise the customer has no purchases yet.
 */
const NoLines = ({ search, onClear }: { search: string; onClear(): void }) =>
  search ? (
    <ReportEmptyState
      icon={SearchX}
      title={`Ningún producto coincide con «${search}»`}
      hint="Busca con otra palabra o revisa la ortografía."
      action={
        <Button variant="outline" onClick={onClear}>
          Limpiar búsqueda
        </Button>
      }
    />
  ) : (
    <ReportEmptyState
      icon={ShoppingBag}
      title="Este cliente aún no tiene compras"
      hint="Cuando le vendas, aquí verás qué llevó, cuánto y a qué precio."
    />
  )
