import { spawnSync } from "node:child_process"
import { readdirSync } from "node:fs"
import path from "node:path"

// npm run bench                        every measurement
// npm run bench -- sales --tickets=3000   the named ones; options go on to them

const SUFFIX = ".bench.ts"
const known = readdirSync(import.meta.dirname)
  .filter((file) => file.endsWith(SUFFIX))
  .map((file) => path.basename(file, SUFFIX))

const options = process.argv.slice(2).filter((word) => word.startsWith("--"))
const named = process.argv.slice(2).filter((word) => !word.startsWith("--"))
const unknown = named.filter((name) => !known.includes(name))
if (unknown.length > 0) {
  console.error(`No measurement is called ${unknown.join(", ")}. There are: ${known.join(", ")}.`)
  process.exit(2)
}

// One after the other, each in a process of its own: none may disturb or warm up the next.
for (const name of named.length > 0 ? named : known) {
  console.log(`\n${name}`)
  const file = path.join(import.meta.dirname, name + SUFFIX)
  const { status } = spawnSync(process.execPath, [file, ...options], { stdio: "inherit" })
  if (status !== 0) process.exitCode = 1
}
