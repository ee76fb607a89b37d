/*
 * Feeds JSON text to `readRowChunks` as a run of byte buffers and checks what comes out: whole
 * rows in bounded chunks, an error for input that is not a list of objects, and an error for a row
 * that outgrows the limits on bytes or nested values.
 */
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
  // With 2000 rows to a chunk, the commas after rows 2000 and 4000 close two chunks and leave one
  // row. The name holds quotes, brackets and a final backslash that must not count as structure,
  // and seven-byte pieces can split its multi-byte characters.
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

test("the longest text that a request can store is read back, although it has grown sixfold", async () => {
  // JSON writes this character as six bytes, so 9 MiB become 54 MiB in a single row, which must
  // stay under the byte limit.
  const address = "\u0001".repeat(9 * 2 ** 20)
  const rows = (await read(JSON.stringify([{ address }, { address: "Calle 1" }]))).flat()
  expect(rows.map((row) => (row.address as string).length)).toEqual([address.length, 7])
})

// Spaces pass only the byte limit, brackets the limit of 2 ** 23 values. Each `{},` counts twice:
// 12 pieces of 349525 repeats give 8388600, still below 8388608, so it takes the 13th.
test.each([
  [" ", 513],
  ["[", 9],
  ["{},", 13],
])("a row that goes on with %j is given up before it fills the memory", async (filling, megabytes) => {
  const megabyte = Buffer.from(filling.repeat(2 ** 20 / filling.length))
  const source = [Buffer.from('[{"a":['), ...Array(megabytes).fill(megabyte)]
  await expect(Array.fromAsync(readRowChunks(source))).rejects.toThrow("a row without end")
})
