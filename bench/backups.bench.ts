/*
 * Fills a temporary database, then times three jobs one after another: a plain copy of the
 * archived tables through gzip, the application's backup, and a restore of that backup. Each job
 * runs once while its memory and event loop are watched, and the times are reported as ratios. The
 * order matters, since the restore reads the file that the backup wrote and has the backup's time
 * taken off its own. A fingerprint of the shop from before must equal the one taken after the
 * restore, or the assertion ends the run.
 */
import assert from "node:assert"
import { execFile } from "node:child_process"
import { createWriteStream, mkdtempSync, rmSync, statSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { monitorEventLoopDelay } from "node:perf_hooks"
import { pipeline } from "node:stream/promises"
import { promisify } from "node:util"
import { createGzip } from "node:zlib"
import pg from "pg"
import { ARCHIVED_TABLES } from "../main/integrations/backup/archive-format.ts"
import { parseBackupZip } from "../main/integrations/backup/archive-reader.ts"
import { generateBackup } from "../main/integrations/backup/backups.ts"
import { executeRestore } from "../main/integrations/backup/restore.ts"
import { fingerprintShop } from "../tests/support/archives.ts"
import { withDatabase } from "./database.ts"
import { report } from "./report.ts"
import { findOrAddOwner } from "./shop/people.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// A backup beside the database's own copy of the same JSON through gzip, and a restore beside that backup.
// Memory must not grow with the shop: try --tickets=300000.

const { products, tickets } = readSizeOptions({ products: 10_000, tickets: 50_000 })
const MOST_GROWTH_MB = 300
const MB = 2 ** 20

const folder = mkdtempSync(join(tmpdir(), "tendalix-bench-"))
process.env.TENDALIX_DATA_FOLDER = folder
process.on("exit", () => rmSync(folder, { recursive: true, force: true }))

async function copyThroughGzip(address: string): Promise<void> {
  const client = new pg.Client(address)
  await client.connect()
  const gzip = createGzip({ level: 6 })
  const written = pipeline(gzip, createWriteStream(join(folder, "floor.gz")))
  // The driver hands a copy's rows only to a query that listens for them itself.
  const { stream } = client.connection
  const rows: Buffer[] = []
  // The splice empties the list as it joins the rows into one write. When gzip's buffer is full
  // the write returns false and the socket is paused until the drain event, so rows don't pile up
  // in memory.
  const flush = () => gzip.write(Buffer.concat(rows.splice(0))) || stream.pause()
  gzip.on("drain", () => stream.resume())
  for (const table of ARCHIVED_TABLES) {
    await new Promise((resolve, reject) => {
      const copy = new pg.Query(`copy (select row_to_json(t) from ${table} t) to stdout`)
      // Buffer.from copies the chunk, so a row stays intact whatever becomes of the driver's own
      // buffer. A push returns the new length, so the 2000th row sets off a flush and the count
      // starts again from zero. Rows left over from one table wait for the next, and the last of
      // them go out with gzip.end.
      const handleCopyData = ({ chunk }: { chunk: Buffer }) =>
        rows.push(Buffer.from(chunk)) === 2000 && flush()
      client.query(Object.assign(copy, { handleCopyData }).on("end", resolve).on("error", reject))
    })
  }
  gzip.end(Buffer.concat(rows))
  await written
  // After its end gzip emits no more drain events, so a socket paused by the last flush would stay
  // paused while the client tries to close.
  stream.resume()
  await client.end()
}

async function measure<Result>(work: () => Promise<Result>) {
  const delays = monitorEventLoopDelay()
  const before = process.memoryUsage.rss()
  let peak = before
  // Sampled every 20 ms by a timer, so a peak that comes and goes between two samples, or during a
  // stall, is not seen.
  const watching = setInterval(() => (peak = Math.max(peak, process.memoryUsage.rss())), 20)
  delays.enable()
  const start = performance.now()
  const result = await work()
  const seconds = (performance.now() - start) / 1000
  delays.disable()
  clearInterval(watching)
  return { result, seconds, growth: (peak - before) / MB, peak: peak / MB, stall: delays.max / 1e6 }
}

await withDatabase(async (address) => {
  // In a process of its own: the memory that filling leaves behind would hide any growth.
  const sizes = [`--products=${products}`, `--tickets=${tickets}`, "--customers=2000", "--days=730"]
  // The child inherits this process's environment, DATABASE_URL included, and so fills the same
  // database.
  await promisify(execFile)(process.execPath, [join(import.meta.dirname, "shop/command.ts"), ...sizes])
  const owner = await findOrAddOwner("")
  const shop = await fingerprintShop()

  const floor = await measure(() => copyThroughGzip(address))
  const backup = await measure(() => generateBackup(owner))
  using archive = await parseBackupZip(backup.result.filePath)
  const restore = await measure(() => executeRestore(archive, owner))
  assert.deepStrictEqual(await fingerprintShop(), shop)

  const size = statSync(backup.result.filePath).size / MB
  console.log(
    `  ${tickets} tickets: ${restore.result.summary.totalRows} rows, an archive of ${size.toFixed(0)} MB`,
  )
  report("backup", { road: backup.seconds, floor: floor.seconds, unit: "s", atMost: 3 })
  // It begins with a snapshot, which is one more backup.
  report("restore, less its snapshot", {
    road: restore.seconds - backup.seconds,
    floor: backup.seconds,
    unit: "s",
    atMost: 4,
  })
  for (const [name, { growth, peak, stall }] of Object.entries({ backup, restore })) {
    // The limit stands in as the floor: growth of 150 MB gives 0.50 and passes, 330 MB gives 1.10
    // and fails the run.
    report(`${name}: growth of memory`, { road: growth, floor: MOST_GROWTH_MB, unit: "MB", atMost: 1 })
    console.log(`  ${name}: ${peak.toFixed(0)} MB at its peak, longest stall ${stall.toFixed(0)} ms`)
  }
})
