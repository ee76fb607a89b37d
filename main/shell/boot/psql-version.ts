import { runCommand } from "../../../platform/system/child-process.ts"
import { SUBPROCESS_TIMEOUT_MS } from "./postgres-location.ts"

/** What a command prints; null when it is missing, fails or hangs, since a search just goes on then. */
export const askCommand = (command: string, args: string[]): Promise<string | null> =>
  runCommand(command, args, { timeoutMs: SUBPROCESS_TIMEOUT_MS }).then(
    ({ stdout }) => stdout,
    () => null,
  )

/** "psql (PostgreSQL) 17beta1" is 17. */
export function parseMajorVersion(output: string | null): number | null {
  const digits = output?.trim().split(/\s+/)[2]?.match(/^\d+/)
  return digits ? Number(digits[0]) : null
}

const isSupportedVersion = (version: number | null): version is number =>
  Number.isInteger(version) && version! >= 16

/** The candidate with the newest supported version; of equals the first. */
export async function findNewest(candidates: string[], versionOf: (name: string) => Promise<number | null>) {
  let best: { name: string; versionMajor: number } | null = null
  for (const name of candidates) {
    const versionMajor = await versionOf(name)
    if (isSupportedVersion(versionMajor) && versionMajor > (best?.versionMajor ?? 0))
      best = { name, versionMajor }
  }
  return best
}
