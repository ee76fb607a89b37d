/*
 * Stores the shop's lowest allowed margin and refuses sales that earn less. The rule lives in two
 * text settings, a switch and a JSON list, which each check reads again within the caller's
 * transaction. A sale below the minimum still passes when a privileged user asks for it; otherwise
 * a BusinessError carries a code, and the margin itself only for those who may see profits.
 */
import type { PosMarginsConfig } from "../../../common/access/app-settings.ts"
import { Decimal } from "../../../common/amounts.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { MINIMUM_MARGIN } from "../../../common/refusal-codes.ts"
import type { DataSource, Tx } from "../../database/data-source.ts"
import { readSettings, writeSetting } from "../../database/shop/business-settings.ts"
import { getCurrentUserOrNull, isPrivilegedUser } from "../../identity/acting-user.ts"

export const MARGIN_SETTINGS = ["pos_margins_enabled", "pos_margins"] as const

export async function getPosMarginsConfig(source: DataSource | Tx): Promise<PosMarginsConfig> {
  const settings = await readSettings(source, MARGIN_SETTINGS)
  return {
    enabled: settings.pos_margins_enabled === "true",
    margins: parseMargins(settings.pos_margins),
  }
}

/**
 * Both settings are written in the caller's transaction, so the switch and the list change
 * together or not at all.
 */
export async function setPosMarginsConfig(tx: Tx, { enabled, margins }: PosMarginsConfig): Promise<void> {
  await writeSetting(tx, "pos_margins_enabled", String(enabled))
  await writeSetting(tx, "pos_margins", JSON.stringify(margins))
}

/**
 * A missing setting, broken JSON or JSON that is not a list gives an empty list, and without a
 * first margin nothing is refused.
 */
function parseMargins(text = "[]"): number[] {
  try {
    const list: unknown = JSON.parse(text)
    return Array.isArray(list) ? list.map(Number).filter(Number.isFinite) : []
  } catch {
    return []
  }
}

/** An owner may do what the rules refuse to others, when the request asks for it. */
export const mayOverride = (asked: boolean | undefined): boolean => {
  const user = getCurrentUserOrNull()
  return asked === true && user !== null && isPrivilegedUser(user)
}

/** Beside the price the margin tells the cost. */
async function seesProfit(tx: Tx): Promise<boolean> {
  const user = getCurrentUserOrNull()
  // Only employees need the permission; a call without a user counts as allowed. An employee
  // without a row in the table is not.
  if (user?.account !== "employee") return true
  const employee = await tx
    .selectFrom("employees")
    .select("can_view_profit")
    .where("user_id", "=", user.user_id)
    .executeTakeFirst()
  return employee?.can_view_profit === true
}

export interface MarginCheck {
  total: number
  cost: number
  overrideMargin: boolean | undefined
  /** "El margen de la venta": how the refusal begins. */
  subject: string
}

/** Refuses a sale that earns less than the shop allows. */
export async function assertMarginAboveMinimum(
  tx: Tx,
  { total, cost, overrideMargin, subject }: MarginCheck,
): Promise<void> {
  const { enabled, margins } = await getPosMarginsConfig(tx)
  // Only the first margin of the list is a limit here.
  const minimum = margins[0]
  // A total of 0 must leave before the division below.
  if (!enabled || minimum === undefined || total <= 0) return
  // The margin is a share of the price, not of the cost: a total of 100 with a cost of 80 gives
  // 20. A margin equal to the minimum passes.
  const margin = new Decimal(total).minus(cost).dividedBy(total).times(100)
  if (margin.gte(minimum) || mayOverride(overrideMargin)) return
  const shown = (await seesProfit(tx)) ? ` (${margin.toFixed(2)}%)` : ""
  throw new BusinessError(`${subject}${shown} está por debajo del mínimo permitido (${minimum}%).`, {
    code: MINIMUM_MARGIN,
  })
}
