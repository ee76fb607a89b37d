import { defineConfig } from "vitest/config"
import { closingLine } from "./tests/support/closing-line.ts"
import { PATIENCE_MS } from "./tests/support/patience.ts"

// A test and the application that it starts go by one clock: on a machine on UTC, which nobody chose, that would choose
// the shop's.
process.env.TZ ??= Temporal.Now.timeZoneId()

export default defineConfig({
  test: {
    include: ["**/*.test.{ts,tsx}"],
    reporters: ["default", closingLine],
    globalSetup: [
      "tests/support/temporary-root.ts",
      "tests/support/built-screens.ts",
      "tests/support/database-server.ts",
    ],
    setupFiles: ["tests/support/clear-of-midnight.ts", "tests/support/own-data-home.ts"],
    exclude: ["node_modules/**", "dist/**"],
    silent: "passed-only",
    testTimeout: 4 * PATIENCE_MS,
    hookTimeout: 4 * PATIENCE_MS,
    expect: { poll: { timeout: PATIENCE_MS, interval: 20 } },
  },
})
