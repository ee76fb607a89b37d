import type { UseQueryResult } from "@tanstack/react-query"
import { ArrowDownLeft, ArrowLeftRight, ArrowUpRight, Inbox, Scale } from "lucide-react"
import type { ReactNode } from "react"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { FinancialMovementRecord } from "../../../common/treasury/bank-accounts.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { LongList } from "../../shell/kit/long-list.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { conceptLabel, type Direction } from "./movement-views.ts"

const ROW_HEIGHT = 56

const DIRECTION_STYLE = {
  in: { icon: ArrowDownLeft, tile: "good", amount: "is-good", sign: "+" },
  out: { icon: ArrowUpRight, tile: "bad", amount: "is-bad", sign: "-" },
  transfer: { icon: ArrowLeftRight, tile: "info", amount: "", sign: "" },
}

export const nothingIn = (periodLabel: string) =>
  `No hay movimientos en el periodo seleccionado (${periodLabel.toLowerCase()})`

/** A total of a period; a dash where nothing moved. */
export const totalText = (total: number) => (total > 0 ? formatCurrency(total) : "—")

/** The body of a panel of movements: the rows, or why there are none. */
export function MovementList<Movement extends FinancialMovementRecord>({
  query,
  movements,
  emptyText,
  children,
}: {
  query: UseQueryResult
  movements: readonly Movement[]
  emptyText: string
  children: (movement: Movement) => ReactNode
}) {
  if (query.error) {
    return (
      <div className="p-4">
        <LoadFailure what="la lista de movimientos" error={query.error} onRetry={query.refetch} />
      </div>
    )
  }
  if (query.isPending) {
    return (
      <div role="status" aria-label="Cargando movimientos" className="grid gap-4 p-4">
        {[1, 2, 3].map((row) => (
          <Skeleton key={row} className="h-10" />
        ))}
      </div>
    )
  }
  if (movements.length === 0) {
    return (
      <div className="empty">
        <span className="glyph">
          <Inbox aria-hidden />
        </span>
        <strong>Sin movimientos</strong>
        {emptyText}
      </div>
    )
  }
  return (
    <LongList rows={movements} rowHeight={ROW_HEIGHT} ariaLabel="Movimientos" className="money-rows">
      {children}
    </LongList>
  )
}

export function MovementRow({
  movement: { concept, description, amount, created_at },
  direction,
  route,
}: {
  movement: FinancialMovementRecord
  direction: Direction
  /** The accounts that it touched, where the list is about more than one. */
  route?: string
}) {
  const style = DIRECTION_STYLE[direction]
  const Icon = concept === "ADJUSTMENT" ? Scale : style.icon
  const details = [route, description].filter(Boolean).join(" · ")
  return (
    <>
      <span className={joinClasses("tile", concept === "ADJUSTMENT" ? "violet" : style.tile)}>
        <Icon aria-hidden />
      </span>
      <div className="what">
        <b className="cut">{conceptLabel(concept)}</b>
        <small className="cut" title={details}>
          {details}
        </small>
      </div>
      <div className="figure">
        <b className={style.amount}>
          {style.sign}
          {formatCurrency(amount)}
        </b>
        <small>{formatInBogota(created_at, "D MMM YYYY · h:mm a")}</small>
      </div>
    </>
  )
}
