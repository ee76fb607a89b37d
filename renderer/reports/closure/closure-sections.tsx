/*
 * Turns a day's breakdown into the sections and rows a person reads. closureSections decides which
 * sections and lines there are, and the code here only draws them: each section hands its lines to
 * ClosureLines, each line goes through ClosureLineRow, which picks a layout by kind, and every row
 * ends in LineItem, where the text and colour of the amount are settled. The printed sheet enters
 * at ClosureLines with headings of its own, so a change to a row shows in both places.
 */
import type { ReactNode } from "react"
import { formatMargin } from "../../../common/formats/numbers.ts"
import { type ClosureLine, closureSections } from "../../../common/reports/closure-lines.ts"
import type { ClosureBreakdown } from "../../../common/reports/day-breakdown.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { formatBalance } from "../signed-money.ts"

/** Every line of a day's closure. */
export const ClosureBreakdownSections = ({
  b,
  hidePurchasePayments,
}: {
  b: ClosureBreakdown
  hidePurchasePayments?: boolean
}) =>
  closureSections(b, { hidePurchasePayments }).map(({ id, label, hint, lines, remark }) => (
    <section key={id} className="closure-section">
      <h3>{label}</h3>
      <p>{hint}</p>
      <ClosureLines lines={lines} />
      {remark && <p>{remark}</p>}
    </section>
  ))

/** The same lines on the screen and on the sheet; each has its own styles. */
export const ClosureLines = ({ lines }: { lines: ClosureLine[] }) => (
  <dl>
    {lines.map((line, place) => (
      <ClosureLineRow key={place} line={line} />
    ))}
  </dl>
)

/**
 * The kind also ends up as the CSS class of the row, so a new kind in ClosureLine falls to the
 * default branch and needs a style of its own name. Two kinds change theirs on the way: banks are
 * drawn as "detail" and deducted as "amount".
 */
function ClosureLineRow({ line }: { line: ClosureLine }) {
  const { kind, label } = line
  switch (kind) {
    case "caption":
    case "subcaption":
      return <LineItem kind={kind} label={label} />
    case "banks":
      // One line becomes as many rows as there are banks, keyed by bank name, so a name may stand
      // only once in a line. An empty list gives no row at all; the sheet puts in a substitute
      // before it comes here.
      return line.banks.map(({ bankName, amount }) => (
        <LineItem key={bankName} kind="detail" label={`${label} — ${bankName}`} value={amount} />
      ))
    case "subtotal":
      return (
        <LineItem kind={kind} label={label} value={line.amount}>
          {line.isOnCredit && <Badge tone="due">Crédito</Badge>}
          <small>
            Ganancia {formatBalance(line.profit)} · {formatMargin(line.margin)}
          </small>
        </LineItem>
      )
    case "profitability":
      return (
        <LineItem kind={kind} label={label} value={line.amount} positive>
          <Badge tone={line.amount < 0 ? "bad" : "good"}>{formatMargin(line.margin)}</Badge>
        </LineItem>
      )
    case "deducted":
      // A deduction is stored as a positive sum and shown with its sign turned: 5000 becomes
      // -5000, which LineItem makes red. Subtracting from 0 keeps a deduction of 0 a plain 0,
      // where a unary minus would give negative zero, which number formatting can show as "-0".
      return <LineItem kind="amount" label={label} value={0 - line.amount} />
    case "earned":
    case "realProfit":
      return <LineItem kind={kind} label={label} value={line.amount} positive />
    default:
      return <LineItem kind={kind} label={label} value={line.amount} />
  }
}

/** An amount of null is not known. Whatever it means, below zero it is red. */
function LineItem({
  kind,
  label,
  value,
  positive = false,
  children,
}: {
  kind: ClosureLine["kind"]
  label: string
  value?: number | null
  /** Green, unless it is below zero. */
  positive?: boolean
  children?: ReactNode
}) {
  // Null and undefined differ here: null is a figure that could not be had and shows a dash, while
  // undefined is a row without a figure, such as a caption, and stays empty.
  const text = value === null ? "—" : value === undefined ? "" : formatBalance(value)
  // Red comes first, so a positive row of -1 is red and one of 0 is green. A null counts as 0 for
  // the colour.
  const tone = (value ?? 0) < 0 ? "is-bad" : positive && "is-good"
  return (
    <div className={kind}>
      <dt>
        {label} {children}
      </dt>
      <dd className={joinClasses("money", tone)} title={text}>
        {text}
      </dd>
    </div>
  )
}
