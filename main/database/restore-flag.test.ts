import { expect, test } from "vitest"
import { asWrite, holdEverything, isRestoreInProgress, MAINTENANCE_TEXT } from "./restore-flag.ts"

test("who holds the database waits for the writes under way, and is then the only one to write", async () => {
  const steps: string[] = []
  const [sale, timer, restore] = [1, 2, 3].map(() => Promise.withResolvers<void>())
  let leftBehind!: Promise<unknown>
  const selling = asWrite(async () => {
    leftBehind = timer!.promise.then(() => asWrite(() => steps.push("timer")))
    await sale!.promise
    await asWrite(() => steps.push("second step of the sale"))
  })
  const holding = holdEverything(async () => {
    await asWrite(() => steps.push("restore"))
    await restore!.promise
  })

  await expect(asWrite(() => steps.push("late sale"))).rejects.toThrow(MAINTENANCE_TEXT)
  await expect(holdEverything(async () => {})).rejects.toMatchObject({ status: 409 })
  sale!.resolve()
  await selling
  timer!.resolve()
  await expect(leftBehind).rejects.toThrow(MAINTENANCE_TEXT)
  restore!.reject(new Error("sin espacio"))
  await expect(holding).rejects.toThrow("sin espacio")

  expect(steps).toEqual(["second step of the sale", "restore"])
  expect(isRestoreInProgress()).toBe(false)
})
