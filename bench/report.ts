interface Comparison {
  /** What the application takes. */
  road: number
  /** What the same work takes with nothing of ours around it, measured in the same run. */
  floor: number
  unit: string
  /** Bounds of road ÷ floor: a rate has a least, a time a most. A miss fails the run. */
  atLeast?: number
  atMost?: number
}

const figure = (value: number) => value.toFixed(value < 100 ? 2 : 0).padStart(8)

/** Prints a road beside its floor: their ratio holds on any machine. */
export function report(name: string, { road, floor, unit, atLeast, atMost }: Comparison): void {
  const ratio = road / floor
  const isMet = ratio >= (atLeast ?? 0) && ratio <= (atMost ?? Number.POSITIVE_INFINITY)
  const bound = atLeast ? `at least ${atLeast}` : atMost && `at most ${atMost}`
  const verdict = bound ? `  ${bound}: ${isMet ? "met" : "MISSED"}` : ""
  console.log(
    `  ${name.padEnd(46)}${figure(road)} against ${figure(floor)} ${unit.padEnd(4)} = ${ratio.toFixed(2)}${verdict}`,
  )
  if (!isMet) process.exitCode = 1
}

export const median = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1]!

/** The milliseconds that a read usually takes. */
export async function timeOf(read: () => Promise<unknown>): Promise<number> {
  const times = []
  for (let count = 0; count < 30; count++) {
    const start = performance.now()
    await read()
    times.push(performance.now() - start)
  }
  return median(times)
}

/** The round whose ratio lies in the middle. */
export const middleRound = (road: number[], floor: number[]) =>
  road
    .map((value, round) => ({ road: value, floor: floor[round]! }))
    .sort((a, b) => a.road / a.floor - b.road / b.floor)[road.length >> 1]!
