/*
 * Checks a packaging's label: nothing for null, the stored name unless automatic, otherwise the
 * value rounded, with a decimal comma, or "?" for no number.
 */
import { expect, test } from "vitest"
import { formatPackagingLabel } from "./packaging-label.ts"

test.each([
  [null, ""],
  [{ name: "Cubeta x 30", value: 30, is_auto: false }, "Cubeta x 30"],
  [{ name: "0b1f-internal", value: "0.25", is_auto: true }, "Variable x0,25"],
  [{ name: "0b1f-internal", value: 1500.005, is_auto: true }, "Variable x1500,01"],
  [{ name: "0b1f-internal", value: "much", is_auto: true }, "Variable x?"],
])("labels %j as %j", (packaging, label) => {
  expect(formatPackagingLabel(packaging)).toBe(label)
})
