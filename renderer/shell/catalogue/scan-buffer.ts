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

/** How a scanned code and a product's own are compared. */
export const normalizeCode = (code: string) => code.trim().toLowerCase()
