import { sql } from "kysely"
import { expect, test } from "vitest"
import { getDataSource } from "../../main/database/data-source.ts"
import { useTestDatabase } from "./database.ts"

useTestDatabase()

test("a test file works in a database of its own", async () => {
  const { rows } = await sql<{ name: string }>`select current_database() as name`.execute(getDataSource())
  expect(process.env.DATABASE_URL).toContain(`/${rows[0]?.name}`)
})
