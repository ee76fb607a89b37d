/*
 * Draws one line of the balance as a button, with a hover card for its first records and a dialog
 * for all of them. Two flags drive both layers, and the preview stays shut for as long as the
 * dialog is open. Most of the data arrives with the line, but a line given a `detail` query has
 * its rows read later: opening the dialog tells the parent through onOpen, and the dialog waits
 * for that query. Until those rows arrive the preview can only tell how many products there are.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { ChevronRight } from "lucide-react"
import { HoverCard } from "radix-ui"
import { useState } from "react"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Dialog, DialogContent, DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { LongList } from "../../shell/kit/lists/long-list.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { type NetWorthDetailRow, type NetWorthLineData, percentOf } from "./net-worth-lines.ts"

/** "good" is owned, "bad" is owed. */
export type SideTone = "good" | "bad"

const PREVIEW_ROWS = 5
/**
 * In pixels, for the long list of the dialog. The preview gives its rows the same height through
 * h-12, which is 48 px at the default root size, so change both together.
 */
const ROW_HEIGHT = 48
/** Long enough to reach the preview with the pointer. */
const PREVIEW_CLOSE_MS = 160

/** A line of the balance: its records show on a hover, and all of them on a click. */
export function NetWorthLine({
  line,
  tone,
  sideTotal,
  onOpen,
  detail,
}: {
  line: NetWorthLineData
  tone: SideTone
  /**
   * The total of the side this line belongs to, which is the 100% of its share.
   */
  sideTotal: number
  /**
   * Called on each opening, not just the first, so it has to bear being repeated.
   */
  onOpen?: () => void
  /** For a line whose rows are read once somebody asks for them. */
  detail?: UseQueryResult<unknown>
}) {
  const { label, icon: Icon, amount, count } = line
  // What the pointer asks for, not what is shown: the card also needs records to show and a closed
  // dialog.
  const [isPreviewed, setPreviewed] = useState(false)
  const [isOpen, setOpen] = useState(false)
  // Judged by the count and not by the rows. A line whose rows are read on demand has none at
  // first, and would otherwise be disabled and never get to ask for them.
  const hasDetail = count > 0
  // An amount of 50 in a side of 200 gives 25. A negative amount gives 0, and one larger than its
  // side, possible when another line is negative, stops at 100. The progress bar takes the same
  // share as a fraction, 0.25.
  const share = Math.min(Math.max(percentOf(amount, sideTotal), 0), 100)
  // The preview flag is cleared as well, or the card would come back by itself once the dialog
  // closes. onOpen comes last and is where a parent can start reading the rows.
  const open = () => {
    setPreviewed(false)
    setOpen(true)
    onOpen?.()
  }
  return (
    <HoverCard.Root
      openDelay={0}
      closeDelay={PREVIEW_CLOSE_MS}
      open={isPreviewed && hasDetail && !isOpen}
      onOpenChange={setPreviewed}
    >
      <HoverCard.Trigger asChild>
        <button
          type="button"
          className={joinClasses("worth-line", tone)}
          disabled={!hasDetail}
          onClick={open}
          // Closing the dialog gives the focus back, which must not open the preview.
          onFocus={(event) => event.preventDefault()}
        >
          <span className={joinClasses("tile", tone)}>
            <Icon aria-hidden />
          </span>
          <span className="min-w-0 flex-1">
            <strong>{label}</strong>
            {hasDetail && <small>{formatCount(count, "registro", "registros")}</small>}
          </span>
          <b className={`money is-${tone}`}>{formatCurrency(amount)}</b>
          <ChevronRight aria-hidden className={joinClasses("quiet size-4", !hasDetail && "invisible")} />
          <span className="share">
            <ProgressBar thin tone={tone} value={share / 100} ariaLabel={`Parte de ${label.toLowerCase()}`} />
            {share}%
          </span>
        </button>
      </HoverCard.Trigger>
      <HoverCard.Portal>
        <HoverCard.Content
          side="right"
          align="start"
          sideOffset={8}
          collisionPadding={8}
          className="menu floating"
        >
          <Preview line={line} isListed={!detail} />
        </HoverCard.Content>
      </HoverCard.Portal>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="w-[560px]">
          <DialogTitle className="flex items-center gap-3">
            <span className={joinClasses("tile", tone)}>
              <Icon aria-hidden />
            </span>
            {label}
          </DialogTitle>
          <div className="worth-total">
            Total
            <b className={`money is-${tone}`}>{formatCurrency(amount)}</b>
          </div>
          {detail ? (
            <Loaded
              query={detail}
              text="No se pudo cargar el detalle."
              tellsStale
              waiting={
                <p role="status" className="quiet flex items-center gap-2">
                  <Spinner />
                  Cargando detalle…
                </p>
              }
            >
              {() => <Records line={line} />}
            </Loaded>
          ) : (
            <Records line={line} />
          )}
        </DialogContent>
      </Dialog>
    </HoverCard.Root>
  )
}

/**
 * Goes by the rows and not by the count, so a list that turns out empty says so, even if the line
 * announced records. For a line with a `detail` query this is rendered inside Loaded, which covers
 * the wait.
 */
const Records = ({ line: { label, amountLabel, rows } }: { line: NetWorthLineData }) =>
  rows.length === 0 ? (
    <ReportEmptyState title="Sin registros." />
  ) : (
    <div>
      <div className="worth-head">
        <span>Detalle</span>
        <span>{amountLabel}</span>
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: scrolled by keyboard */}
      <div className="worth-list" tabIndex={0}>
        <LongList rows={rows} rowHeight={ROW_HEIGHT} ariaLabel={label}>
          {(row) => <RowItem row={row} />}
        </LongList>
      </div>
    </div>
  )

/**
 * Shows the first rows the line holds at this moment. A line that is read on demand starts with
 * the sentence about its count and shows rows like the others once they have arrived.
 */
function Preview({
  line: { label, amount, count, rows },
  isListed,
}: {
  line: NetWorthLineData
  /** Otherwise its rows are products that may not have been read yet. */
  isListed: boolean
}) {
  // With 12 rows this is 7 and the hint reads "+7 más"; with 5 or fewer it is 0 or negative and
  // the plain hint is used.
  const hidden = rows.length - PREVIEW_ROWS
  return (
    <div className="w-80 p-2">
      <div className="flex justify-between gap-3 font-semibold">
        {label}
        <span className="money">{formatCurrency(amount)}</span>
      </div>
      {rows.slice(0, PREVIEW_ROWS).map((row) => (
        <div key={row.id} className="h-12">
          <RowItem row={row} />
        </div>
      ))}
      {!isListed && rows.length === 0 && (
        <p className="py-2 text-sm">{formatCount(count, "producto", "productos")} en existencia.</p>
      )}
      <p className="quiet text-xs">
        {hidden > 0 ? `+${hidden} más · clic para ver todo` : "Clic para ver el detalle"}
      </p>
    </div>
  )
}

/**
 * Shared by the preview and the dialog. The second line is left out when there is neither a
 * secondary text nor a tag; null and an empty text both count as none.
 */
const RowItem = ({ row: { primary, secondary, tag, amount } }: { row: NetWorthDetailRow }) => (
  <div className="worth-row">
    <div className="min-w-0 flex-1">
      <Cut as="div" text={primary} />
      {(secondary || tag) && (
        <div className="quiet flex items-center gap-2 text-xs">
          {secondary}
          {tag && <span className="pill">{tag}</span>}
        </div>
      )}
    </div>
    <span className="money">{formatCurrency(amount)}</span>
  </div>
)
