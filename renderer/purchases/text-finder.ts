/** Prepares the texts of a list once, so that a keystroke only compares. Upper and lower case count the same. */
export const textFinder =
  <Row>(textsOf: (row: Row) => (string | null | undefined)[]) =>
  (rows: readonly Row[]) => {
    const texts = rows.map((row) => textsOf(row).join("\n").toLowerCase())
    return (search: string) => {
      const term = search.trim().toLowerCase()
      return rows.filter((_, place) => texts[place]!.includes(term))
    }
  }
