/*
 * Draws a debt split by how near its due day is, as a bar with a legend below. Both are built from
 * the same segments and take their colours from one table, so a piece of the bar matches its
 * entry. The bar leaves out segments without a balance, while the legend keeps them, dimmed.
 */
import { formatCount, formatCurrency } from "../../../../common/formats/numbers.ts"
import {
  type AgingBucket,
  type buildAgingSegments,
  MIN_SEGMENT_SHARE,
} from "../../../../common/purchasing/payables.ts"
import { type FillTone, fillOf } from "../../../shell/kit/figures/fills.ts"
import { joinClasses } from "../../../shell/kit/join-classes.ts"

/** "2 compras" */
export const countPurchases = (count: number) => formatCount(count, "compra", "compras")

/**
 * The type asks for an entry per bucket, so a new bucket does not compile until it has a look
 * here. Buckets without `text` show their sum in the ordinary colour.
 */
const LOOKS: Record<AgingBucket, { fill: FillTone; text?: string }> = {
  overdue: { fill: "bad", text: "is-bad" },
  due_soon: { fill: "due", text: "is-due" },
  upcoming: { fill: "primary" },
  no_due: { fill: "muted" },
}

/** How much of the debt is how near. */
export function PayablesAging({ segments }: { segments: ReturnType<typeof buildAgingSegments> }) {
  // Must come before the minimum share is applied, which would otherwise give an empty segment a
  // visible piece. With 0 overdue, 200.000 due soon, 9.000 later and 800.000 without a term, the
  // bar has three pieces and the legend four entries. The shares act as flex weights, so raising a
  // small one merely narrows the others.
  const owed = segments.filter(({ balance }) => balance > 0)
  return (
    <>
      <div
        role="img"
        className="aging"
        aria-label={owed.map(({ label, balance }) => `${label}: ${formatCurrency(balance)}`).join(", ")}
      >
        {owed.map(({ key, share }) => (
          <i
            key={key}
            style={{
              flex: Math.max(share, MIN_SEGMENT_SHARE),
              background: `hsl(${fillOf(LOOKS[key].fill)})`,
            }}
          />
        ))}
      </div>
      <dl className="aging-legend">
        {segments.map(({ key, label, count, balance }) => (
          <div key={key} className={joinClasses(balance <= 0 && "dimmed")}>
            <dt>
              <i aria-hidden style={{ background: `hsl(${fillOf(LOOKS[key].fill)})` }} />
              {label}
            </dt>
            <dd className={joinClasses("money", balance > 0 ? LOOKS[key].text : "quiet")}>
              {formatCurrency(balance)}
              {count > 0 && <small>{countPurchases(count)}</small>}
            </dd>
          </div>
        ))}
      </dl>
    </>
  )
}
