import { defineConfig } from "vitest/config"

export default defineConfig({
  test: {
    include: ["**/*.test.{ts,tsx}"],
    globalSetup: "tests/support/database-server.ts",
    exclude: ["node_modules/**", "dist/**"],
    silent: "passed-only",
  },
})
