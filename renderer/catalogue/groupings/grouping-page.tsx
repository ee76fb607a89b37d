/*
 * Draws the page of one kind of grouping from its texts, icon, service and form store: a header,
 * figures, the cards and the products of the selected card. Creating and editing only open the
 * store; the dialog that listens to it is rendered by the caller beside this page. Archiving goes
 * straight to the service, which has the inventory queries read again, and the card disappears
 * once the new list no longer has it.
 */
import { Archive, type LucideIcon, Pencil, Plus } from "lucide-react"
import { type ReactNode, useState } from "react"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { StatCard } from "../../shell/kit/figures/summary.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useFocusInRows } from "../../shell/kit/lists/use-focus-in-rows.ts"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import type { Grouping, GroupingService } from "./grouping-service.ts"
import { RelatedProductsPanel } from "./related-products-panel.tsx"

export interface GroupingTexts {
  title: string
  subtitle: string
  /** "Empaque" */
  kind: string
  create: string
  total: string
  totalCaption: string
  none: string
  noneHint: string
  archiveWarning: string
  noProducts: string
}

/** What a card shows besides its name. */
interface CardExtras {
  detail?: ReactNode
  /**
   * Drawn outside the card's main button, so it may be interactive, like a switch. The detail sits
   * inside that button and should hold nothing clickable.
   */
  control?: ReactNode
  isDimmed?: boolean
}

/**
 * The page passes these on whole to its card list. moreStats is kept apart because only the page
 * uses it.
 */
interface GroupingProps<Row extends Grouping> {
  texts: GroupingTexts
  icon: LucideIcon
  service: GroupingService<Row>
  store: FormStore<Row>
  /**
   * Called inside the loop over the rows, so it must not call hooks itself: their number would
   * change with the list. A hook belongs in a component that it returns.
   */
  extrasOf: (row: Row) => CardExtras
}

/** The page of the packagings or of the categories: their cards, and the products of the selected one. */
export function GroupingPage<Row extends Grouping>({
  moreStats,
  ...props
}: GroupingProps<Row> & { moreStats?: ReactNode }) {
  const { texts, icon: Icon, service, store } = props
  // rows is an empty list before the first answer, so isRead, not the length, tells "not read yet"
  // from "none registered". That is why the figure shows a dash and Loaded is given undefined
  // until then.
  const { data: rows, isRead, error, refetch } = service.useList()

  const createButton = (variant?: "outline") => (
    <Button variant={variant} onClick={() => store.openCreate()}>
      <Plus aria-hidden />
      {texts.create}
    </Button>
  )

  return (
    <div className="grid grid-cols-1 gap-4">
      <ReportHeader title={texts.title} subtitle={texts.subtitle} actions={createButton()} />
      <div className="grouping-grid">
        <StatCard
          title={texts.total}
          value={isRead ? formatNumber(rows.length) : "—"}
          description={texts.totalCaption}
          icon={<Icon aria-hidden />}
        />
        {moreStats}
      </div>
      <Loaded
        query={{ data: isRead ? rows : undefined, error, refetch }}
        what="la lista"
        tellsStale
        waiting={
          <div className="grouping-grid" aria-busy>
            {[1, 2, 3].map((place) => (
              <Skeleton key={place} className="h-[62px]" />
            ))}
          </div>
        }
      >
        {() => {
          // Tested before the error, so that rows kept from an earlier read are still drawn when a
          // later read fails.
          if (rows.length > 0) return <Cards rows={rows} {...props} />
          // An empty list next to an error does not prove that nothing is registered, so the
          // invitation to create the first one is held back.
          if (error) return null
          return (
            <ReportEmptyState
              icon={Icon}
              title={texts.none}
              hint={texts.noneHint}
              action={createButton("outline")}
            />
          )
        }}
      </Loaded>
    </div>
  )
}

function Cards<Row extends Grouping>({
  rows,
  texts,
  icon: Icon,
  service,
  store,
  extrasOf,
}: GroupingProps<Row> & { rows: Row[] }) {
  // Holds the id and not the row: reading the list again can bring new row objects, and the id
  // then finds the current one with its current name.
  const [selectedId, setSelectedId] = useState<number>()
  // Undefined when nothing is selected and also when the selected row has left the list, for
  // example after it was archived; the panel then goes without any further step. The row comes
  // from this same array, so comparing with === below finds its card.
  const selected = rows.find(({ id }) => id === selectedId)
  // "Categoría" becomes "categoría", for labels such as "Archivar categoría".
  const noun = texts.kind.toLowerCase()

  // One flag serves the whole list: while an archive request runs, the archive button of each card
  // is disabled.
  const [isArchiving, run] = useRunning()
  const askToArchive = async (id: number) => {
    // The question is awaited outside run, so isArchiving covers the request and not the time the
    // user takes to answer. A failed request is caught here, because the click handler does not
    // wait for this promise.
    if (await bridge().dialog.confirm(texts.archiveWarning, `¿Archivar ${noun}?`))
      await run(() => service.archive(id).catch(failureAlert("No se pudo archivar.", "Error al archivar")))
  }

  return (
    <div className={joinClasses(selected && "with-related")}>
      <ul className="grouping-grid" aria-label={texts.title} {...useFocusInRows(rows)}>
        {rows.map((row) => {
          const { detail, control, isDimmed } = extrasOf(row)
          return (
            <li key={row.id} className="grouping-card">
              <button
                type="button"
                aria-pressed={row === selected}
                title={row.name}
                onClick={() => setSelectedId(row.id)}
              >
                <span className={joinClasses("tile", !isDimmed && "info")}>
                  <Icon aria-hidden />
                </span>
                <span className="min-w-0">
                  <Cut as="b" className={isDimmed ? "quiet" : ""} text={row.name} />
                  {detail}
                </span>
              </button>
              <span className="on-hover">
                <IconButton icon={Pencil} label={`Editar ${noun}`} onClick={() => store.openEdit(row.id)} />
                <IconButton
                  icon={Archive}
                  label={`Archivar ${noun}`}
                  disabled={isArchiving}
                  onClick={() => askToArchive(row.id)}
                />
              </span>
              {control}
            </li>
          )
        })}
      </ul>
      {selected && (
        <ProductsOf
          key={selected.id}
          row={selected}
          service={service}
          texts={texts}
          onClose={() => setSelectedId(undefined)}
        />
      )}
    </div>
  )
}

/**
 * A component of its own, so that the useProductsOf hook runs only while a row is selected; called
 * in Cards it would need an id even without a selection. Its key is the row's id, so choosing
 * another grouping mounts a new panel and no scroll position carries over.
 */
const ProductsOf = <Row extends Grouping>({
  row,
  service,
  texts,
  onClose,
}: {
  row: Row
  service: GroupingService<Row>
  texts: GroupingTexts
  onClose: () => void
}) => (
  <RelatedProductsPanel
    title={`${texts.kind}: ${row.name}`}
    query={service.useProductsOf(row.id)}
    emptyMessage={texts.noProducts}
    onClose={onClose}
  />
)
