/** How the lines begin that the encryption layer prints. Several go on with a whole session, keys included. */
const NOISE =
  /^(Closing session|Opening session|Session already|Removing old closed session|Closing open session|Migrating session|Decrypted message with closed session)/

let isApplied = false

/** Once for the life of the process. Errors still pass. */
export function applyConsoleFilter(): void {
  if (isApplied) return
  isApplied = true
  for (const level of ["log", "info", "warn"] as const) {
    const write = console[level]
    console[level] = (...values: unknown[]) => {
      if (typeof values[0] !== "string" || !NOISE.test(values[0])) write.apply(console, values)
    }
  }
}
