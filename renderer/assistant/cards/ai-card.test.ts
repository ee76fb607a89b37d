/*
 * Checks which cards parseCard accepts, which it refuses and what it fills in. Every case starts
 * from a valid fixture card and alters a few fields, so a refusal can be put down to that
 * alteration. Together the tables mark the line between fields that sink a whole card and those
 * that fall back to a default.
 */
import { describe, expect, test } from "vitest"
import * as sent from "../../../tests/support/fixtures/assistant-cards.ts"
import { parseCard } from "./ai-card.ts"

interface Sent {
  kind: string
  status?: string
  data: object
}
const {
  salePreview,
  saleCreated,
  transferPreview,
  adjustPreview,
  adjustDone,
  purchasePreview,
  purchaseCreated,
} = sent
/**
 * Merges into data and leaves the top level alone, which is why the status cases further down
 * spread the card themselves.
 */
const change = (card: Sent, fields: object): Sent => ({ ...card, data: { ...card.data, ...fields } })
/**
 * Removes the key altogether. That differs from null, which several purchase fields accept while
 * they refuse a missing key.
 */
const without = (record: object, key: string) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))

test.each(Object.entries<Sent>(sent))(
  "%s reads the same under data, at the top and from storage",
  (_, card) => {
    const read = parseCard(card)
    expect(read).toMatchObject(card.data)
    // With data null the fields are looked for beside the kind.
    expect(parseCard({ ...card, ...card.data, data: null })).toEqual(read)
    // What parseCard returns must be valid input for it too, because cards are read again from the
    // stored conversation.
    expect(parseCard(JSON.parse(JSON.stringify(read)))).toEqual(read)
    // When data holds the fields, strays of the same name beside it must not win.
    expect(parseCard({ ...card, total: "mentira", operation: "otra" })).toEqual(read)
  },
)

const saleLine = salePreview.data.lines[0]!
const bought = purchasePreview.data.lines[0]!

// One broken part is enough to refuse the card, even a single bad line next to a good one.
// "constructor" is tried as a kind because plain objects inherit a property of that name.
test.each<[string, unknown]>([
  ["nothing", null],
  ["a list", [salePreview]],
  ["an unknown kind", { ...salePreview, kind: "constructor" }],
  ["a sale without lines", change(salePreview, { lines: [] })],
  ["a quantity as text", change(salePreview, { lines: [saleLine, { ...saleLine, quantity: "2" }] })],
  ["an endless total", change(saleCreated, { total: Number.POSITIVE_INFINITY })],
  ["a transfer of nothing", change(transferPreview, { amount: 0 })],
  ["a transfer from nowhere", change(transferPreview, { from: undefined })],
  ["another operation", change(transferPreview, { operation: "borrow" })],
  ["a correction by nothing", change(adjustPreview, { difference: 0 })],
  ["a correction to a debt", change(adjustPreview, { target_balance: -1 })],
  ["a supplier of blanks", change(purchasePreview, { supplier: { name: " ", document: null } })],
  ["a supplier that hides its document", change(purchasePreview, { supplier: { name: "Alpina" } })],
  ["a line that hides its code", change(purchasePreview, { lines: [without(bought, "sku_code")] })],
  ["a line that hides its last cost", change(purchasePreview, { lines: [without(bought, "last_cost")] })],
  ["no warnings list", change(purchasePreview, { warnings: undefined })],
  ["a deadline that is none", change(purchasePreview, { expires_at: "pronto" })],
  ["a received purchase", change(purchaseCreated, { status: "RECEIVED" })],
  ["one and a half lines", change(purchaseCreated, { lines_count: 1.5 })],
])("%s is no card", (_, card) => {
  expect(parseCard(card)).toBeUndefined()
})

describe("what may be missing gets its default", () => {
  // Only the listed fields are compared, as toMatchObject ignores the rest. The two previews treat
  // warnings differently: both drop the 7, but a sale keeps the empty text and a purchase drops
  // it. A difference of 0 passes in a correction already made, though the preview of one refuses
  // it. An unknown status such as "expired" falls back to "pending".
  test.each<[string, Sent, object]>([
    [
      "of a sale",
      change(salePreview, {
        customer: "",
        lines: [{ ...without(saleLine, "price_label"), size: 5, profit: "14800", note: "  " }],
        profit: undefined,
        warnings: [7, "", "Sin existencias"],
      }),
      {
        customer: "",
        lines: [{ ...saleLine, price_label: "", size: null, profit: null, note: null }],
        profit: null,
        warnings: ["", "Sin existencias"],
      },
    ],
    ["of the warnings of a sale", change(salePreview, { warnings: "ninguna" }), { warnings: [] }],
    [
      "of a created sale",
      change(saleCreated, { sale_id: "41", lines: undefined }),
      { sale_id: null, lines: 0 },
    ],
    ["of a created sale with a broken id", change(saleCreated, { sale_id: 2.5 }), { sale_id: null }],
    ["of a correction", change(adjustPreview, { reason: 8 }), { reason: "" }],
    ["of a correction made", change(adjustDone, { difference: 0 }), { difference: 0 }],
    [
      "of a purchase",
      change(purchasePreview, {
        supplier: { name: "Alpina", document: " " },
        invoice_reference: null,
        warnings: [7, "", "Revisa"],
      }),
      { supplier: { name: "Alpina", document: null }, invoice_reference: null, warnings: ["Revisa"] },
    ],
    ["of a status", { ...salePreview, status: "expired" }, { status: "pending" }],
    ["of a status sent as confirmed", { ...salePreview, status: "confirmed" }, { status: "confirmed" }],
  ])("%s", (_, card, expected) => {
    expect(parseCard(card)).toMatchObject(expected)
  })
})
