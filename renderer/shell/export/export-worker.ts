/*
 * Runs in a worker and hands `writeExport` to `serveResults`, away from the window's thread.
 */
import { serveResults } from "../worker.ts"
import { writeExport } from "./export-file.ts"

serveResults(writeExport)
