import { defineConfig } from "vitest/config"
import { closingLine } from "./tests/support/closing-line.ts"

export default defineConfig({
  test: {
    include: ["**/*.test.{ts,tsx}"],
    reporters: ["default", closingLine],
    globalSetup: ["tests/support/built-screens.ts", "tests/support/database-server.ts"],
    exclude: ["node_modules/**", "dist/**"],
    silent: "passed-only",
    // Limits for a busy machine; nothing waits this long unless it fails.
    testTimeout: 60_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 15_000 } },
  },
})
