/*
 * Pins down how text is fitted to the paper: two columns in 48 characters, money, and the signs
 * the printer can show.
 */
import { expect, test } from "vitest"
import { fmtCurrency, padTwoColumns, printable } from "./ticket-text.ts"

const run = (sign: string, length: number) => sign.repeat(length)

// The left text gives way: 45 letters shrink to 37, plus a space and the 10 on the right. A right
// text of 60 stays whole even though it overflows the row.
test.each([
  ["Subtotal:", " $ 1.250.000 ", `Subtotal:${run(" ", 28)}$ 1.250.000`],
  [run("a", 45), run("b", 10), `${run("a", 37)} ${run("b", 10)}`],
  ["Total", run("b", 47), ` ${run("b", 47)}`],
  ["Total", run("b", 60), ` ${run("b", 60)}`],
])("two columns keep the right text whole: %s", (left, right, line) => {
  expect(padTwoColumns(left, right)).toBe(line)
})

test("money has a plain space, and cents only where there are any", () => {
  expect([5000, 1234.5, 0].map(fmtCurrency)).toEqual(["$ 5.000", "$ 1.234,5", "$ 0"])
})

// Control characters become spaces, so no command survives.
test.each([
  ["Ñame ¿sí? ½", "Ñame ¿sí? ½"],
  ["Cafe\u0301", "Café"],
  ["“Promo” – 2×1…", '"Promo" - 2×1...'],
  ["Torta 🎂\ufe0f", "Torta ?"],
  ["uno\r\ndos\ttres", "uno\ndos tres"],
  ["Pan\x1bp\x00\x19\x1dV\x00", "Pan p   V "],
])("only what the code page holds reaches the printer: %j", (text, printed) => {
  expect(printable(text)).toBe(printed)
})
