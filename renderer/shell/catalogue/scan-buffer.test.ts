/*
 * Tests the two steps that tell a scanned code from typed keys. The first table feeds keys one by
 * one through the buffer and reads it at the terminator, so it covers the timing limits alone. The
 * second hands finished bursts to `findScan`, with typed keys in front of or inside the code, and
 * checks where the code is taken to begin. All times are made up, so no test waits.
 */
import { expect, test } from "vitest"
import { createScanBuffer, findScan, pushScanKey, readScanCode } from "./scan-buffer.ts"

/** Presses the keys, each after its gap, and then a terminator. */
const scan = (keys: Iterable<string>, gaps: number | number[], terminatorDelay = 10) => {
  let now = 1000
  let buffer = createScanBuffer()
  for (const [index, key] of [...keys].entries()) {
    // The first gap only moves the clock: an empty buffer has no earlier key to measure from.
    now += typeof gaps === "number" ? gaps : gaps[index]!
    // Frozen, so that a push which changed the old buffer's own fields would throw instead of
    // passing unnoticed.
    buffer = pushScanKey(Object.freeze(buffer), key, now)
  }
  return readScanCode(buffer, now + terminatorDelay)
}

// The stalled burst passes on both limits: its 100 ms gap is just allowed, and 120 ms over five
// gaps averages 24. At 60 ms a key no gap is too long, but the average is over 35.
test.each([
  ["a scanner's burst, exactly as it came", scan(" Ab-7702", 8), " Ab-7702"],
  ["a burst that stalls once", scan("770200", [0, 5, 5, 100, 5, 5]), "770200"],
  ["only what follows a pause", scan("xy7702", [0, 5, 101, 5, 5, 5]), "7702"],
  ["only what follows a key that is no character", scan([..."12", "Backspace", ..."7702"], 5), "7702"],
  ["nothing of a fast typist", scan("7702004", 60), null],
  ["nothing where the terminator comes late", scan("7702004", 8, 121), null],
  ["nothing of two characters", scan("77", 8), null],
  ["nothing of a lone terminator", scan("", 8), null],
])("reads %s", (_, code, expected) => {
  expect(code).toBe(expected)
})

/** The keys of a burst: one typed every 95 ms, and after a pause a code whose keys are 8 ms apart. */
const burst = (typed: string, pause: number, code: string, isHeld = true) => {
  // For "50000" and a pause of 5, the last typed key is at 380 ms and the code begins at 385.
  const begin = (typed.length - 1) * 95 + pause
  return [
    ...[...typed].map((char, index) => ({
      char,
      at: index * 95,
      isTyped: isHeld && index === typed.length - 1,
    })),
    ...[...code].map((char, index) => ({ char, at: begin + index * 8, isTyped: false })),
  ]
}
const [KNOWN, UNKNOWN, LABEL, SHORT] = ["7701001000011", "7709998887776", "123", "00000012"]
/**
 * UNKNOWN is left out, so its cases must be settled by pace, length and check digit.
 */
const isKnown = (code: string) => [KNOWN, LABEL, SHORT].includes(code)

// A "0" let go 5 ms before known goods runs into their burst, and only `isKnown` on the code one
// key later parts them. "zapatos" yields nothing: "tos" is short, and the whole word takes 396 ms
// where six gaps allow 210.
test.each([
  ["known goods", burst("50000", 5, KNOWN), KNOWN],
  ["goods that nobody has entered", burst("50000", 5, UNKNOWN), UNKNOWN],
  ["a shop's own label", burst("4", 20, LABEL), LABEL],
  ["a label that nobody has entered, after an amount", burst("4500", 20, "2024000999"), "2024000999"],
  ["such a label after a pause", burst("4500", 60, "2024000999", false), "2024000999"],
  ["the number of a telephone, which is longer", burst("4500", 20, "356938035643809"), "356938035643809"],
  ["an unknown code that begins with a letter", burst("", 0, "A20240001"), "A20240001"],
  ["an unknown code with letters", burst("4", 60, "LOTE20240001", false), "LOTE20240001"],
  ["known goods after a key let go at once", burst("50000", 5, KNOWN, false), KNOWN],
  ["a code after letters let go at once", burst("ana", 20, UNKNOWN, false), UNKNOWN],
  ["a code after a pause", burst("50000", 50, UNKNOWN, false), UNKNOWN],
  [
    "a code into which somebody types",
    burst("5", 5, KNOWN).toSpliced(6, 0, { char: "0", at: 40, isTyped: true }),
    KNOWN,
  ],
  [
    "a code after whose first digit the last key of a word goes down",
    burst("ar", 40, KNOWN, false).toSpliced(3, 0, { char: "r", at: 138, isTyped: true }),
    KNOWN,
  ],
  ["a longer label whose end is another's", burst("", 0, `9${LABEL}`), `9${LABEL}`],
  [
    "unknown goods whole, where the scanner stalls",
    burst("", 0, UNKNOWN).map((key, index) => ({ ...key, at: key.at + (index < 5 ? 0 : 40) })),
    UNKNOWN,
  ],
  // Its check digit tells that the first digit belongs to it.
  [
    "unknown goods whole, where the scanner stalls after the first key",
    burst("7", 60, "709998887770", false),
    "7709998887770",
  ],
  ["unknown goods of 12 digits after a typed one", burst("5", 60, "709998887777", false), "709998887777"],
  ["unknown goods whole, though their end is another's code", burst("", 0, `77099${SHORT}`), `77099${SHORT}`],
  [
    "unknown goods whole, though the scanner stalls before the last digits, which are a label's",
    burst("5", 20, `7709998887${LABEL}`).map((key, index) => ({
      ...key,
      at: key.at + (index < 11 ? 0 : 40),
    })),
    `7709998887${LABEL}`,
  ],
  ["no end of a typed word", burst("zapa", 95, "tos", false), undefined],
])("finds %s", (_, keys, expected) => {
  expect(findScan(keys, keys.at(-1)!.at + 8, isKnown)?.code).toBe(expected)
})
