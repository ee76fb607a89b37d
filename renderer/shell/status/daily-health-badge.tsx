import { Activity, type LucideIcon, TrendingDown, TrendingUp } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { useBreakEvenProgress } from "./break-even.ts"

const NEAR_SHARE = 0.4

/** How today stands against the day's share of the goal. */
export const resolveBadge = (
  dayProgress: number,
  dailyTarget: number,
  dayRealProfit: number,
): { tone: "is-good" | "is-due" | "is-bad"; Icon: LucideIcon; label: string } => {
  if (dayProgress >= 1) {
    const surplus = formatCurrency(dayRealProfit - dailyTarget)
    return { tone: "is-good", Icon: TrendingUp, label: `¡Meta lograda! +${surplus}` }
  }
  const missing = formatCurrency(dailyTarget - dayRealProfit)
  return dayProgress >= NEAR_SHARE
    ? { tone: "is-due", Icon: Activity, label: `Acercándose · faltan ${missing}` }
    : { tone: "is-bad", Icon: TrendingDown, label: `Día en rojo · -${missing} faltante` }
}

export function DailyHealthBadge() {
  const { data } = useBreakEvenProgress()
  if (!data?.configured) return null
  const { tone, Icon, label } = resolveBadge(data.dayProgress, data.dailyTarget, data.dayRealProfit)
  return (
    <span className={tone}>
      <Icon aria-hidden />
      {label}
    </span>
  )
}
