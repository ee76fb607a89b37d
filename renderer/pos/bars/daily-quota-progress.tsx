/*
 * Draws the day's quota as a thin bar with its amounts. The figures come from buildDailyQuotaView
 * and the icon and colours from its tone; here they are just formatted and put into words.
 */
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { fillOf } from "../../shell/kit/figures/fills.ts"
import { showDailyQuotaBar, useAppSetting } from "../../shell/settings/app-settings.ts"
import { useBreakEvenProgress } from "../../shell/status/break-even.ts"
import { GOAL_LOOKS } from "../../shell/status/goal-tone.ts"
import { buildDailyQuotaView } from "./daily-quota.ts"

/**
 * The bar is a separate component so that its progress hook doesn't run while the setting is off
 * or still unknown.
 */
export const DailyQuotaProgress = () => (useAppSetting(showDailyQuotaBar).data?.enabled ? <QuotaBar /> : null)

function QuotaBar() {
  const view = buildDailyQuotaView(useBreakEvenProgress().data)
  // No view means that there is no quota to measure against.
  if (!view) return null
  const { Icon, text, fill } = GOAL_LOOKS[view.tone]
  const [achieved, remaining, surplus] = [view.achieved, view.remaining, view.surplus].map((amount) =>
    formatCurrency(amount),
  )
  // For 400 of 1000 this names 400 and 40%, then the missing 600 and 60%.
  const standing = view.isReached
    ? `¡Lograda! Excedente ${surplus}`
    : `Llevas ${achieved} (${view.percentLabel}) · Faltan ${remaining} (${view.remainingPercentLabel})`
  return (
    <div className="quota" title={`Cuota diaria ${formatCurrency(view.target)} · ${standing}`}>
      <div>
        <Icon aria-hidden className={text} />
        Cuota diaria
        <span className={text}>{view.percentLabel}</span>
      </div>
      <div className="bar thin" style={{ "--tone": fillOf(fill) }}>
        <i className="starting:w-0!" style={{ width: `${view.fillPct}%` }} />
      </div>
      <div>
        <span>{achieved}</span>
        <span className="font-normal">{view.isReached ? `+${surplus}` : `faltan ${remaining}`}</span>
      </div>
    </div>
  )
}
