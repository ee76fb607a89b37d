/** A scanner types like a keyboard, only faster than any person: a burst of characters, then Enter or Tab. */
export interface ScanBuffer {
  chars: string
  /** The milliseconds between each character and the next. */
  intervals: number[]
  lastKeyAt: number | null
}

export interface ScanConfig {
  minLength: number
  maxSingleIntervalMs: number
  maxAverageIntervalMs: number
  maxTerminatorDelayMs: number
}

/** Wireless scanners stall now and then, but stay under 35 ms a key; the fastest typists need 60. */
export const DEFAULT_SCAN_CONFIG: ScanConfig = {
  minLength: 3,
  maxSingleIntervalMs: 100,
  maxAverageIntervalMs: 35,
  maxTerminatorDelayMs: 120,
}

export const createScanBuffer = (): ScanBuffer => ({ chars: "", intervals: [], lastKeyAt: null })

const isScannableChar = (key: string) => key.length === 1

/** Scanners press these to make capitals and digits. */
export const isTransparentKey = (key: string) => key === "Shift" || key === "CapsLock" || key === "NumLock"

export const isScanTerminator = (key: string) => key === "Enter" || key === "Tab"

export function pushScanKey(
  buffer: ScanBuffer,
  key: string,
  now: number,
  config = DEFAULT_SCAN_CONFIG,
): ScanBuffer {
  if (!isScannableChar(key)) return createScanBuffer()
  const gap = buffer.lastKeyAt === null ? Number.POSITIVE_INFINITY : now - buffer.lastKeyAt
  if (gap > config.maxSingleIntervalMs) return { chars: key, intervals: [], lastKeyAt: now }
  return { chars: buffer.chars + key, intervals: [...buffer.intervals, gap], lastKeyAt: now }
}

/** The code, where the burst that a terminator ends came from a scanner. */
export function readScanCode(
  { chars, intervals, lastKeyAt }: ScanBuffer,
  terminatorAt: number,
  config = DEFAULT_SCAN_CONFIG,
): string | null {
  if (lastKeyAt === null || chars.length < config.minLength) return null
  if (intervals.length !== chars.length - 1) return null
  if (terminatorAt - lastKeyAt > config.maxTerminatorDelayMs) return null
  if (intervals.some((gap) => gap > config.maxSingleIntervalMs)) return null
  const duration = intervals.reduce((total, gap) => total + gap, 0)
  return duration > config.maxAverageIntervalMs * intervals.length ? null : chars
}

/** One key of a burst. */
export interface BurstKey {
  char: string
  at: number
  /** A person held this key while the scanner pressed and released others. */
  isTyped: boolean
}

/** A known code of this length is no coincidence, whatever was typed before it. */
const UNMISTAKABLE = 8

/** Whether the code may be a bar code, as printed on goods. */
export const looksPrinted = (code: string) => /^(\d{8}|\d{12,14})$/.test(code)

/** Whether the code ends in the check digit that makers' codes have: one more digit before it, or one less, breaks that. */
const isChecked = (code: string) => {
  const weighted = [...code].reverse().map((digit, index) => Number(digit) * (index % 2 ? 3 : 1))
  return looksPrinted(code) && weighted.reduce((total, part) => total + part) % 10 === 0
}

/**
 * The scanned code at the end of a burst, and the key with which it begins. "5" may have been typed just before
 * "7701001000011" was scanned. A person's keys are further apart than a scanner's, and the last may still be down when
 * the code begins.
 */
export function findScan(
  keys: readonly BurstKey[],
  terminatorAt: number,
  isKnown: (code: string) => boolean,
  config = DEFAULT_SCAN_CONFIG,
): { code: string; start: number } | undefined {
  const endings = keys.flatMap((first, start) => {
    const before = keys[start - 1]
    const scanned = keys.slice(start).filter(({ isTyped }) => !isTyped)
    const buffer = {
      chars: scanned.map(({ char }) => char).join(""),
      intervals: scanned.slice(1).map(({ at }, index) => at - scanned[index]!.at),
      lastKeyAt: scanned.at(-1)?.at ?? null,
    }
    const code = first.isTyped ? null : readScanCode(buffer, terminatorAt, config)
    const isSure = !before || before.isTyped
    const isApart = isSure || first.at - before.at > config.maxAverageIntervalMs
    // If the scanner stalls later, the rest is no code of its own.
    const isWhole = isSure && buffer.intervals[0]! <= config.maxAverageIntervalMs
    return code === null ? [] : [{ code, start, isSure, isApart, isWhole }]
  })
  const apart = endings.filter(({ isApart }) => isApart)
  return (
    endings.find(({ code, isWhole }) => isWhole && looksPrinted(code)) ??
    apart.find(({ code }) => isKnown(code)) ??
    endings.find(({ code }) => code.length >= UNMISTAKABLE && isKnown(code)) ??
    apart.findLast(({ code }) => isChecked(code)) ??
    apart.findLast(({ code }) => looksPrinted(code)) ??
    endings.find(({ code }) => looksPrinted(code)) ??
    endings.find(({ isSure }) => isSure)
  )
}

/** How a scanned code and a product's own are compared. */
export const normalizeCode = (code: string) => code.trim().toLowerCase()

/**
 * A long number with its zeros, as a scanner reads it from the goods: a spreadsheet takes them from the front of a
 * stored one. Short codes such as "007" are somebody's own, and mean what they say.
 */
export const printedCode = (code: string) => (/^\d{9,13}$/.test(code) ? code.padStart(14, "0") : code)
