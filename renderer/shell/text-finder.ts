import { normalizeName } from "../../common/catalogue/names.ts"

/**
 * How every list is searched: each typed word must be there, in any order, and neither case nor accents count. A row
 * is prepared once, also when its list is read again, so that a keystroke only compares.
 */
export const textFinder = <Row extends object>(
  textsOf: (row: Row) => readonly (string | number | null | undefined)[],
) => {
  const prepared = new WeakMap<Row, string>()
  const prepare = (row: Row) => {
    const text = prepared.get(row) ?? normalizeName(textsOf(row).join("\n"))
    prepared.set(row, text)
    return text
  }
  return (rows: readonly Row[]) => {
    const texts = rows.map(prepare)
    return (search: string): Row[] => {
      const words = normalizeName(search).split(/\s+/)
      return rows.filter((_, place) => words.every((word) => texts[place]!.includes(word)))
    }
  }
}
