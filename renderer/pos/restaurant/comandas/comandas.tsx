/*
 * Draws the kitchen's board for one day, with its toolbar and the list of hidden orders. A ticking
 * clock gives the current moment, from which come today, the day shown and the ages in the rows.
 * The orders read for that day are split into visible and hidden ones, and both lists are drawn by
 * the same row builder. Reads come from a timer, a realtime event or the refresh button. Until the
 * orders and the profile have been asked for, or when a read fails, counts and lists are withheld,
 * so that no one takes a missing answer for an empty kitchen.
 */
import { ClipboardList, EyeOff, RefreshCw, RotateCcw } from "lucide-react"
import { useState } from "react"
import { businessToday, type DayText } from "../../../../common/business-day.ts"
import { formatCount } from "../../../../common/formats/numbers.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import { Waiting } from "../../../shell/forms/fresh-read.tsx"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { useRunning } from "../../../shell/forms/use-running.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { DayField, tellIfFuture } from "../../../shell/kit/fields/day-input.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { useSeenFirst } from "../../../shell/kit/layers/stray-clicks.ts"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { TitleBar } from "../../../shell/kit/sections/title-bar.tsx"
import { useLoadProfile } from "../../../shell/profile/profile.ts"
import { useLiveTick } from "../../../shell/use-live-tick.ts"
import { ComandaRow } from "./comanda-row.tsx"
import { formatComandaDateLabel } from "./comanda-times.ts"
import { useComandas, useComandasRealtime } from "./comandas-queries.ts"
import { useHiddenComandas } from "./use-hidden-comandas.ts"

/**
 * Ages and the change of day can lag behind by up to this much.
 */
const TICK_MS = 30_000

