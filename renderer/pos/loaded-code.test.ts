/*
 * Checks the built bundle, not the sources, so the renderer must have been built first. It follows
 * imports between chunks to see what a till loads up front.
 */
import { readdirSync, readFileSync } from "node:fs"
import { expect, test } from "vitest"

const ASSETS = `${import.meta.dirname}/../../dist/renderer/assets/`
const files = readdirSync(ASSETS).filter((file) => file.endsWith(".js"))
const read = (file: string) => readFileSync(ASSETS + file, "utf8")

/** What a window loads before it can run one of these files. */
function loadedWith(starts: string[]): Set<string> {
  const loaded = new Set(starts)
  // A Set's loop also visits what is added during it, so imports of imports are followed and
  // cycles end. `import("./x.js")` does not match: its bracket precedes the quote.
  for (const file of loaded)
    for (const [, needed] of read(file).matchAll(/(?:from|import)\s*["']\.\/([^"']+)["']/g))
      loaded.add(needed!)
  return loaded
}

test.each(["recharts-", "FlateDecode", "xl/workbook.xml"])(
  "a till waits for no code that has %j in it",
  (mark) => {
    const till = loadedWith(files.filter((file) => /^(index|point-of-sale)-/.test(file)))
    const marked = new Set(files.filter((file) => read(file).includes(mark)))
    // Both size checks keep an empty set from passing as a clean result.
    expect(till.size).toBeGreaterThan(2)
    expect(marked.size).toBeGreaterThan(0)
    expect([...till.intersection(marked)]).toEqual([])
  },
)

test("a till's window fetches the code of its screen from the start", () => {
  const page = readFileSync(`${ASSETS}../index.html`, "utf8")
  const [, early = ""] = page.match(/"\/pos":\[(.*?)\]/) ?? []
  expect(early).toContain("/assets/point-of-sale-")
})
