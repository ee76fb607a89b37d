/*
 * Presses the same unanswered expense again and again on a faked clock, closing its form and
 * moving the time in between.
 */
import { expect, onTestFinished, test, vi } from "vitest"
import { createChangeKeys } from "./change-keys.ts"

test("the same expense is another one once its form is gone, or ten minutes later", () => {
  // Both clocks are faked: `setSystemTime` moves only `Date`, while `advanceTimersByTime` also
  // moves `performance`, by which keys age.
  vi.useFakeTimers({ toFake: ["Date", "performance"] })
  onTestFinished(() => void vi.useRealTimers())
  const keys = createChangeKeys()
  const sender = { isConnected: true }
  const press = () => {
    const { change, isRepeat } = keys.begin("5.000 for ice", { sender })
    change.isLost = true
    return isRepeat
  }
  expect([press(), press()]).toEqual([false, true])
  // Between two presses the clock is put right.
  vi.setSystemTime(Date.now() + 6 * 365 * 86_400_000)
  expect(press()).toBe(true)
  sender.isConnected = false
  expect(press()).toBe(false)
  // The press before has left a new key, which counts again once the form is back.
  sender.isConnected = true
  expect(press()).toBe(true)
  // Exactly ten minutes is already too old.
  vi.advanceTimersByTime(10 * 60_000)
  expect(press()).toBe(false)
})
