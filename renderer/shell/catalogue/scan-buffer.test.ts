import { expect, test } from "vitest"
import { createScanBuffer, pushScanKey, readScanCode } from "./scan-buffer.ts"

/** Presses the keys, each after its gap, and then a terminator. */
const scan = (keys: Iterable<string>, gaps: number | number[], terminatorDelay = 10) => {
  let now = 1000
  let buffer = createScanBuffer()
  for (const [index, key] of [...keys].entries()) {
    now += typeof gaps === "number" ? gaps : gaps[index]!
    buffer = pushScanKey(Object.freeze(buffer), key, now)
  }
  return readScanCode(buffer, now + terminatorDelay)
}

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
