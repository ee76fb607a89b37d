/*
 * Shows a supplier's open purchases in a dialog and lets one be picked. The query hook reads and
 * merges them once the dialog is open with a supplier, its totals feed the figures and the tab
 * counts, and its items go through the chosen filter into the rows. Filtering happens here on what
 * was already read, so changing tabs asks for nothing new. A pick only reports the purchase's id;
 * the parent opens it and answers through `loadingPurchaseId` and `selectError`.
 */
import { ChevronRight, CircleCheckBig } from "lucide-react"
import { useState } from "react"
import { formatInMachineZone } from "../../../../common/formats/date-time.ts"
import { formatCount, formatCurrency } from "../../../../common/formats/numbers.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { StatStrip } from "../../../shell/kit/figures/summary.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { Skeleton } from "../../../shell/kit/skeleton.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import type { ActiveSupplier } from "../purchase-store.ts"
import { type OpenPurchaseItem, useSupplierOpenPurchases } from "./open-purchases.ts"

/**
 * These names are the keys of `PASSES` and of `countOf` too, so a new filter needs an entry in
 * both, and a tab.
 */
type Filter = "all" | "unpaid" | "not_received"

/**
 * The last two overlap: a purchase neither paid nor received passes both. "all" needs no test, as
 * the items hold nothing that is both paid and received.
 */
const PASSES: Record<Filter, (item: OpenPurchaseItem) => boolean> = {
  all: () => true,
  unpaid: (item) => !item.is_paid,
  not_received: (item) => !item.is_received,
}

/**
 * What the rows need from the parent. The dialog passes it through untouched as its rest props.
 */
interface Selection {
  onSelectPurchase(purchaseId: number): void
  /** The purchase that is being opened; meanwhile no other can be. */
  loadingPurchaseId?: number | null
}

/** What the supplier is still owed or has yet to deliver, to look at while their next purchase is entered. */
export function SupplierOpenPurchasesModal({
  open,
  onOpenChange,
  supplier,
  selectError = null,
  ...selection
}: Selection & {
  /**
   * Decides about reading as well as showing: while it is false the query is disabled.
   */
  open: boolean
  onOpenChange(open: boolean): void
  supplier: ActiveSupplier | null
  /**
   * Shown above the list, which stays in place so that another purchase can be tried.
   */
  selectError?: string | null
}) {
  // Held outside the dialog's content, so closing the dialog doesn't by itself put the filter back
  // to "all".
  const [filter, setFilter] = useState<Filter>("all")
  // The hook takes null as "don't read", which covers both a closed dialog and a missing supplier.
  const reading = useSupplierOpenPurchases(open && supplier ? supplier.id : null)
  const { data } = reading
  // Undefined until the data is there. The counts needn't add up: one unpaid, one not received and
  // one that is both make 3 in all, 2 unpaid and 2 not received.
  const countOf = {
    all: data?.items.length,
    unpaid: data?.unpaid_count,
    not_received: data?.not_received_count,
  }
  // `??` keeps a count of 0 as 0; only an unknown one becomes a dash.
  const tab = (value: Filter, name: string) => ({
    value,
    label: (
      <>
        {name} <Badge>{countOf[value] ?? "—"}</Badge>
      </>
    ),
  })
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="w-[600px]">
        <DialogHeader>
          <p className="quiet text-xs">Compras abiertas</p>
          <DialogTitle>{supplier?.legal_name ?? "Proveedor"}</DialogTitle>
          <DialogDescription className="sr">
            Compras del proveedor pendientes de pago o de recepción. Elige una para previsualizarla.
          </DialogDescription>
        </DialogHeader>
        <StatStrip
          ariaLabel="Resumen de las compras abiertas"
          items={[
            {
              label: "Saldo por pagar",
              value: data ? formatCurrency(data.total_balance) : "—",
              valueClassName: data && data.total_balance > 0 ? "is-bad" : undefined,
            },
            {
              label: "Sin recibir",
              value: data ? formatCount(data.not_received_count, "compra", "compras") : "—",
              valueClassName: data && data.not_received_count > 0 ? "is-due" : undefined,
            },
          ]}
        />
        <SegmentedControl
          ariaLabel="Filtrar compras"
          value={filter}
          onChange={setFilter}
          options={[tab("all", "Todas"), tab("unpaid", "Por pagar"), tab("not_received", "Sin recibir")]}
        />
        {selectError && <Alert variant="destructive">{selectError}</Alert>}
        <div className="-mx-2 min-h-52">
          <Loaded
            query={reading}
            text="No se pudieron cargar las compras."
            waiting={
              <section aria-busy aria-label="Cargando compras" className="grid gap-2 px-2">
                <Skeleton className="h-14" />
                <Skeleton className="h-14" />
                <Skeleton className="h-14" />
              </section>
            }
          >
            {({ items }) => <PurchaseRows items={items} filter={filter} {...selection} />}
          </Loaded>
        </div>
      </DialogContent>
    </Dialog>
  )
}

