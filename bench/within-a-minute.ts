import { setTimeout as wait } from "node:timers/promises"

/** What a page shows once it is there. Nothing for a minute means never: the measurement fails, and says what it lacked. */
export async function withinAMinute<Result>(what: string, shown: Promise<Result>): Promise<Result> {
  const given = new AbortController()
  const isLate = wait(60_000, undefined, { signal: given.signal }).then(() => {
    throw new Error(`Waited a minute for ${what}`)
  })
  try {
    return await Promise.race([shown, isLate])
  } finally {
    given.abort()
  }
}
