/*
 * Checks the three-way merge of a list through a table of cases: the rows both started from, my
 * version, their version and the expected result. Prices carry ids and are followed by them;
 * accounts, phones and plain rights have none, so they are matched by likeness, and changed
 * objects then by order.
 */
import { expect, test } from "vitest"
import { joinRows } from "./join-rows.ts"

const price = (id: number | undefined, sale_price: number) => ({ id, sale_price })
/**
 * Without an id, a corrected number can only be paired with the next row that is left.
 */
const account = (number: string, bank = "Andino") => ({ bank, number })

/** As the forms do: the id of a row is the server's. */
const isSame = (one: unknown, other: unknown) => {
  // `JSON.stringify` leaves out a property whose replacer returns undefined, so a new 1800 without
  // an id equals the stored 1800 with id 2.
  const typed = (row: unknown) => JSON.stringify(row, (name, value) => (name === "id" ? undefined : value))
  return typed(one) === typed(other)
}

// Order counts in `joined`: kept rows, then their additions, then mine. With the rights, only
// "till" survives on both sides, "inventory" is theirs and "customers" mine. When nothing is left,
// as with the last phone, `mine` comes back with its empty row.
test.each<[what: string, first: unknown[], mine: unknown[], theirs: unknown[], joined: unknown[]]>([
  [
    "another price of one list",
    [price(1, 2000), price(2, 1800)],
    [price(1, 2000), price(2, 1900)],
    [price(1, 2600), price(2, 1800)],
    [price(1, 2600), price(2, 1900)],
  ],
  ["the same price: mine holds", [price(1, 2000)], [price(1, 2500)], [price(1, 2600)], [price(1, 2500)]],
  [
    "a price that I removed and they raised",
    [price(1, 2000), price(2, 1800)],
    [price(1, 2000)],
    [price(1, 2000), price(2, 1900)],
    [price(1, 2000)],
  ],
  [
    "a price that they removed and I raised",
    [price(1, 2000), price(2, 1800)],
    [price(1, 2000), price(2, 1900)],
    [price(1, 2000)],
    [price(1, 2000), price(2, 1900)],
  ],
  [
    "new prices, one of them the same",
    [price(1, 2000)],
    [price(1, 2000), price(undefined, 1800), price(undefined, 1700)],
    [price(1, 2000), price(2, 1800), price(3, 1600)],
    [price(1, 2000), price(2, 1800), price(3, 1600), price(undefined, 1700)],
  ],
  [
    "a corrected account beside a new one",
    [account("111")],
    [account("111"), account("222")],
    [account("999")],
    [account("999"), account("222")],
  ],
  [
    "an account that both have corrected",
    [account("111")],
    [account("112")],
    [account("999")],
    [account("112")],
  ],
  [
    "an account that I removed, and another that they corrected",
    [account("111"), account("222")],
    [account("222")],
    [account("111"), account("333")],
    [account("333")],
  ],
  [
    "rights that each has given and taken",
    ["banks", "reports", "till"],
    ["customers", "reports", "till"],
    ["banks", "inventory", "till"],
    ["till", "inventory", "customers"],
  ],
  [
    "the first phone, from both",
    [{ value: "" }],
    [{ value: "300" }],
    [{ value: "301" }],
    [{ value: "301" }, { value: "300" }],
  ],
  ["the last phone, taken out", [{ value: "300" }], [{ value: "" }], [{ value: "300" }], [{ value: "" }]],
])("%s", (_, first, mine, theirs, joined) => {
  expect(joinRows(first, mine, theirs, isSame)).toEqual(joined)
})