/**
 * The default of null matters: an omitted `loadingPurchaseId` would be undefined, which differs
 * from null, and would disable all the rows.
 */
function PurchaseRows({
  items,
  filter,
  loadingPurchaseId = null,
  onSelectPurchase,
}: Selection & { items: OpenPurchaseItem[]; filter: Filter }) {
  // Filtering keeps the order, so the rows stay newest first.
  const shown = items.filter(PASSES[filter])
  if (shown.length === 0) {
    // Two kinds of empty: with items left under other filters only this filter has nothing, and
    // without any the supplier is settled and the hint is added.
    return (
      <ReportEmptyState
        icon={CircleCheckBig}
        title={items.length > 0 ? "Nada en este filtro" : "Todo al día con este proveedor"}
        hint={items.length === 0 && "No hay compras por pagar ni por recibir."}
      />
    )
  }
  // One purchase being opened disables every row, its own included, so that a second can't be
  // picked meanwhile.
  return shown.map((item) => (
    <PurchaseRow
      key={item.purchase.id}
      item={item}
      isLoading={item.purchase.id === loadingPurchaseId}
      disabled={loadingPurchaseId !== null}
      onSelect={() => onSelectPurchase(item.purchase.id)}
    />
  ))
}

/**
 * One purchase as a button. The row being opened is disabled like the rest, but `aria-busy` keeps
 * it at full opacity while the others fade, and a spinner takes the place of its arrow. A paid one
 * shows its total; an unpaid one shows the balance first, then the total it is part of.
 */
function PurchaseRow({
  item: { purchase, balance, is_paid, is_received },
  isLoading,
  disabled,
  onSelect,
}: {
  item: OpenPurchaseItem
  isLoading: boolean
  disabled: boolean
  onSelect(): void
}) {
  const { purchase_number, invoice_number, invoice_date, created_at, total } = purchase
  // An empty number counts as none, just like null. The date below does the same with `||`:
  // without an invoice date the day of creation is shown.
  const document = invoice_number ? `Factura ${invoice_number}` : "Remisión"
  return (
    <button
      type="button"
      className="picker-row py-2 disabled:opacity-45 aria-busy:opacity-100"
      aria-label={`Ver compra ${purchase_number}`}
      aria-busy={isLoading || undefined}
      disabled={disabled}
      onClick={onSelect}
    >
      <span className="min-w-0 flex-1">
        <Cut as="strong" text={purchase_number} />
        <Cut
          as="small"
          text={`${document} · ${formatInMachineZone(invoice_date || created_at, "DD MMM YYYY")}`}
        />
      </span>
      <Badge tone={is_paid ? "good" : "bad"}>{is_paid ? "Pagada" : "Por pagar"}</Badge>
      <Badge tone={is_received ? "good" : "due"}>{is_received ? "Recibida" : "Sin recibir"}</Badge>
      <span className="money min-w-28 flex-none text-right">
        {is_paid ? (
          formatCurrency(total)
        ) : (
          <>
            <strong className="is-bad">{formatCurrency(balance)}</strong>
            <small>de {formatCurrency(total)}</small>
          </>
        )}
      </span>
      {isLoading ? <Spinner /> : <ChevronRight aria-hidden className="size-4 flex-none" />}
    </button>
  )
}
