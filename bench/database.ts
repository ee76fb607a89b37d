import { closeDataSource } from "../main/database/data-source.ts"
import { startTemporaryServer } from "../tests/support/temporary-server.ts"

/** Runs a measurement on an empty, migrated database that is gone afterwards. */
export async function withDatabase<Result>(measure: (address: string) => Promise<Result>): Promise<Result> {
  const server = await startTemporaryServer()
  process.env.DATABASE_URL = `${server.address}/migrated`
  try {
    return await measure(process.env.DATABASE_URL)
  } finally {
    await closeDataSource()
    await server.stop()
  }
}
