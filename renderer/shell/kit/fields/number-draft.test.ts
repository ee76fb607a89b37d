import { expect, test } from "vitest"
import { draftOf, groupDraft, isDraft, readDraft } from "./number-draft.ts"

test.each([
  ["1.500", 1500],
  ["1.250.000,75", 1_250_000.75],
  ["1.500.5", 1500.5],
  ["-12.000", -12_000],
  ["3705.50", 3705.5],
  ["1.5005", 1.5005],
  ["0.500", 0.5],
  [".125", 0.125],
  ["1,500", 1.5],
  ["7.", 7],
  ["-,", null],
])("%s is %o", (draft, number) => {
  expect(readDraft(draft)).toBe(number)
})

test("a draft has one decimal mark and no decimal too many", () => {
  const drafts = ["1.5,3", "1,500.5", "1-", "1,234", "0.125", "1.2345", "1.234", "1,23"]
  expect(drafts.filter((draft) => isDraft(draft, 2))).toEqual(["1.234", "1,23"])
  expect(isDraft("1234567890123456")).toBe(false)
})

test("what the field shows reads as the number that counts", () => {
  for (const draft of ["1500", "-123456,7891", "0500", "12345.6", draftOf(1e-4), draftOf(1234.5678, 2)]) {
    expect(readDraft(groupDraft(draft)), draft).toBe(readDraft(draft))
  }
  expect(groupDraft(draftOf(-1_234_567.895, 2))).toBe("-1.234.567,9")
})
