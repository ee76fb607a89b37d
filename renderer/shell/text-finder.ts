import { foldText } from "../../common/catalogue/names.ts"

/** Prepares the texts of a list once, so that a keystroke only compares. Case and accents don't count. */
export const textFinder =
  <Row>(textsOf: (row: Row) => (string | null | undefined)[]) =>
  (rows: readonly Row[]) => {
    const texts = rows.map((row) => foldText(textsOf(row).join("\n")))
    return (search: string) => {
      const term = foldText(search.trim())
      return rows.filter((_, place) => texts[place]!.includes(term))
    }
  }
