import { normalizeName } from "../../common/catalogue/names.ts"

/**
 * How every list is searched: one text of a row has each typed word, in any order, and neither case nor accents count.
 * All in one, or the 10 of "azul 10" would be found in the bar code of any blue jean. A row is prepared once, also when
 * its list is read again, so that a keystroke only compares.
 */
export const textFinder = <Row extends object>(
  textsOf: (row: Row) => readonly (string | number | null | undefined)[],
) => {
  const prepared = new WeakMap<Row, string[]>()
  const prepare = (row: Row) => {
    const texts = prepared.get(row) ?? normalizeName(textsOf(row).join("\n")).split("\n")
    prepared.set(row, texts)
    return texts
  }
  return (rows: readonly Row[]) => {
    const textsByRow = rows.map(prepare)
    return (search: string): Row[] => {
      const words = normalizeName(search).split(/\s+/)
      const hasAll = (text: string) => words.every((word) => text.includes(word))
      return rows.filter((_, place) => textsByRow[place]!.some(hasAll))
    }
  }
}
