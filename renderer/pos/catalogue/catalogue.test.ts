/*
 * Checks how the till finds products: by free text, by whole code and by moving the highlight,
 * plus the columns of the grid. The searches share four rows whose codes overlap on purpose.
 * Another test checks that unchanged products stay the same objects between reads.
 */
import { QueryClient } from "@tanstack/react-query"
import { expect, test } from "vitest"
import { catalogueRow } from "../../../tests/support/fixtures/till-rows.ts"
import { moveHighlight } from "../../shell/kit/lists/move-highlight.ts"
import { POS_ITEMS_QUERY } from "../../shell/till-data/till-queries.ts"
import { catalogueOf } from "./catalogue.ts"
import { columnsForWidth } from "./product-views.tsx"

const rows = [
  catalogueRow(1, "Café molido", [1], { bar_code: "", sku_code: "7701" }),
  catalogueRow(2, "Cafetera", [1], { bar_code: "7701", sku_code: "CAF-2" }),
  catalogueRow(3, "Sal", [1], { bar_code: "990077012", sku_code: "" }),
  // From a spreadsheet, which took its first 0, and a web page, which had another kind of blank.
  catalogueRow(4, "Pan\u00a0tajado", [1], { bar_code: "41000000999", sku_code: "007" }),
]

// "7701" finds the first row by SKU, the second by bar code and the third inside 990077012. "sal9"
// finds nothing, although "Sal" and its bar code would contain it if they were joined.
test.each([
  ["  ", [1, 2, 3, 4]],
  ["pan tajado", [4]],
  ["041000000999", [4]],
  [" CAFÉ ", [1, 2]],
  ["caf", [1, 2]],
  ["7701", [1, 2, 3]],
  ["f-2", [2]],
  ["sal9", []],
])("the text %j finds %j", (text, ids) => {
  expect(
    catalogueOf(rows)
      .filter(text)
      .map(({ id }) => id),
  ).toEqual(ids)
})

// Leading zeros are overlooked in a bar code but not in a SKU: "0041000000999" finds product 4,
// while "7" does not find its "007".
test.each([
  ["7701", 2],
  [" caf-2", 2],
  ["99007701", undefined],
  ["041000000999", 4],
  ["0041000000999", 4],
  ["7", undefined],
  ["00007", undefined],
  [" ", undefined],
])("the code %j is product %s: whole codes only, a bar code before a SKU", (code, id) => {
  expect(catalogueOf(rows).findProductByCode(code)?.id).toBe(id)
})

test("a new read keeps the products that did not change, also when a new one moves them", async () => {
  const client = new QueryClient()
  const read = async (answer: typeof rows) => {
    // `structuredClone` makes every answer out of new objects, so the `toBe` below can pass only
    // if the earlier ones are kept.
    await client.fetchQuery({ ...POS_ITEMS_QUERY, staleTime: 0, queryFn: () => structuredClone(answer) })
    return catalogueOf(client.getQueryData(POS_ITEMS_QUERY.queryKey)!)
  }
  const first = await read(rows)
  expect(await read(rows)).toBe(first)
  const { products } = await read([
    catalogueRow(4, "Nuevo", [1]),
    rows[0]!,
    { ...rows[1]!, stock: 0 },
    rows[2]!,
  ])
  // In order: id 4 has a new name, row 1 only moved, row 2 has another stock, and row 3 is
  // untouched.
  expect(products.map((product) => first.products.includes(product))).toEqual([false, true, false, true])
})

// -1 stands for no highlight, and undefined for a key that the list leaves alone. Up and down wrap
// round at the ends; left stops at 0 and right at 6.
test.each([
  ["ArrowDown", -1, 0, 0],
  ["ArrowDown", 6, 0, 0],
  ["ArrowUp", -1, 6, 6],
  ["ArrowUp", 0, 6, 6],
  ["ArrowRight", 6, 6, undefined],
  ["ArrowLeft", 0, 0, undefined],
  ["ArrowLeft", 3, 2, undefined],
  ["Escape", 3, -1, -1],
])(
  "among seven products %s goes from %d to %d in the grid, and to %s in the list",
  (key, from, inGrid, inList) => {
    expect([moveHighlight(key, from, 7, true), moveHighlight(key, from, 7, false)]).toEqual([inGrid, inList])
  },
)

test("the grid has two to six columns", () => {
  // The widths sit on both sides of a step: 691 gives two columns and 692 three, 1399 five and
  // 1400 six.
  expect([300, 691, 692, 1000, 1399, 1400, 3000].map(columnsForWidth)).toEqual([2, 2, 3, 4, 5, 6, 6])
})
