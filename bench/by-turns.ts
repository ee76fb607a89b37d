import { median } from "./report.ts"

type Work = () => Promise<unknown>

async function time(work: Work): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** What each usually takes. They run by turns, so that whatever else the machine does weighs on both. */
export async function timeByTurns(runs: number, road: Work, floor: Work) {
  const times = { road: [] as number[], floor: [] as number[] }
  for (let run = 0; run < runs; run++) {
    times.road.push(await time(road))
    times.floor.push(await time(floor))
  }
  return { road: median(times.road), floor: median(times.floor), unit: "ms" }
}
