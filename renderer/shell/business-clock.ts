import { focusManager } from "@tanstack/react-query"
import { create } from "zustand"
import { businessToday } from "../../common/business-day.ts"
import { queryClient } from "./http/query-client.ts"
import { showsFigures } from "./operations/query-keys.ts"

const CHECK_EVERY_MS = 30_000

/** Today's business day, and after midnight the next one: a page stays open overnight. */
export const useBusinessToday = create(() => businessToday())

/**
 * A new day makes figures old. So does a clock that is put back: what was read before would pass for fresh until it
 * has caught up.
 */
function lookAtClock() {
  const [now, today] = [Date.now(), businessToday()]
  const isNewDay = today !== useBusinessToday.getState()
  useBusinessToday.setState(today)
  queryClient.invalidateQueries({
    predicate: ({ queryKey, state }) =>
      (isNewDay && showsFigures(queryKey)) ||
      // A read under way would begin anew at each look, and never end where an answer takes longer.
      (state.dataUpdatedAt > now && state.fetchStatus === "idle"),
  })
}

/** Once, when a window starts: what it shows stays true while nobody touches it. */
export function followClock() {
  setInterval(lookAtClock, CHECK_EVERY_MS)
  window.addEventListener("focus", () => {
    lookAtClock()
    // The cache's own notion of focus is visibility, which a window beside another never loses.
    focusManager.onFocus()
  })
}
