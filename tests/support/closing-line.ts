import type { Reporter } from "vitest/node"

const SLOW_FILE_MS = 15_000

/** Ends a run's output with one line that a person or a machine can read, after the files worth a look. */
export const closingLine: Reporter = {
  onTestRunEnd(files, unhandledErrors) {
    const tests = files.flatMap((file) => [...file.children.allTests()])
    const count = (state: string) => tests.filter((test) => test.result().state === state).length
    const brokenFiles = files.filter((file) => file.errors().length > 0).length
    for (const file of files) {
      const { duration } = file.diagnostic()
      if (duration > SLOW_FILE_MS)
        console.log(`slow: ${file.relativeModuleId} ${Math.round(duration / 1000)} s`)
    }
    const skipped = count("skipped")
    console.log(
      `${count("passed")} passed, ${count("failed") + brokenFiles + unhandledErrors.length} failed${skipped ? `, ${skipped} skipped` : ""}`,
    )
  },
}
