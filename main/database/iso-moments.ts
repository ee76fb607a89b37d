type AsText<Value> = Value extends Date ? string : Value

/** The row as it travels: every moment as ISO 8601 text, on the bridge as over HTTP. */
export const withIsoMoments = <Row extends object>(row: Row) =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, value instanceof Date ? value.toISOString() : value]),
  ) as { [Name in keyof Row]: AsText<Row[Name]> }
