/** Chance that is the same at every run, so that two measurements meet the same shop. */
export function seededChance(seed: number) {
  let state = seed
  /** From 0 up to, but not, 1. */
  const fraction = () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
  const between = (least: number, most: number) => least + Math.floor(fraction() * (most - least + 1))
  return {
    fraction,
    between,
    oneIn: (count: number) => fraction() * count < 1,
    pick: <Item>(items: readonly Item[]): Item => items[between(0, items.length - 1)]!,
    /** The first of a list come up far more often than the last, as best sellers and regulars do. */
    favourite: <Item>(items: readonly Item[]): Item => items[Math.floor(fraction() ** 3 * items.length)]!,
  }
}

export type Chance = ReturnType<typeof seededChance>
