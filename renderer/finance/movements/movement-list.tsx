/*
 * Draws financial movements as a list and as single rows. MovementList adds the wording for
 * movements to MoneyList and leaves each row to its `children`; MovementRow is the content for
 * such a row, coloured and signed by the direction it is given. The two text helpers word an empty
 * period and a total.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { ArrowDownLeft, ArrowLeftRight, ArrowUpRight, Scale } from "lucide-react"
import type { ReactNode } from "react"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { FinancialMovementRecord } from "../../../common/treasury/bank-accounts.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { MoneyList } from "./money-list.tsx"
import { conceptLabel, type Direction } from "./movement-views.ts"

const DIRECTION_STYLE = {
  in: { icon: ArrowDownLeft, tile: "good", amount: "is-good", sign: "+" },
  out: { icon: ArrowUpRight, tile: "bad", amount: "is-bad", sign: "-" },
  transfer: { icon: ArrowLeftRight, tile: "info", amount: "", sign: "" },
}

/**
 * The label is put in lower case because it lands in the middle of a sentence.
 */
export const nothingIn = (periodLabel: string) =>
  `No hay movimientos en el periodo seleccionado (${periodLabel.toLowerCase()})`

/** A total of a period; a dash where nothing moved. */
export const totalText = (total: number) => (total > 0 ? formatCurrency(total) : "—")

/**
 * Generic so that `children` receives the caller's own kind of movement, with any fields beyond
 * the base record.
 */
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
  return (
    <MoneyList
      of="movimientos"
      query={query}
      rows={movements}
      empty={<ReportEmptyState title="Sin movimientos" hint={emptyText} />}
    >
      {children}
    </MoneyList>
  )
}

export function MovementRow({
  movement: { concept, description, amount, created_at },
  direction,
  route,
}: {
  movement: FinancialMovementRecord
  /**
   * Passed in because it depends on who looks: a movement of type "TRANSFER" is "in" for one
   * account but "transfer" for the whole business.
   */
  direction: Direction
  /** The accounts that it touched, where the list is about more than one. */
  route?: string
}) {
  const style = DIRECTION_STYLE[direction]
  // An adjustment has its own icon and tile colour, yet its amount still takes the sign and colour
  // of the direction.
  const Icon = concept === "ADJUSTMENT" ? Scale : style.icon
  // Absent or empty parts are dropped first, so a row with only a description gets no stray
  // separator.
  const details = [route, description].filter(Boolean).join(" · ")
  return (
    <>
      <span className={joinClasses("tile", concept === "ADJUSTMENT" ? "violet" : style.tile)}>
        <Icon aria-hidden />
      </span>
      <div className="what">
        <Cut as="b" text={conceptLabel(concept)} />
        <Cut as="small" text={details} />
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
