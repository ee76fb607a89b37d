import { type AiStatus, FRESH_MS, useAiStatus } from "../availability/ai-status.ts"
import { isOutOfCredits, latestCredits, type TimedCredits } from "../protocol/credits.ts"

/**
 * The status, with the latest word on how many questions are left today. While there are none it is read again
 * every few minutes: a new day, or an administrator, may have brought more.
 */
export const useStatusAndCredits = (ofStream: TimedCredits | null) => {
  const creditsOf = (status: AiStatus | undefined, at: number) =>
    latestCredits(status?.credits ? { credits: status.credits, at } : null, ofStream)

  const { readAt, ...read } = useAiStatus(({ state }) =>
    isOutOfCredits(creditsOf(state.data, state.dataUpdatedAt)) ? FRESH_MS : false,
  )
  return { ...read, credits: creditsOf(read.status, readAt) }
}
