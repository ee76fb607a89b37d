import type { Subject } from "../../shell/operations/query-keys.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import type { AiCard } from "./ai-card.ts"

const CHANGED_BY: Partial<Record<AiCard["kind"], Subject>> = {
  treasury_done: "money",
  purchase_created: "purchases",
}

/** The cloud service has moved the money or made the purchase itself: what is on screen of that is old. */
export function refreshAfterCard({ kind }: AiCard) {
  const changed = CHANGED_BY[kind]
  if (changed) void refresh(changed)
}
