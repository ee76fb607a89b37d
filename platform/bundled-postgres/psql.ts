// The bundled server comes without a client. This program is as much of `psql` as preparing a database takes.
import { text } from "node:stream/consumers"
import { parseArgs } from "node:util"
import pg from "pg"

async function runStatements() {
  const { values: options } = parseArgs({
    options: {
      host: { type: "string", short: "h" },
      port: { type: "string", short: "p" },
      username: { type: "string", short: "U" },
      dbname: { type: "string", short: "d" },
      command: { type: "string", short: "c" },
      // Accepted and always in force: rows come bare and unaligned, and the first error ends the run.
      set: { type: "string", short: "v", multiple: true },
      "tuples-only": { type: "boolean", short: "t" },
      "no-align": { type: "boolean", short: "A" },
    },
  })
  const client = new pg.Client({
    host: options.host,
    port: options.port ? Number(options.port) : undefined,
    user: options.username,
    database: options.dbname,
    types: { getTypeParser: () => String },
  })
  await client.connect()
  try {
    const results = await client.query({
      text: options.command ?? (await text(process.stdin)),
      rowMode: "array",
    })
    for (const { rows } of [results].flat()) for (const row of rows) console.log(row.join("|"))
  } finally {
    await client.end()
  }
}

await runStatements().catch((error: Error) => {
  console.error(`${error instanceof pg.DatabaseError ? error.severity : "psql"}:  ${error.message}`)
  process.exit(1)
})
