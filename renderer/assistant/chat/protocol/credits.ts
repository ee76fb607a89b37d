import { z } from "zod"

export const CREDITS_EXHAUSTED_MESSAGE =
  "Ya consumiste tus consultas de hoy, por lo que no puedes hacerle más preguntas a Ixel. Se renuevan mañana."

const count = z.number().nonnegative().transform(Math.trunc)
const aiCredits = z.object({ daily_limit: count, used_today: count, remaining: count })

/** How many questions the business may ask in a day. */
export type AiCredits = z.infer<typeof aiCredits>

export const parseCredits = (value: unknown): AiCredits | null => aiCredits.safeParse(value).data ?? null

export interface TimedCredits {
  credits: AiCredits
  /** When they arrived, in milliseconds since the epoch. */
  at: number
}

/** The status and the answers both tell the credits: the newer ones hold. */
export function latestCredits(
  ofStatus: TimedCredits | null,
  ofStream: TimedCredits | null,
): AiCredits | null {
  if (ofStatus && ofStream) return (ofStream.at > ofStatus.at ? ofStream : ofStatus).credits
  return (ofStatus ?? ofStream)?.credits ?? null
}

/** Unknown credits never keep anybody from asking. */
export const isOutOfCredits = (credits: AiCredits | null) => credits !== null && credits.remaining <= 0

export function describeRemaining(credits: AiCredits | null): string | undefined {
  if (!credits || isOutOfCredits(credits)) return undefined
  return credits.remaining === 1 ? "Te queda 1 consulta hoy" : `Te quedan ${credits.remaining} consultas hoy`
}
