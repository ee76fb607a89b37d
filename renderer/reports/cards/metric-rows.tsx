import type { ReactNode } from "react"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { formatBalance } from "../signed-money.ts"

const TONES = { asset: "is-good", liability: "is-bad", info: "is-info", neutral: "" }

/** What an amount means: "asset" comes in or is earned, "liability" goes out or is owed. */
type RowTone = keyof typeof TONES

interface Row {
  label: ReactNode
  value: number
  tone?: RowTone
}

/** Lines with amounts, under an optional heading. */
export const MetricSection = ({
  title,
  note,
  children,
}: {
  title?: string
  note?: string
  children: ReactNode
}) => (
  <div className="figure-lines">
    {title && <h3>{title}</h3>}
    <dl>{children}</dl>
    {note && <p>{note}</p>}
  </div>
)

export const MetricRow = ({ label, value, tone = "neutral", hint }: Row & { hint?: ReactNode }) => (
  <div className="line">
    <dt>
      {label}
      {hint && <small>{hint}</small>}
    </dt>
    <Amount value={value} tone={tone} />
  </div>
)

/** What the lines above it come to; a `strong` one is what the card is about. */
export const ResultRow = ({ label, value, tone = "neutral", strong = false }: Row & { strong?: boolean }) => (
  <div className={joinClasses("line", strong ? "strong" : "sum")}>
    <dt>{label}</dt>
    <Amount value={value} tone={tone} />
  </div>
)

/** Nothing came in or went out with a 0. */
const Amount = ({ value, tone }: { value: number; tone: RowTone }) => (
  <dd className={joinClasses("money", value !== 0 && TONES[tone])}>{formatBalance(value)}</dd>
)
