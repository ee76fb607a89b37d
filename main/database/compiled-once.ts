import { type Compilable, type CompiledQuery, type Expression, sql } from "kysely"
import type { Tx } from "./data-source.ts"

class Slot {
  readonly name: string

  constructor(name: string) {
    this.name = name
  }
}

export type Slots<Values> = { [Name in keyof Values]: Expression<Values[Name]> }

/**
 * For the statements of every sale, which take about as long to build as to run: built at first use, and from then on
 * only filled in. Whatever differs between two runs, the acting user too, must therefore come through the values.
 */
export function compiledOnce<Values extends object, Row>(
  build: (tx: Tx, values: Slots<Values>) => Compilable<Row>,
): (tx: Tx, values: Values) => Promise<Row[]> {
  let query: CompiledQuery<Row> | undefined
  return async (tx, values) => {
    if (!query) {
      const slots = Object.keys(values).map((name) => [name, sql.val(new Slot(name))])
      query = build(tx, Object.fromEntries(slots)).compile()
    }
    const parameters = query.parameters.map((value) =>
      value instanceof Slot ? values[value.name as keyof Values] : value,
    )
    return (await tx.executeQuery<Row>({ ...query, parameters })).rows
  }
}
