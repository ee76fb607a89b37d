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

/** Nobody types so many keys at a scanner's pace, and no shorter code ends in a known one of this length. */
const UNMISTAKABLE = 8

/** Whether the code may be printed on goods: by their maker, or on a shop's own label, which may begin with letters. */
export const looksPrinted = (code: string) => /\d{8}$/.test(code)

/** Whether it is a maker's code: one more digit before it, or one less, breaks its check digit. */
const isChecked = (code: string) => {
  const weighted = [...code].reverse().map((digit, index) => Number(digit) * (index % 2 ? 3 : 1))
  return /^(\d{8}|\d{12,14})$/.test(code) && weighted.reduce((total, part) => total + part) % 10 === 0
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
): { code: string; start: number } | undefined {
  const scanned = keys.flatMap((key, start) => (key.isTyped ? [] : { ...key, start }))
  const endings = scanned.map(({ at, start }, index) => {
    const [before, rest] = [scanned[index - 1], scanned.slice(index)]
    const buffer = {
      chars: rest.map(({ char }) => char).join(""),
      intervals: rest.slice(1).map((key, next) => key.at - rest[next]!.at),
      lastKeyAt: rest.at(-1)!.at,
    }
    return {
      index,
      start,
      code: readScanCode(buffer, terminatorAt) ?? "",
      /** The key came at a scanner's pace after the one before it. */
      isFast: before !== undefined && at - before.at <= DEFAULT_SCAN_CONFIG.maxAverageIntervalMs,
      /** No key of a person that might belong to the code stands before this one. */
      isSure: start === 0 || keys[start - 1]!.isTyped,
    }
  })
  // The scanner's own pace shows where it begins. A quick hand, too, may press two keys so fast, but not three.
  const begin = endings.findIndex(
    ({ isSure }, index) => endings[index + 1]?.isFast && (isSure || endings[index + 2]?.isFast),
  )
  const starts = endings.filter(({ code, isFast }) => code && !isFast)
  const isLong = ({ code }: { code: string }) => code.length >= UNMISTAKABLE

  // Goods that the shop knows, after typed keys or none, also if the scanner stalls or somebody types into the code. A
  // short label is not looked for in the end of a longer code.
  const known = starts.find((ending) => (ending.index <= begin || isLong(ending)) && isKnown(ending.code))
  if (known) return known
  const [first, second] = [endings[begin], endings[begin + 1]]
  // Unknown goods, whose scanner stalled after the first key: "7", and then "709998887770".
  const stalled = first?.isSure ? undefined : starts.findLast(({ index }) => index < begin)
  if (first && stalled && isChecked(stalled.code) && !isChecked(first.code)) return stalled
  // A short unknown code may be the end of a typed word.
  if (!first || !isLong(first)) return starts.find(({ isSure }) => isSure)
  // "0" was typed and let go in the instant before known goods, or "a" before any.
  const isLetterBefore = !first.isSure && /^\D\d+$/.test(first.code)
  if (second && isLong(second) && (isLetterBefore || isKnown(second.code))) return second
  // Any other unknown code, such as a label that nobody has entered yet.
  return first
}

/** How a scanned code and a product's own are compared. */
export const normalizeCode = (code: string) => code.trim().toLowerCase()

/**
 * A long number with its zeros, as a scanner reads it from the goods: a spreadsheet takes them from the front of a
 * stored one. Short codes such as "007" are somebody's own, and mean what they say.
 */
export const printedCode = (code: string) => (/^\d{9,13}$/.test(code) ? code.padStart(14, "0") : code)
