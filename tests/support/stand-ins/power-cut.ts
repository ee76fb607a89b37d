import fs from "node:fs"
import { syncBuiltinESMExports } from "node:module"
import { join } from "node:path"
import pg from "pg"

// Loaded before the real application, it ends the process as a power cut would, at a moment that a test has named: the
// file "cut" in the data folder lists words that statements and stored settings hold. The one with the last word is not
// carried out any more.
//
//   useApplication({ env: { NODE_OPTIONS: `--import ${path of this file}` } })

const { existsSync, readFileSync, renameSync, writeFileSync } = fs
const file = join(process.env.TENDALIX_DATA_FOLDER!, "cut")

function reach(step: string): void {
  if (!existsSync(file)) return
  const [next, ...others] = readFileSync(file, "utf8").split("\n")
  if (!step.includes(next!)) return
  if (others.length === 0) process.kill(process.pid, "SIGKILL")
  writeFileSync(file, others.join("\n"))
}

const { query } = pg.Client.prototype
Object.assign(pg.Client.prototype, {
  query(this: pg.Client, ...given: [string | { text?: string }]) {
    const [asked] = given
    reach((typeof asked === "string" ? asked : asked.text) ?? "")
    return query.apply(this, given as never)
  },
})

fs.renameSync = (from, to) => {
  if (String(to).endsWith("settings.json")) reach(readFileSync(from, "utf8"))
  renameSync(from, to)
}
syncBuiltinESMExports()
