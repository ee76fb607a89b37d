import { expect, test } from "vitest"
import { readRowChunks } from "./row-chunks.ts"

function* inPieces(text: string, size: number) {
  const bytes = Buffer.from(text)
  for (let start = 0; start < bytes.length; start += size) yield bytes.subarray(start, start + size)
}

const read = (text: string, size = 2 ** 16) => Array.fromAsync(readRowChunks(inPieces(text, size)))

test.each([
  [0, 7],
  [2, 2 ** 20],
])("rows indented by %d, in pieces of %d bytes, come back whole in chunks", async (indent, size) => {
  const rows = Array.from({ length: 4001 }, (_, id) => ({
    id,
    name: '\uFEFF"},{ñ🍚]\\',
    recipe: [{ a: 1 }, [2, 3]],
  }))
  const chunks = await read(JSON.stringify(rows, null, indent), size)
  expect(chunks.map((chunk) => chunk.length)).toEqual([2000, 2000, 1])
  expect(chunks.flat()).toEqual(rows)
})

test.each(["", "{}", "[{}", "[{}][{}]", "[{},null]", "[[]]"])("%j is no list of rows", async (text) => {
  await expect(read(text)).rejects.toThrow()
})

test("a row that never ends is given up before it fills the memory", async () => {
  const blanks = Buffer.alloc(2 ** 20, " ")
  function* endless() {
    for (;;) yield blanks
  }
  await expect(Array.fromAsync(readRowChunks(endless()))).rejects.toThrow("a row without end")
})
