/*
 * Shows in one line how today's profit stands against today's target. The share reached picks look
 * and label, and nothing is drawn until the figures are there and `configured` holds.
 */
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { useBreakEvenProgress } from "./break-even.ts"
import { GOAL_LOOKS, resolveGoalTone } from "./goal-tone.ts"

/** How today stands against the day's share of the goal. */
export const resolveBadge = (dayProgress: number, dailyTarget: number, dayRealProfit: number) => {
  const tone = resolveGoalTone(dayProgress)
  // The sign is dropped because the label tells a surplus from a lack: a target of 100_000 and a
  // profit of 40_000 give 60_000.
  const gap = formatCurrency(Math.abs(dailyTarget - dayRealProfit))
  const labels = {
    success: `¡Meta lograda! +${gap}`,
    warning: `Acercándose · faltan ${gap}`,
    danger: `Día en rojo · -${gap} faltante`,
  }
  return { tone: GOAL_LOOKS[tone].text, Icon: GOAL_LOOKS[tone].Icon, label: labels[tone] }
}

export function DailyHealthBadge() {
  const { data } = useBreakEvenProgress()
  if (!data?.configured) return null
  const { tone, Icon, label } = resolveBadge(data.dayProgress, data.dailyTarget, data.dayRealProfit)
  return (
    <span className={tone} title="Es la cuota de hoy. La meta del mes está en Inicio.">
      <Icon aria-hidden />
      {label}
    </span>
  )
}
