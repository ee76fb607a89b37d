import { Activity, TrendingDown, TrendingUp } from "lucide-react"

const NEAR_SHARE = 0.4

export const GOAL_LOOKS = {
  success: { Icon: TrendingUp, text: "is-good", fill: "good" },
  warning: { Icon: Activity, text: "is-due", fill: "due" },
  danger: { Icon: TrendingDown, text: "is-bad", fill: "bad" },
} as const

/** How a goal stands, by the share of it that is reached. */
export const resolveGoalTone = (progress: number): keyof typeof GOAL_LOOKS =>
  progress >= 1 ? "success" : progress >= NEAR_SHARE ? "warning" : "danger"
