const lowerCase = (text: string) => text.toLowerCase()

/**
 * Prepares the texts of a list once, so that a keystroke only compares. Upper and lower case count the same;
 * `fold` may blur more, as `foldText` does accents.
 */
export const textFinder =
  <Row>(textsOf: (row: Row) => (string | null | undefined)[], fold = lowerCase) =>
  (rows: readonly Row[]) => {
    const texts = rows.map((row) => fold(textsOf(row).join("\n")))
    return (search: string) => {
      const term = fold(search.trim())
      return rows.filter((_, place) => texts[place]!.includes(term))
    }
  }
