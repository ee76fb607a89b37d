type Compare = (one: unknown, other: unknown) => boolean

const isRecord = (row: unknown) => typeof row === "object" && row !== null
const idOf = (row: unknown) => (isRecord(row) && "id" in row ? row.id : undefined)

/** A form shows an empty row where there is none yet. */
const isFilled = (row: unknown) => (isRecord(row) ? Object.values(row).some(Boolean) : Boolean(row))

/**
 * What each row has become, and which ones are new. A row is known by its id; without one it is the row just like it, or
 * else the next that is left, such as an account whose number was corrected. A plain value never becomes another.
 */
function follow<Row>(first: readonly Row[], rows: readonly Row[], isSame: Compare) {
  const left = rows.filter(isFilled)
  const take = (isIt: (row: Row) => boolean): Row | undefined => {
    const place = left.findIndex(isIt)
    return place < 0 ? undefined : left.splice(place, 1)[0]
  }
  const known = first.map((row) =>
    take((next) => {
      const ids = [idOf(row), idOf(next)]
      return ids.includes(undefined) ? isSame(row, next) : ids[0] === ids[1]
    }),
  )
  const now = known.map((next, place) => {
    const row = first[place]
    return next ?? (isRecord(row) && idOf(row) === undefined ? take(() => true) : undefined)
  })
  return { now, added: left }
}

/**
 * One list that two people have changed: each row as whoever touched it has left it, and as `mine` has it where both did.
 * `isSame` compares what a person can change in a row.
 */
export function joinRows<Row>(
  first: readonly Row[],
  mine: readonly Row[],
  theirs: readonly Row[],
  isSame: Compare,
): readonly Row[] {
  const rows = first.filter(isFilled)
  const [own, others] = [follow(rows, mine, isSame), follow(rows, theirs, isSame)]
  const kept = rows.flatMap((row, place) => {
    const next = own.now[place]
    return next !== undefined && isSame(next, row) ? (others.now[place] ?? []) : (next ?? [])
  })
  const added = own.added.filter((row) => !others.added.some((other) => isSame(row, other)))
  const joined = [...kept, ...others.added, ...added]
  return joined.length > 0 ? joined : mine
}
