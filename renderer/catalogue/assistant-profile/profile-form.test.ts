/*
 * Checks the form's rules as plain functions, without a screen: how tags and related products are
 * added, how a suggestion is merged and marked, and what a save accepts. Most cases start from one
 * filled sheet and compare the whole result, so an unwanted change elsewhere shows too.
 */
import { expect, test } from "vitest"
import {
  addTags,
  applySuggestion,
  countMarks,
  diffSuggestion,
  isProfileDirty,
  PROFILE_LIMITS,
  readSuggestion,
  toProfileForm,
  upsertRelated,
  validateProfileForm,
} from "./profile-form.ts"

/**
 * The blank after «Material» is there for the tests below on matching and trimming names.
 */
const FORM = toProfileForm({
  description: "Vaso",
  uses: ["Jugo"],
  attributes: [{ name: "Material ", value: "icopor" }],
  aliases: [],
  related: [{ product_id: 2, kind: "upgrade", name: "Vaso grande" }],
})

test("tags come one by one or many at once, each only once, up to their cap", () => {
  // «jugo» counts as the «Jugo» already there, a line break separates like a comma, the double
  // blank shrinks to one, and empty pieces are dropped.
  expect(addTags(["Jugo"], " jugo, café  frío\nTé,,")).toEqual(["Jugo", "café frío", "Té"])
  const almostFull = Array.from({ length: PROFILE_LIMITS.listItems - 1 }, (_, index) => `uso ${index}`)
  // The list starts one short of the cap, from uso 0 to uso 18, so only the first of three fits.
  expect(addTags(almostFull, "uno, dos, tres").slice(-2)).toEqual(["uso 18", "uno"])
})

test("a related product stands once, never for itself, and within the cap", () => {
  const item = (product_id: number) => ({ product_id, kind: "complement" as const, name: "Tapa" })
  // The last argument is the product being edited: 1 cannot be related to itself.
  expect(upsertRelated(FORM.related, item(1), 1)).toEqual(FORM.related)
  // The same product again replaces its entry, here turning an upgrade into a complement.
  expect(upsertRelated(FORM.related, item(2), 1)).toEqual([item(2)])
  // Ids from 10 on keep product 2 new to the list, so it is the cap that refuses it.
  const full = Array.from({ length: PROFILE_LIMITS.related }, (_, index) => item(index + 10))
  expect(upsertRelated(full, item(2), 1)).toEqual(full)
})

test("a suggestion adds what is missing and marks only that", () => {
  const after = applySuggestion(FORM, {
    description: "Otra cosa",
    uses: ["JUGO", "gaseosa, cerveza"],
    attributes: [
      { name: " material", value: "cartón" },
      { name: "Capacidad ", value: " 16 oz " },
      { name: " ", value: "nada" },
    ],
  })
  expect(after).toEqual({
    ...FORM,
    uses: ["Jugo", "gaseosa", "cerveza"],
    attributes: [...FORM.attributes, { name: "Capacidad", value: "16 oz" }],
  })
  const marks = diffSuggestion(FORM, after)
  expect(marks).toMatchObject({ description: false, uses: new Set(["gaseosa", "cerveza"]) })
  // Two uses and one attribute make 3; without the uses only the attribute counts.
  expect([countMarks(marks, after), countMarks(marks, { ...after, uses: [] })]).toEqual([3, 1])

  const blank = toProfileForm(null)
  // One character over the limit after trimming: the suggestion is taken uncut, and the validation
  // refuses it.
  const filled = applySuggestion(blank, { description: ` ${"a".repeat(501)} ` })
  expect(diffSuggestion(blank, filled).description).toBe(true)
  expect(validateProfileForm(filled)).toEqual({
    errors: { description: "La descripción no puede superar 500 caracteres." },
  })
})

test("a half-written attribute blocks the save, a blank one is dropped", () => {
  const withRow = (name: string, value: string) => ({
    ...FORM,
    attributes: [...FORM.attributes, { name, value }],
  })
  expect(validateProfileForm(withRow("Color", " "))).toHaveProperty("errors.attributes")
  // A blank row is no change, so adding one and leaving it does not make the sheet dirty.
  expect(isProfileDirty(withRow(" ", ""), FORM)).toBe(false)
  // The payload also has its names trimmed and leaves out the related product's name.
  expect(validateProfileForm(withRow("", " "))).toEqual({
    payload: {
      ...FORM,
      attributes: [{ name: "Material", value: "icopor" }],
      related: [{ product_id: 2, kind: "upgrade" }],
    },
  })
})

test("of a suggestion in another form than asked, the parts that can be read serve", () => {
  expect(readSuggestion(null)).toEqual({})
  // Numbers become text, a text in place of a list gives an empty list, and an attribute without a
  // value is dropped.
  expect(
    readSuggestion({
      description: 5,
      uses: "Salsas",
      aliases: ["Icopor", 12],
      attributes: [{ name: "Alto" }],
    }),
  ).toEqual({ description: "5", uses: [], aliases: ["Icopor", "12"], attributes: [] })
})
