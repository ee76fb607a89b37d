import { defineConfig } from "vitest/config"
import { closingLine } from "./tests/support/closing-line.ts"

export default defineConfig({
  test: {
    include: ["**/*.test.{ts,tsx}"],
    reporters: ["default", closingLine],
    globalSetup: "tests/support/database-server.ts",
    exclude: ["node_modules/**", "dist/**"],
    silent: "passed-only",
  },
})
