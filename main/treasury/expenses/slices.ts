const ROWS_PER_STATEMENT = 1000

/** A long list in pieces that one statement can carry: it takes no more than 65,535 values. */
export function* slicesOf<Row>(rows: readonly Row[]): Generator<Row[]> {
  for (let start = 0; start < rows.length; start += ROWS_PER_STATEMENT) {
    yield rows.slice(start, start + ROWS_PER_STATEMENT)
  }
}