/** What the kitchen has open all day: the orders in preparation. */
export function Comandas() {
  const now = useLiveTick(TICK_MS)
  // Taken from the ticking clock, so a board left open moves on to the new day without a reload.
  const today = businessToday(now)
  // The hidden orders are kept by business.
  const { isFetched: hasAskedForProfile } = useLoadProfile()
  /** The chosen day, until midnight: then the board shows the new day, or its orders would be missed. */
  const [chosen, choose] = useState({ day: today, on: today })
  // A choice counts only on the day it was made: with 8 March chosen on the 10th, the board shows
  // the 8th until the 10th is over, and then the 11th.
  const day = chosen.on === today ? chosen.day : today
  // Stores the current day along with the choice; without it the choice would never lapse.
  const selectDay = (next: DayText) => choose({ day: next, on: today })

  const { comandas, isLoading, isError, error, refetch } = useComandas(day)
  useComandasRealtime()
  // Positions and the count in the header follow visible, so hiding the second of three orders
  // makes the third number 2.
  const { visible, hidden, hide, restore, restoreAll } = useHiddenComandas(comandas)
  // The cook who reaches for an order must not put away the one that has moved up.
  const clicks = useSeenFirst(visible)
  // Before the profile is there, it isn't known which orders were put away, and they could appear
  // as if still to be cooked.
  const isWaiting = isLoading || !hasAskedForProfile
  // While loading, comandas is an empty list, just as on a day without orders. The count, the
  // buttons and the empty-day text therefore depend on this flag and not on the list alone.
  const isShown = !isWaiting && !isError

  // Holds ids, not positions, so a card stays collapsed when it moves up, and a new order starts
  // expanded. Ids of orders that have gone may remain in it.
  const [collapsed, setCollapsed] = useState<ReadonlySet<number>>(new Set())
  // Stays on when the last hidden order is restored, so the section opens again by itself with the
  // next one that is hidden.
  const [showsHidden, setShowsHidden] = useState(false)
  // Makes the refresh icon spin for a read that was asked for by hand; the periodic reads leave it
  // still.
  const [isRefreshing, run] = useRunning()
  const isToday = day === today
  // Checks the visible orders rather than the size of the set, which may hold ids of hidden or
  // past orders. One new order makes it false, and the button offers to collapse again. An empty
  // list gives true, but then the button isn't drawn.
  const isAllCollapsed = visible.every(({ id }) => collapsed.has(id))

  // Serves both lists, each numbered from 1. Rows are keyed by id, so React keeps a row with its
  // order when positions shift. The symmetric difference adds an id that is missing and removes
  // one that is there, and gives a new set, which React needs to notice the change.
  const rowsOf = (rows: Comanda[], hiddenMode: boolean) =>
    rows.map((comanda, index) => (
      <ComandaRow
        key={comanda.id}
        comanda={comanda}
        position={index + 1}
        nowMs={now.getTime()}
        isToday={isToday}
        expanded={!collapsed.has(comanda.id)}
        onToggle={(id) => setCollapsed(collapsed.symmetricDifference(new Set([id])))}
        onHide={hide}
        hiddenMode={hiddenMode}
        onRestore={restore}
      />
    ))

  // The day field and the refresh button stay in place while loading and after a failure, so
  // another day can be tried. Days are written year first, so comparing them as text puts them in
  // date order, and a later day than today is not taken.
  return (
    <div className="comandas">
      <TitleBar />
      <header>
        <span className="tile info lg">
          <ClipboardList aria-hidden />
        </span>
        <div>
          <h1>Comandas</h1>
          <p>Pedidos en preparación · del más antiguo al más reciente</p>
        </div>
        {isShown && <strong>{formatCount(visible.length, "pedido", "pedidos")}</strong>}
        <IconButton
          icon={RefreshCw}
          label="Actualizar"
          size="icon"
          className={isLoading || isRefreshing ? "[&>svg]:animate-spin" : undefined}
          onClick={() => run(refetch)}
        />
      </header>
      <div className="toolbar">
        <DayField
          className="date-range"
          aria-label="Filtrar comandas por día"
          value={day}
          max={today}
          // Emptied, it is today.
          onDayChange={(typed) => typed <= today && selectDay(typed || today)}
          onBlur={({ target }) => tellIfFuture(target.value, today)}
        />
        <Badge tone={isToday ? "primary" : "due"}>{formatComandaDateLabel(day, today)}</Badge>
        {!isToday && (
          <Button variant="outline" onClick={() => selectDay(today)}>
            Ir a hoy
          </Button>
        )}
        <span className="flex-1" />
        {isShown && hidden.length > 0 && (
          <Button
            variant="outline"
            aria-pressed={showsHidden}
            className={showsHidden ? "on" : undefined}
            onClick={() => setShowsHidden(!showsHidden)}
          >
            <EyeOff aria-hidden />
            {formatCount(hidden.length, "oculta", "ocultas")}
          </Button>
        )}
        {isShown && visible.length > 0 && (
          <Button
            variant="outline"
            onClick={() => setCollapsed(new Set(isAllCollapsed ? [] : visible.map(({ id }) => id)))}
          >
            {isAllCollapsed ? "Expandir todo" : "Colapsar todo"}
          </Button>
        )}
      </div>
      <main {...clicks}>
        <Loaded
          // A board that could not be read again would pass for what is to be cooked now.
          query={{ data: isShown ? comandas : undefined, error, refetch }}
          text="No se pudieron cargar las comandas."
          waiting={<Waiting>Cargando comandas…</Waiting>}
        >
          {() =>
            comandas.length === 0 ? (
              <ReportEmptyState
                icon={ClipboardList}
                {...(isToday
                  ? {
                      title: "No hay pedidos en preparación",
                      hint: "Los pedidos nuevos aparecerán aquí al instante.",
                    }
                  : {
                      title: "Sin pedidos pendientes este día",
                      hint: "Prueba con otro día o vuelve a hoy.",
                    })}
              />
            ) : (
              <>
                {visible.length > 0 ? (
                  <ul className="board" aria-label="Pedidos en preparación">
                    {rowsOf(visible, false)}
                  </ul>
                ) : (
                  <ReportEmptyState icon={EyeOff} title="Todas las comandas están ocultas" />
                )}
                {showsHidden && hidden.length > 0 && (
                  <section>
                    <h2>
                      <EyeOff aria-hidden />
                      Ocultas ({hidden.length})
                    </h2>
                    <Button variant="ghost" size="sm" onClick={restoreAll}>
                      <RotateCcw aria-hidden />
                      Restaurar todas
                    </Button>
                    <ul className="board" aria-label="Comandas ocultas">
                      {rowsOf(hidden, true)}
                    </ul>
                  </section>
                )}
              </>
            )
          }
        </Loaded>
      </main>
    </div>
  )
}
