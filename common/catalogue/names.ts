/** The form in which names are compared and searched: "  CAFÉ " is "cafe". */
export const normalizeName = (name: string): string =>
  name
    .trim()
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase()

/** What a bar code may hold; an empty one passes. */
export const BAR_CODE_REGEX = /^[A-Za-z0-9]*$/

const spanish = new Intl.Collator("es")

/** As a person would sort them, whichever collation the database was made with. */
export const sortByName = <Row extends { name: string }>(rows: readonly Row[]): Row[] =>
  rows.toSorted((a, b) => spanish.compare(a.name, b.name))
